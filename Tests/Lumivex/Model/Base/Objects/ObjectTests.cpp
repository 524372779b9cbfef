/*
 * Pins down where a document object ends up, in scenes and in plots, and who hears about it when
 * that changes. A test builds a small project, makes one kind of change and compares matrices,
 * flags or messages with fixed values. Matrices act on row vectors, so the fourth row is the
 * translation and in a product the left factor applies first. Setup calls that pass false as their
 * last argument, or end in WithoutUndo, stay out of the undo history, so Undo() takes back just
 * the change under test. Listener and Drawing watch an object as extensions, while Mover supplies
 * a fixed movement. The length test at the end is independent of all this.
 */
#include <gtest/gtest.h>

#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "Core/Log.h"
#include "Lumivex/Model/Base/Objects/TestObject.h"
#include "Model/Base/Document/DocumentNodeExtension.h"
#include "Model/Base/Drafting/Length.h"
#include "Model/Base/Objects/Selection.h"
#include "Model/Base/Project/Layer.h"
#include "Support/PrintString.h"

namespace Model::Base {
namespace {

using Core::Types::String;
using Core::Types::Composite::Matrix4f;
using Target = TransformationTarget;
using Mode = TransformationMode;

// Element 13, for instance, is row 3, column 1, the y translation. The expected constants are
// rounded to about seven digits and the results are floats, so exact equality would fail on
// rounding alone.
void ExpectNear(const Matrix4f& actual, const Matrix4f& expected, const char* what) {
    for (int element = 0; element < 16; ++element)
        EXPECT_NEAR(actual.m[element / 4][element % 4], expected.m[element / 4][element % 4], 1e-5f)
            << what << ", element " << element;
}

// Computed with NumPy in double precision.
constexpr Matrix4f placement{{{0.3420201f, -0.9396926f, 0, 0},
                              {0.8137977f, 0.2961981f, 0.5f, 0},
                              {-0.4698463f, -0.1710101f, 0.8660254f, 0},
                              {2, -3, 5, 1}}};
// A turn of 40 degrees about the y axis, followed by a shift of (0.5, 1, -2).
constexpr Matrix4f matrix{{{0.7660444f, 0, -0.6427876f, 0},
                           {0, 1, 0, 0},
                           {0.6427876f, 0, 0.7660444f, 0},
                           {0.5f, 1, -2, 1}}};

// In a scene, World multiplies placement by matrix, so x becomes 2 * 0.7660 + 5 * 0.6428 + 0.5 =
// 5.2460. Local turns the object where it stands and just adds the shift, so (2, -3, 5) becomes
// (2.5, -2, 3). Position takes the translation of World but leaves the rotation as it was.
TEST(ObjectTest, TransformsPlacementsAndPlotAdjustments) {
    // A plot adjustment is relative to the scene placement: the offset (0.25, -0.5, 1) draws the
    // object at (2.25, -3.5, 6). World moves that drawn point and takes the scene position off
    // again, so x is 2.25 * 0.7660 + 6 * 0.6428 + 0.5 - 2 = 4.0803. Local puts matrix in front of
    // the adjustment, so x is 0.5 * 0.9659 - 1 * 0.2588 + 0.25 = 0.4741.
    constexpr Matrix4f adjustment{{{0.9659258f, 0.258819f, 0, 0},
                                   {-0.258819f, 0.9659258f, 0, 0},
                                   {0, 0, 1, 0},
                                   {0.25f, -0.5f, 1, 1}}};
    const struct {
        const char* name;
        Target target;
        Mode mode;
        Matrix4f expected;
    } cases[] = {
        {"world",
         Target::Scene,
         Mode::World,
         {{{0.2620026f, -0.9396926f, -0.2198463f, 0},
           {0.944799f, 0.2961981f, -0.1400768f, 0},
           {0.1967472f, -0.1710101f, 0.9654253f, 0},
           {5.246027f, -2, 0.544647f, 1}}}},
        {"local",
         Target::Scene,
         Mode::Local,
         {{{0.2620026f, -0.9396926f, -0.2198463f, 0},
           {0.944799f, 0.2961981f, -0.1400768f, 0},
           {0.1967472f, -0.1710101f, 0.9654253f, 0},
           {2.5f, -2, 3, 1}}}},
        {"position",
         Target::Scene,
         Mode::Position,
         {{{0.3420201f, -0.9396926f, 0, 0},
           {0.8137977f, 0.2961981f, 0.5f, 0},
           {-0.4698463f, -0.1710101f, 0.8660254f, 0},
           {5.246027f, -2, 0.544647f, 1}}}},
        {"plot, world",
         Target::PlotTop,
         Mode::World,
         {{{0.7399421f, 0.258819f, -0.6208852f, 0},
           {-0.1982669f, 0.9659258f, 0.1663657f, 0},
           {0.6427876f, 0, 0.7660444f, 0},
           {4.080326f, 0.5f, -3.850005f, 1}}}},
        {"plot, local",
         Target::PlotFront,
         Mode::Local,
         {{{0.7399421f, 0.1982669f, -0.6427876f, 0},
           {-0.258819f, 0.9659258f, 0, 0},
           {0.6208852f, 0.1663657f, 0.7660444f, 0},
           {0.4741439f, 0.5953353f, -1, 1}}}},
        {"plot, position",
         Target::PlotSection,
         Mode::Position,
         {{{0.9659258f, 0.258819f, 0, 0},
           {-0.258819f, 0.9659258f, 0, 0},
           {0, 0, 1, 0},
           {4.077115f, 0.5f, -3.090876f, 1}}}},
    };
    for (const auto& [name, target, mode, expected] : cases) {
        // Transform changes the object in place, so each case needs a fresh one.
        Thing thing(nullptr);
        thing.Transformation.Edit() = placement;
        // Bound by reference, so that the adjustment reaches the object and the comparison below
        // reads what Transform wrote. A copy would still hold the old matrix.
        auto& changed = target == Target::Scene       ? thing.Transformation
                        : target == Target::PlotTop   ? thing.PlotTopTransformation
                        : target == Target::PlotFront ? thing.PlotFrontTransformation
                                                      : thing.PlotSectionTransformation;
        // For the scene target, changed is the placement itself, which the adjustment would
        // overwrite.
        if (target != Target::Scene)
            changed.Edit() = adjustment;
        thing.Transform(target, matrix, mode, false);
        ExpectNear(changed, expected, name);
        // The perspective view has no adjustment of its own, so a plot shows the object there at
        // its scene placement, even after one of the other plot matrices has changed.
        ExpectNear(thing.GetPlotTransformation(ViewClass::Perspective, ModelSpace::Plot),
                   thing.Transformation, name);
    }
    Thing thing(nullptr);
    thing.Transformation.Edit() = placement;
    thing.PlotFrontTransformation.Edit() = adjustment;
    // The rotations are multiplied, placement first, but the translations are only added: (2, -3,
    // 5) and (0.25, -0.5, 1) give (2.25, -3.5, 6).
    ExpectNear(thing.GetPlotTransformation(ViewClass::Front, ModelSpace::Plot),
               {{{0.5735764f, -0.819152f, 0, 0},
                 {0.7094065f, 0.4967318f, 0.5f, 0},
                 {-0.409576f, -0.2867882f, 0.8660254f, 0},
                 {2.25f, -3.5f, 6, 1}}},
               "drawn in a plot");
    thing.ResetPlotTransformations(false);
    EXPECT_EQ(thing.GetPlotTransformation(ViewClass::Front, ModelSpace::Plot), placement);
}

// The member has no states of its own here. Its place in another scene follows from its place in
// the current one: the group's current matrix is inverted to get the place within the group, and
// the group's matrix in the other scene is applied to that.
TEST(ObjectTest, MembersFollowTheirGroupIntoOtherScenes) {
    TestProject project;
    Group* group = project.Objects.AddWithoutUndo(std::make_unique<Group>(&project));
    Thing* member = group->Members.AddWithoutUndo(std::make_unique<Thing>(&project));
    group->IncludeInScenes.Set(true, false);
    group->SetSceneTransformation({{{-0.3420201f, 0, -0.9396926f, 0},
                                    {0, 1, 0, 0},
                                    {0.9396926f, 0, -0.3420201f, 0},
                                    {-4, 6, 1, 1}}},
                                  false);
    group->SetSceneStateTransformation(*project.Scenes[2],
                                       {{{0.5f, 0, -0.8660254f, 0},
                                         {-0.3659982f, 0.9063078f, -0.2113091f, 0},
                                         {0.7848856f, 0.4226183f, 0.4531539f, 0},
                                         {7, -8, 9, 1}}},
                                       false);
    member->SetSceneTransformation(placement, true);
    const Matrix4f elsewhere{{{0.5376942f, -0.7158238f, 0.4455122f, 0},
                              {-0.01650462f, 0.5193592f, 0.8543966f, 0},
                              {-0.8429784f, -0.4667572f, 0.267442f, 0},
                              {10.74006f, -14.35216f, 17.86916f, 1}}};
    // The member is (6, -9, 4) away from the group, which is (-5.811, -9, 4.270) in the group's
    // own axes. With the group's matrix for this scene, x is -5.811 * 0.5 + 9 * 0.3660 + 4.270 *
    // 0.7849 + 7 = 10.740.
    ExpectNear(member->GetSceneTransformation(project.Scenes[2]), elsewhere, "elsewhere");

    // A group without an extent in one direction has no inverse.
    group->SetSceneTransformation({{{1, 0, 0, 0}, {1, 0, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}}},
                                  false);
    // The first two rows of the group's matrix are equal, so no place within the group can be
    // worked out. The new place must still hold in the current scene, while the one elsewhere
    // stays as it was.
    member->SetSceneTransformation(At(1), true);
    ExpectNear(member->GetSceneTransformation(project.Scenes[2]), elsewhere, "no inverse");
    EXPECT_EQ(member->GetSceneTransformation(), At(1));
}

TEST(ObjectTest, KeepsItsPlacesWhenItsSceneModeChanges) {
    TestProject project;
    Scene* const other = project.Scenes[1];
    Thing* thing = project.Add(At(1));
    DocumentUndo& undo = project.GetUndo();

    // Creates one state for each of the three scenes, starting from the object's own place. That
    // is why the other scene still reports At(1) after the current one has moved to At(2).
    thing->IncludeInScenes.Set(true, true);
    EXPECT_EQ(thing->SceneStates.GetCount(), 3u);
    thing->SetSceneTransformation(At(2), true);
    thing->SetSceneHidden(true, true);
    EXPECT_EQ(thing->GetSceneTransformation(other), At(1));
    EXPECT_FALSE(thing->GetSceneHidden(other));

    // Off and on again, with undo in between, which brings its own changes.
    for (int round = 0; round < 2; ++round) {
        // Without scenes there is a single place, and it is taken over from the current scene:
        // At(2) and hidden now hold everywhere. The states themselves are kept, so their number
        // stays at three.
        thing->IncludeInScenes.Set(false, true);
        EXPECT_EQ(thing->GetSceneTransformation(other), At(2));
        EXPECT_TRUE(thing->GetSceneHidden(other));
        EXPECT_EQ(thing->SceneStates.GetCount(), 3u);
        // This one step has to bring back both the flag and the object's own Transformation, which
        // had been overwritten with the current scene's place.
        undo.Undo();
        EXPECT_EQ(thing->GetSceneTransformation(other), At(1));
        EXPECT_EQ(thing->Transformation.Get(), At(1));
    }
    project.CurrentScene.Set(nullptr, false);
    EXPECT_EQ(thing->GetSceneTransformation(), At(1));  // its own
}

// Writes down which news of an object arrive.
struct Listener : DocumentNodeExtension {
    Listener() : DocumentNodeExtension(1) {}
    void OnPropertyChanged(DocumentNode&, PropertyChange change) override {
        ids.push_back(change.id);
    }
    // An id may arrive several times during one change; the tests ask only whether it came at all.
    bool Heard(uint32_t id) const { return std::ranges::count(ids, id) > 0; }
    std::vector<uint32_t> ids;
};

TEST(ObjectTest, TellsWhatOthersSeeOfAChange) {
    TestProject project;
    Thing* thing = project.Add();
    Layer* layer = project.Layers.AddWithoutUndo(std::make_unique<Layer>(&project));
    thing->Layer.Set(layer, false);
    thing->IncludeInScenes.Set(true, false);
    // Added after the object was included in the scenes, so the object has no state in it yet. The
    // end of this test relies on that.
    Scene* const added = project.Scenes.AddWithoutUndo(std::make_unique<Scene>(&project));
    // Runs one change with a new listener and returns which of four messages came, in the order
    // transformation, drawing, light, plot appearance. The listener lives on the stack, so it has
    // to be detached before the lambda returns.
    const auto hear = [&](auto change) {
        Listener listener;
        thing->AddExtension(listener);
        change();
        thing->ClearExtensions();
        return std::tuple(
            listener.Heard(thing->Transformation.GetId()), listener.Heard(Object::drawingChanged),
            listener.Heard(Object::lightChanged), listener.Heard(Object::plotAppearanceChanged));
    };
    using Heard = std::tuple<bool, bool, bool, bool>;
    // The scene is captured by value because the parameter is gone by the time the returned lambda
    // runs.
    const auto move = [&](const Scene* scene) {
        return [&, scene] { thing->SetSceneStateTransformation(*scene, At(5), true); };
    };
    EXPECT_EQ(hear(move(project.Scenes[0])), Heard(true, true, false, false));
    // Nobody looks at this scene at the moment, so nothing may be reported. An empty Heard() is
    // false four times.
    EXPECT_EQ(hear(move(project.Scenes[1])), Heard());
    thing->AffectsLight.Set(true, false);
    EXPECT_EQ(hear(move(project.Scenes[0])), Heard(true, true, true, false));
    // The layer is changed here, not the object, yet the object has to pass the news on to its own
    // extensions. The color concerns the drawing and the weight below only the plot.
    EXPECT_EQ(hear([&] {
                  layer->ScreenColor.Set({1, 2, 3}, false);
              }),
              Heard(false, true, false, false));
    EXPECT_EQ(hear([&] { layer->PaperWeight.Set(2, false); }), Heard(false, false, false, true));
    // The first state in a scene, and its end.
    project.CurrentScene.Set(added, false);
    EXPECT_EQ(hear([&] { thing->SetSceneTransformation(At(9), true); }),
              Heard(true, true, true, false));
    // Undo removes the state again, which has to be announced just like its creation, as the
    // object returns to its own place.
    EXPECT_EQ(hear([&] { project.GetUndo().Undo(); }), Heard(true, true, true, false));
    EXPECT_EQ(thing->GetSceneTransformation(), Matrix4f());
}

// Looks at an object only when it is told to.
struct Drawing : DocumentNodeExtension {
    explicit Drawing(Object& object) : DocumentNodeExtension(1), object(object) {
        object.AddExtension(*this);
    }
    ~Drawing() { object.RemoveExtension(*this); }
    void OnPropertyChanged(DocumentNode&, PropertyChange change) override {
        if (change.id == Object::drawingChanged)
            drawn = See();
    }
    // Hidden includes what the parents decide: an object in a hidden group counts as hidden
    // without its own flag being set.
    std::pair<Matrix4f, bool> See() const {
        return {object.GetSceneTransformation(), object.IsHidden()};
    }
    Object& object;
    // Has to stay below object, because members are initialized in the order of their declaration
    // and See() reads through that reference.
    std::pair<Matrix4f, bool> drawn = See();
};

TEST(ObjectTest, IsDrawnAnewWhenUndoOrAnotherGroupDecidesAboutItsPlace) {
    TestProject project;
    Thing* thing = project.Add(At(1));
    thing->IncludeInScenes.Set(true, false);
    thing->SetSceneTransformation(At(2), false);
    Group* group = project.Objects.AddWithoutUndo(std::make_unique<Group>(&project));
    group->Hidden.Set(true, false);
    const Drawing drawing(*thing);
    // Neither change touches the visible place directly. The first drops the scene states, the
    // second puts the object, which is first in the list, into a hidden group.
    const std::function<void()> changes[] = {
        [&] { thing->IncludeInScenes.Set(false, true); },
        [&] { project.Objects.MoveTo(0, group->Members); },
    };
    for (const auto& change : changes) {
        change();
        // Fails if the message is missing, and also if it is sent before the new state can be
        // read, since drawn would then hold the old one.
        EXPECT_EQ(drawing.drawn, drawing.See());
        project.GetUndo().Undo();
        EXPECT_EQ(drawing.drawn, drawing.See());
        EXPECT_EQ(drawing.drawn, std::pair(At(2), false));
    }
}

// Moves what it carries by ten.
struct Mover : Thing {
    explicit Mover(Project* project)
        : Thing(project, ObjectKind::Fixture, NodeType::MotionFixture) {}
    Matrix4f GetMovement() const override { return At(0, 10); }
};

TEST(ObjectTest, MotionFixturesCarryObjectsGroupsAndEachOther) {
    TestProject project;
    Mover* movers[3];
    for (Mover*& mover : movers)
        mover = project.Objects.AddWithoutUndo(std::make_unique<Mover>(&project));
    Group* group = project.Objects.AddWithoutUndo(std::make_unique<Group>(&project));
    Thing* member = group->Members.AddWithoutUndo(std::make_unique<Thing>(&project));

    group->MotionFixture.Set(movers[0], true);
    EXPECT_EQ(member->MotionTransformation.Get(), At(0, 10));
    movers[0]->MotionFixture.Set(movers[1], true);
    EXPECT_EQ(member->MotionTransformation.Get(), At(0, 20));
    // A circle has no sensible sum, so the movement falls back to the default matrix instead of
    // recursing without end. Opening the circle again restores the 20 of both movers.
    movers[1]->MotionFixture.Set(movers[0], true);  // around in a circle
    EXPECT_EQ(member->MotionTransformation.Get(), Matrix4f());
    movers[1]->MotionFixture.Set(nullptr, true);
    EXPECT_EQ(member->MotionTransformation.Get(), At(0, 20));
    // Outside the group nothing carries the member any more, and undo has to restore the movement
    // together with the parent.
    group->Members.MoveTo(0, project.Objects);
    EXPECT_EQ(member->MotionTransformation.Get(), Matrix4f());
    project.GetUndo().Undo();
    EXPECT_EQ(member->MotionTransformation.Get(), At(0, 20));
    // Now the member has a fixture of its own, so it still moves by 10 after the group has lost
    // its own.
    member->MotionFixture.Set(movers[2], true);
    group->MotionFixture.Set(nullptr, true);
    EXPECT_EQ(member->MotionTransformation.Get(), At(0, 10));
}

TEST(ObjectTest, CopiesFindTheirLayerInAnotherProject) {
    TestProject source, target;
    Layer* shared = source.Layers.AddWithoutUndo(std::make_unique<Layer>(&source));
    Layer* lost = source.Layers.AddWithoutUndo(std::make_unique<Layer>(&source));
    // Only shared gets a counterpart in the target. A copy whose layer has none there, as with
    // lost, lands on the target's current drawing layer.
    Layer* counterpart = target.Layers.AddWithoutUndo(shared->Clone(&target, true));
    Layer* drawing = target.Layers.AddWithoutUndo(std::make_unique<Layer>(&target));
    target.CurrentDrawingLayer.Set(drawing, false);
    Thing* thing = source.Add(At(3));
    thing->Unit.Edit() = U"7";
    for (auto [layer, expected] : {std::pair(shared, counterpart), std::pair(lost, drawing)}) {
        thing->Layer.Set(layer, false);
        EXPECT_EQ(thing->Clone(&target)->Layer.Get(), expected);
        // Within the same project the copy simply keeps the layer of the original.
        EXPECT_EQ(thing->Clone(&source)->Layer.Get(), layer);
    }
    const auto copy = thing->Clone(&target);
    EXPECT_EQ(copy->CopiedFrom, thing->Identifier);
    EXPECT_NE(copy->Identifier, thing->Identifier);
    EXPECT_EQ(copy->Transformation.Get(), At(3));
    EXPECT_EQ(copy->Unit.Get(), U"7");
    EXPECT_TRUE(thing->Clone(&source)->Unit->IsEmpty());  // numbers are not used twice
}

TEST(ObjectTest, DescribesItselfInTheLog) {
    struct : Core::Log::Sink {
        void OnLine(int, const String&, const String& message) override {
            text += std::string(message.ToUtf8().get()) + "\n";
        }
        std::string text;
    } sink;
    Thing thing(nullptr);
    thing.Transformation.Edit() = At(1, 2, 3);
    thing.Selected.Edit() = true;
    Core::Log::Initialize(nullptr, &sink);
    // Drops whatever the start of the log has written, so that only the description is compared.
    sink.text.clear();
    thing.Describe(U"Test", 2);
    // Ends the log while the sink still exists, as the sink is a local variable.
    Core::Log::Shutdown();
    EXPECT_EQ(sink.text,
              "  + Static\n    Selected = Yes\n    Translation = [1.000, 2.000, 3.000]\n");
}

TEST(LengthTest, FormatsLengthsInTheirUnit) {
    // Trailing zeros are dropped, and a value that rounds to zero loses its sign: -0.0001 m is
    // -0.1 mm and prints as 0mm. In feet, 0.4 m is 0.4 / 0.3048 = 1.312 and prints as 1.31', while
    // 0.44 m with rounding 2 is 1.44 and prints as 1'.
    const struct {
        float length;
        int rounding, unit;
        String expected;
    } cases[] = {
        {1.25f, 0, 1, U"1.25m"},    {2, 0, 1, U"2m"},          {1234.1f, 0, 1, U"1234.1m"},
        {0.5f, 0, 2, U"500mm"},     {1.004f, 0, 2, U"1004mm"}, {0.3048f, 0, 3, U"1'"},
        {259.08f, 0, 3, U"850'"},   {0.0254f, 0, 4, U"1\""},   {0.123f, 1, 1, U"0.12m"},
        {-0.126f, 1, 1, U"-0.13m"}, {0.44f, 2, 3, U"1'"},      {-0.0001f, 0, 2, U"0mm"},
        {1.2345f, 0, 1, U"1.235m"}, {0.4f, 0, 3, U"1.31'"},
    };
    for (const auto& [length, rounding, unit, expected] : cases)
        EXPECT_EQ(FormatLength(length, LengthRounding(rounding), LengthUnit(unit)), expected);
}

}  // namespace
}  // namespace Model::Base
