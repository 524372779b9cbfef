/*
 * Checks the operations that extend a selection to objects sharing some property with it, and the
 * comparison of shapes that one of them needs. The tests select examples, run an operation with a
 * predicate that admits shown objects, and compare the whole selection afterwards. The expected
 * lists are ordered: objects come in the order they were added, with a group directly before its
 * members.
 */
#include <random>

#include "Lumivex/Model/Operations/OperationTest.h"
#include "Model/Base/Fixtures/FixtureAnnotation.h"
#include "Model/Base/Fixtures/FixtureGroup.h"
#include "Model/Operations/ModelShape.h"
#include "Model/Operations/SelectByOperations.h"

namespace Model::Operations {
namespace {

using SelectByTest = OperationTest;

bool IsShown(const Object& object) {
    return !object.IsHidden();
}

// Three metres long and far from its origin. Its first triangle has edges of 5 mm.
Ref<BodyModel> MakePiece(const Matrix4f& placement) {
    BodyModelBuilder builder;
    // Moves the corners themselves, so two pieces can differ in their geometry without any
    // placement of the object that holds them.
    const auto add = [&](const Vector3f& a, const Vector3f& b, const Vector3f& c) {
        Core::Types::Triangle triangle;
        triangle.corners[0] = placement.TransformPoint(a);
        triangle.corners[1] = placement.TransformPoint(b);
        triangle.corners[2] = placement.TransformPoint(c);
        builder.Model->AddTriangle(triangle);
    };
    add({}, {0.005f, 0, 0}, {0, 0.005f, 0});
    // This triangle leaves the plane z = 0 of the first one. A flat piece could be turned over to
    // match its mirror image, and the mirror test would prove nothing.
    add({3, 0, 0.2f}, {1, 1.5f, 0}, {0.5f, 0.3f, 2});
    return builder.Finish();
}

TEST(ModelShape, TurnedCopiesMatchButNoMirroredOrBentOnes) {
    // The fixed seed repeats the same 200 placements in every run, so a failure can be reproduced.
    std::mt19937 random(1);
    const auto draw = [&](float range) {
        std::uniform_real_distribution<float> number(-range, range);
        return Vector3f{number(random), number(random), number(random)};
    };
    const Ref<BodyModel> piece = MakePiece(Place({20, -25, 30}));
    for (int i = 0; i < 200; ++i) {
        Matrix4f placement, mirror, bend;
        placement.SetEulerRotation(draw(3));
        placement.SetTranslation(draw(30));
        mirror.m[0][0] = -1;
        // A shear of 0.01 shifts corners that lie 2 to 3 m out by 2 to 3 cm, far beyond the
        // tolerance of 1 mm.
        bend.m[2][0] = 0.01f;
        EXPECT_TRUE(HaveSameShape(*piece, *MakePiece(placement), 0.001f));
        EXPECT_FALSE(HaveSameShape(*piece, *MakePiece(mirror * placement), 0.001f));
        EXPECT_FALSE(HaveSameShape(*piece, *MakePiece(bend * placement), 0.001f));
    }
    // Two models without triangles do not count as equal, so empty objects are not matched with
    // one another.
    EXPECT_FALSE(HaveSameShape(BodyModel(), BodyModel(), 0.001f));
}

TEST_F(SelectByTest, ModelAndBlockName) {
    Static &piece = AddStatic(MakePiece({})), &twin = AddStatic(MakePiece({}), {5, 0, 0});
    // Here the turn is in the corners and not in the object's placement, so comparing corners one
    // by one would miss it.
    Static& turned = AddStatic(MakePiece(Place({1, 2, 3}, 40)));
    Group& group = AddGroup();
    Static& member = AddBox({}, {1, 1, 1}, &group);
    Select({&piece});
    SelectByModelOperation::Execute(project, IsShown);
    EXPECT_THAT(GetSelected(), ElementsAre(&piece, &twin, &turned));

    // Names match regardless of case, and a matching group brings its member along. The twin has
    // no block name and merely stays selected; the turned piece, also without a name, must not
    // join because of it.
    piece.DrawingBlockName.SetWithoutUndo(U"Seat");
    group.DrawingBlockName.SetWithoutUndo(U"SEAT");
    Select({&piece, &twin});
    SelectByDrawingBlockNameOperation::Execute(project, IsShown);
    EXPECT_THAT(GetSelected(), ElementsAre(&piece, &twin, &group, &member));
}

TEST_F(SelectByTest, GroupsFollowTheirMembersAndEmptyOnesStay) {
    Layer* layer = AddLayer();
    Group &whole = AddGroup(), &mixed = AddGroup(), &foreign = AddGroup();
    AddGroup();
    Object &example = AddBox({}), &hidden = AddBox({});
    // A group is selected when all its members are: that holds for whole but not for mixed, which
    // has a member on no such layer. The group foreign is on the layer itself, but its member is
    // not, so it stays out, as does the empty group.
    Object &first = AddBox({}, {1, 1, 1}, &whole), &second = AddBox({}, {1, 1, 1}, &mixed);
    AddBox({}, {1, 1, 1}, &mixed);
    AddBox({}, {1, 1, 1}, &foreign);
    for (Object* object :
         std::initializer_list<Object*>{&example, &hidden, &first, &second, &foreign})
        object->Layer.Set(layer, false);
    hidden.Hidden.SetWithoutUndo(true);
    Select({&example});
    SelectByLayerOperation::Execute(project, IsShown);
    EXPECT_THAT(GetSelected(), ElementsAre(&whole, &first, &second, &example));
    EXPECT_EQ(history.GetUndoCount(), 0);
}

TEST_F(SelectByTest, TrussesAreConnectedWhereTheirEndsMeetAndFace) {
    // The centres lie 2 and 2.0005 apart, which still counts as joined. The truss at 6.034 is
    // 2.0025 from the third and is too far away.
    Object &third = AddTruss({4.0315f, 0, 0}), &second = AddTruss({2.031f, 0, 0});
    Object& first = AddTruss({0.031f, 0, 0});  // the joints lie at the border of a cell
    AddTruss({6.034f, 0, 0});
    // One end of this truss meets the free end of the first, but at a right angle, so the two do
    // not face each other.
    AddTruss({}).SetSceneTransformation(Place({-0.969f, 0, 1}, 90), false);
    Select({&first});
    SelectAdjacentTrussOperation::Execute(project, IsShown);
    EXPECT_THAT(GetSelected(), ElementsAre(&third, &second, &first));

    // The search walks from truss to truss, so a hidden one breaks the chain, and the third is no
    // longer reached although it is shown.
    second.Hidden.SetWithoutUndo(true);
    Select({&first});
    SelectAdjacentTrussOperation::Execute(project, IsShown);
    EXPECT_THAT(GetSelected(), ElementsAre(&first));
}

TEST_F(SelectByTest, LocationIsATextOrElseTheNearestTruss) {
    Object &front = AddTruss({0, 6, 0}), &back = AddTruss({0, 6, -0.8f});
    // In z the left lamp is 0.2 from the front truss and 0.6 from the back one; for the lamp
    // behind it is the other way round. The floor lamp is about 6 m below both and belongs to
    // neither.
    Object& left = Add(MakeProfile(&project), {-0.8f, 5.8f, -0.2f});
    Object& right = Add(MakeProfile(&project), {0.8f, 5.8f, 0});
    Object& behind = Add(MakeProfile(&project), {0, 5.8f, -0.6f});
    Object& floor = Add(MakeProfile(&project));
    Measure& cable = AddCable({-1, 6.2f, 0}, {1, 6.2f, 0});
    Select({&left});
    SelectByLocationOperation::Execute(project, IsShown);
    EXPECT_THAT(GetSelected(), ElementsAre(&left, &right, &cable));
    EXPECT_TRUE(cable.Handles[1]->Selected);

    // The lamp behind has no text of its own and takes that of its nearest truss, so it shares a
    // location with the floor lamp. The truss itself is not selected.
    back.InheritedText.SetWithoutUndo(U"LX 2");
    floor.InheritedText.SetWithoutUndo(U"LX 2");
    Select({&floor});
    SelectByLocationOperation::Execute(project, IsShown);
    EXPECT_THAT(GetSelected(), ElementsAre(&behind, &floor));

    Select({&front});
    SelectByTrussOperation::Execute(project, IsShown);
    EXPECT_THAT(GetSelected(), ElementsAre(&front, &left, &right));
}

TEST_F(SelectByTest, ALampPrefersTheTrussOfItsGroup) {
    Group& group = AddGroup({0, 6, 0});
    Object& own = AddTruss({0, 6.4f, 0}, &group);
    Object& lamp = Add(MakeProfile(&project), {0, 5.9f, 0}, &group);
    // This truss is 0.1 from the lamp and the group's own is 0.5 away, yet the shared group
    // outweighs the distance.
    AddTruss({0, 6, 0});
    Select({&own});
    SelectByTrussOperation::Execute(project, IsShown);
    EXPECT_THAT(GetSelected(), ElementsAre(&group, &own, &lamp));
}

TEST_F(SelectByTest, FixtureTypeGroupAndCarrier) {
    std::vector<LightingShape*> bulbs;
    for (const String& name : {String(U"Globe"), String(U"Globe"), String(U"Candle")}) {
        LightingShape& bulb = *bulbs.emplace_back(&Add(MakeBulb(&project)));
        bulb.UserEditable = true;
        // Different identifiers leave the name as what joins the two globes.
        bulb.LibraryIdentifier = Core::Types::Uuid::CreateRandom();
        bulb.Name.SetWithoutUndo(name);
    }
    MotionFixture& hoist = Add(MakeHoist(&project));
    Add(MakeHoist(&project));  // both of no type
    // The second hoist must stay out: having no type is not a type in common.
    Select({bulbs[0], &hoist});
    SelectByFixtureTypeOperation::Execute(project, IsShown);
    EXPECT_THAT(GetSelected(), ElementsAre(bulbs[0], bulbs[1], &hoist));

    auto* listed = project.FixtureGroups.AddWithoutUndo(std::make_unique<FixtureGroup>(&project));
    for (Fixture* bulb : {bulbs[0], bulbs[2]})
        listed->Entries.AddWithoutUndo(
            std::make_unique<FixtureGroup::FixtureEntry>(&project, *bulb));
    Select({bulbs[2]});
    SelectByFixtureGroupOperation::Execute(project, IsShown);
    EXPECT_THAT(GetSelected(), ElementsAre(bulbs[0], bulbs[2]));

    Group& load = AddGroup();
    Object& member = AddBox({}, {1, 1, 1}, &load);
    load.MotionFixture.Set(&hoist, false);
    Select({&hoist});
    SelectMotionControlledOperation::Execute(project, IsShown);
    EXPECT_THAT(GetSelected(), ElementsAre(&hoist, &load, &member));
}

TEST_F(SelectByTest, CableTypeAndLabels) {
    Measure &first = AddCable({}, {1, 0, 0}), &second = AddCable({}, {2, 0, 0});
    first.CableType.SetWithoutUndo(U"DMX");
    second.CableType.SetWithoutUndo(U"DMX");
    // Unlike block names, cable types are compared with regard to case.
    AddCable({}, {3, 0, 0}).CableType.SetWithoutUndo(U"dmx");
    Select({&first});
    SelectByCableTypeOperation::Execute(project, IsShown);
    EXPECT_THAT(GetSelected(), ElementsAre(&first, &second));

    LightingFixture& lamp = Add(MakeProfile(&project));
    Add(MakeProfile(&project));
    Select({&first});
    lamp.SetSelected(true, false);
    SelectOnlyAnnotationsOperation::Execute(project,
                                            SelectOnlyAnnotationsOperation::Placement::Tail);
    // The label replaces the selection: neither the cable nor the lamp itself remains in it.
    EXPECT_THAT(Collect(project, VisitorFilter::Selected), ElementsAre(lamp.PlotBlock.Get()));
}

}  // namespace
}  // namespace Model::Operations
