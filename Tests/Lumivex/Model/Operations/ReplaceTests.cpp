/*
 * Checks that dropping a model on objects of a project replaces them, or attaches an accessory,
 * while the links to and from the old object carry over. The tests build a small project,
 * highlight or select objects, run an operation with a model that belongs to no project and then
 * look the result up in the project again. A replaced object is out of the project but kept for
 * undo, so references taken before the operation count again only after Undo.
 */
#include "Lumivex/Model/Operations/OperationTest.h"
#include "Model/Base/Fixtures/FixtureGroup.h"
#include "Model/Operations/ReplaceOperations.h"
#include "Model/Operations/SelectionOperationMask.h"

namespace Model::Operations {
namespace {

namespace WithLamp = ReplaceWithLightingFixtureOperation;

class ReplaceTest : public OperationTest {
protected:
    // Makes a new group for this one entry and bypasses the undo history, so that a later Undo
    // takes back the operation under test and not this setup.
    FixtureGroup::FixtureEntry& AddToFixtureGroup(Fixture& fixture) {
        return *project.FixtureGroups.AddWithoutUndo(std::make_unique<FixtureGroup>(&project))
                    ->Entries.AddWithoutUndo(
                        std::make_unique<FixtureGroup::FixtureEntry>(&project, fixture));
    }
};

TEST_F(ReplaceTest, ALampHangsFromTheTopOfAStaticInEveryScene) {
    const Scene* other = AddTwoScenes();
    // The box is centred at y = 6 and 0.6 high, so its top lies at 6.3, where the top of the lamp
    // is expected below.
    Static& drawn = AddBox({2, 6, 0}, {1, 0.6f, 1});
    drawn.DrawingName.SetWithoutUndo(U"FOH 3");
    drawn.IncludeInScenes.SetWithoutUndo(true);
    // In the other scene the box stands 3 higher (9 - 6). The lamp has to take over this state
    // too, hence the offset of (0, 3, 0).
    drawn.SetSceneStateTransformation(*other, Place({2, 9, 0}), false);
    Highlight({&drawn});

    WithLamp::ExecuteOnHighlighted(project, *MakeSpot(nullptr));
    ASSERT_EQ(project.Objects.GetCount(), 1u);
    const auto& lamp = dynamic_cast<const LightingFixture&>(*project.Objects[0]);
    EXPECT_NEAR(lamp.GetExtent({}).maximum.y, 6.3f, 1e-4f);
    EXPECT_AT(GetPosition(lamp, other) - GetPosition(lamp), 0, 3, 0);
    EXPECT_EQ(lamp.Identifier, drawn.Identifier);
    EXPECT_EQ(lamp.ExternalIdentifier.Get(), U"FOH 3");
    EXPECT_TRUE(lamp.Selected);
}

TEST_F(ReplaceTest, AGroupIsReplacedAsAWholeWithinItsOwnGroup) {
    Group& outer = AddGroup();
    Group& group = AddGroup({}, &outer);
    // The group's own origin is at x = 10 and its members are at 10 and 12. The truss must land in
    // the middle of the members, at 11, but keep the turn of the group, which shows in row 0.
    group.SetSceneTransformation(Place({10, 5, 0}, 90), false);
    AddBox({10, 5, 0}, {1, 1, 1}, &group);
    AddBox({12, 5, 0}, {1, 1, 1}, &group);
    Object& neighbour = AddBox({}, {1, 1, 1}, &outer);
    Highlight({&group});

    ReplaceWithTrussOperation::ExecuteOnHighlighted(project, Truss(nullptr, TrussType::Square));
    ASSERT_EQ(outer.Members.GetCount(), 2u);
    EXPECT_EQ(outer.Members[0], &neighbour);
    EXPECT_EQ(outer.Members[1]->Kind, ObjectKind::Truss);
    EXPECT_AT(GetPosition(*outer.Members[1]), 11, 5, 0);
    EXPECT_AT(outer.Members[1]->GetSceneTransformation().GetRow(0), 0, 0, -1);
}

TEST_F(ReplaceTest, EachLampIsReplacedOnceAndHandsOverAllThatKnowsIt) {
    LightingFixture& first = Add(MakeProfile(&project));
    LightingFixture& yoke = *first.Yoke.Set(MakeYoke(&project), false);
    const auto& entry = AddToFixtureGroup(first);
    Select({&Add(MakeSpot(&project))});
    const auto model = MakeProfile(nullptr);

    // Counts the questions: one for the profile and one for the spot, none for the yoke or for
    // lamps just put in. The limit of 100 ends the run if new lamps were offered for replacement
    // again and again.
    int asked = 0;
    WithLamp::ExecuteOn(project,
                        [&](const Object&) { return ++asked < 100 ? model.get() : nullptr; });
    EXPECT_EQ(asked, 2);
    auto* const lamp = static_cast<LightingFixture*>(project.Objects[0]);
    EXPECT_FALSE(lamp->Selected);
    EXPECT_TRUE(project.Objects[1]->Selected);
    // The links must agree in both directions, and the yoke must be the same object as before, not
    // a copy.
    const auto expectHolder = [&](const LightingFixture* holder) {
        EXPECT_EQ(project.Objects[0], holder);
        EXPECT_EQ(holder->Yoke.Get(), &yoke);
        EXPECT_EQ(yoke.Host.Get(), holder);
        EXPECT_EQ(entry.Fixture.Get(), holder);
    };
    EXPECT_NE(lamp, &first);
    expectHolder(lamp);
    // Undo must put back the very object that was replaced, at its old address, or the references
    // held here would dangle.
    history.Undo();
    expectHolder(&first);
    history.Redo();
    expectHolder(lamp);
}

TEST_F(ReplaceTest, AnAccessoryIsAttachedAndThenReplacedOnTheSameHost) {
    project.CurrentDrawingLayer.Set(AddLayer(), false);
    LightingFixture& host = Add(MakeProfile(&project), {1, 2, 3});
    Highlight({&host});
    AttachLightingFixtureOperation::ExecuteOnHighlighted(project, *MakeScroller(nullptr));
    LightingFixture* const scroller = host.FrontMount.Get();
    ASSERT_TRUE(scroller);
    EXPECT_AT(GetPosition(*scroller), 1, 2, 3);
    EXPECT_EQ(scroller->Layer.Get(), project.Layers[0]);
    const auto& entry = AddToFixtureGroup(*scroller);

    // The mirror is made as a front mount accessory, so it has to take the slot of the scroller
    // and leave the host in place.
    WithLamp::ExecuteOnHighlighted(project, *MakeMirror(nullptr, Types::FrontMountAccessory));
    EXPECT_TRUE(host.FrontMount->CanMove());
    EXPECT_THAT(GetSelected(), ElementsAre(host.FrontMount.Get()));
    history.Undo();
    EXPECT_EQ(entry.Fixture.Get(), scroller);
    history.Redo();
    EXPECT_EQ(entry.Fixture.Get(), host.FrontMount.Get());
    EXPECT_EQ(host.FrontMount->Host.Get(), &host);
}

TEST_F(ReplaceTest, ADropIsAcceptedExactlyWhereItDoesSomething) {
    Group& group = AddGroup();
    AddBox({}, {1, 1, 1}, &group);
    LightingFixture& yoked = Add(MakeProfile(&project));
    yoked.Yoke.Set(MakeYoke(&project), false);
    // The position in this array is the position in the expected strings: box, group, truss, bulb,
    // spot, profile, profile with a yoke.
    Object* const targets[] = {&AddBox({}),
                               &group,
                               &AddTruss({}),
                               &Add(MakeBulb(&project)),
                               &Add(MakeSpot(&project)),
                               &Add(MakeProfile(&project)),
                               &yoked};
    const auto spot = MakeSpot(nullptr), profile = MakeProfile(nullptr), yoke = MakeYoke(nullptr);
    const auto bulb = MakeBulb(nullptr);
    const auto hoist = MakeHoist(nullptr);
    const Truss truss(nullptr, TrussType::Square);
    using Operation = SelectionOperation;
    const auto check = [&]<typename Model>(Operation operation, const Model& model,
                                           void (*drop)(Project&, const Model&),
                                           std::string_view expected) {
        std::string accepted, done;
        for (Object* target : targets) {
            Highlight({target});
            GetSelectionOperationMaskOperation::Options options;
            // The mask has to judge the same highlighted object that the drop acts on next.
            options.Filter = VisitorFilter::Highlighted;
            options.DraggedFixture = &model;
            accepted += "-x"[GetSelectionOperationMaskOperation::Execute(project, options)
                                 .IsOpen(operation)];
            drop(project, model);
            // The undo count serves as index: 0 gives '-', 1 gives 'x', and 2 would give the
            // terminating zero and fail the comparison. So a drop may record one step at most. The
            // Undo that follows makes the targets valid for the next check.
            done += "-x"[history.GetUndoCount()];
            history.Undo();
        }
        EXPECT_EQ(accepted, expected);
        EXPECT_EQ(done, expected);
    };
    check(Operation::ReplaceWithLightingFixture, *spot, WithLamp::ExecuteOnHighlighted, "xx-xxx-");
    check(Operation::ReplaceWithLightingFixture, *profile, WithLamp::ExecuteOnHighlighted,
          "xx-xxxx");
    // A yoke replaces just the yoke that the last target carries, and attaches just to the profile
    // whose place for it is free.
    check(Operation::ReplaceWithLightingFixture, *yoke, WithLamp::ExecuteOnHighlighted, "------x");
    check(Operation::AttachLightingFixture, *yoke,
          AttachLightingFixtureOperation::ExecuteOnHighlighted, "-----x-");
    check(Operation::ReplaceWithLightingFixture, *bulb,
          ReplaceWithLightingShapeOperation::ExecuteOnHighlighted, "xx-xxx-");
    check(Operation::ReplaceWithMotionFixture, *hoist,
          ReplaceWithMotionFixtureOperation::ExecuteOnHighlighted, "xx-----");
    check(Operation::ReplaceWithTruss, truss, ReplaceWithTrussOperation::ExecuteOnHighlighted,
          "xxx----");
}

}  // namespace
}  // namespace Model::Operations
