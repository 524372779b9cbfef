/*
 * Drops things on the simulator window and checks where they land, what they change and whether
 * one undo takes all of it back. The fixture opens a solid view from above and answers the
 * questions of the drop target from a member, so that nobody has to be asked. Its helpers take a
 * drag through entering, moving, dropping and leaving, and then count the steps of the history.
 * The answers to the queries tell the cases apart: a refusal by the whole window, a refusal at one
 * point, or an acceptance.
 */
#include <gmock/gmock.h>

#include "DemoShow/FixtureTypes.h"
#include "Lumivex/UI/Windows/Simulator/ViewTest.h"
#include "Model/Base/Drafting/Measure.h"
#include "Model/Base/Drafting/Symbol.h"
#include "Model/Base/Fixtures/FixtureController.h"
#include "Model/Base/Objects/Group.h"
#include "Model/Base/Optics/Filter.h"
#include "Model/Base/Optics/FrameList.h"
#include "Model/Base/Optics/Gobo.h"
#include "Model/Base/Optics/LightingFixtureWheel.h"
#include "Model/Base/Scenery/Truss.h"
#include "Model/Operations/SelectionQueries.h"
#include "Model/Wizards/Speaker.h"
#include "Support/Near.h"
#include "Support/PrintString.h"
#include "UI/Support/Editing/ItemDragAndDrop.h"
#include "UI/Support/Editing/MaterialPartNames.h"
#include "UI/Support/Editing/PatchEntry.h"
#include "UI/Support/Editing/SelectablesDragAndDrop.h"

namespace UI::Windows {
namespace {

using namespace DemoShow;
using namespace Support;
using Core::Windows::DragAndDrop;
using enum Core::Windows::DragState;
using testing::ElementsAre;
using Origins = SelectablesDragAndDrop::Origins;

constexpr Core::Windows::Point centre{400, 300}, nowhere{100, 90};
// The point nowhere lies 300 pixels to the left of the centre and 210 above it; at 30 pixels a
// unit that is -10 in x and -7 in z.
constexpr Vector3f underNowhere{-10, 0, -7};

Vector3f GetPosition(const Object& object) {
    return object.GetSceneTransformation().GetTranslation();
}

class Dropping : public ViewTest {
protected:
    Dropping() {
        project.CurrentDrawingLayer.Set(&layer, false);
        // Solid, so that objects are hit all over.
        view.Type.SetWithoutUndo(SimulatorView::Types::Custom);
        view.CustomTypeProjection.SetWithoutUndo(SimulatorView::Projections::Orthographic);
        Open();
        // Keeps the texts that are offered and answers with the index in choice. While choice is
        // empty, the drop counts as cancelled.
        window->dropTarget.choose = [this](std::span<const String> choices) {
            offered.assign(choices.begin(), choices.end());
            return choice;
        };
    }

    // Comes in, moves to the point and lets go, as DragAndDrop does it. Gives the last answer.
    int32_t DropAt(DragAndDrop&& drag, Point point, uint32_t modifiers = 0) {
        // NoTarget at the entry is final, while NotHere may still turn into an acceptance further
        // on. The drop goes through only from CanDropA upwards, so the refusals have to rank below
        // it.
        int32_t answer = window->QueryDrop(drag, {5, 5}, modifiers);
        if (answer != NoTarget)
            answer = window->QueryDrop(drag, point, modifiers);
        if (answer >= CanDropA)
            window->Drop(drag, point, modifiers);
        window->DragLeave();
        EXPECT_TRUE(Model::Operations::GetHighlightedObjectsOperation::Execute(project).empty());
        return answer;
    }
    int32_t DropSelectionAt(Project& source, Point point, uint32_t modifiers = 0) {
        const auto drag = SelectablesDragAndDrop::Create(source, Origins::SimulatorView, true);
        return DropAt(std::move(*drag), point, modifiers);
    }
    static SelectablesDragAndDrop FromLibrary(const Object& model) {
        std::vector<std::unique_ptr<Object>> items;
        items.push_back(model.Clone(nullptr));
        return SelectablesDragAndDrop(std::move(items));
    }

    // The drop has been the last step of the history, and all of one.
    void ExpectUndoAndRedo(const std::function<bool()>& isDone) {
        // The condition is checked after the drop, once undone and once redone, so it has to be
        // false before the drop. The count of steps must then have grown by exactly one; a test
        // that adds a step by other means must raise steps itself.
        EXPECT_TRUE(isDone());
        EXPECT_TRUE(Invoke(actions.Undo));
        EXPECT_FALSE(isDone());
        EXPECT_TRUE(Invoke(actions.Redo));
        EXPECT_TRUE(isDone());
        EXPECT_EQ(project.GetUndo().GetUndoCount(), ++steps);
    }
    void ExpectObjects(uint32_t count) {
        ExpectUndoAndRedo([&] { return project.Objects.GetCount() == count; });
    }
    Object& GetLast() const { return *project.Objects[project.Objects.GetCount() - 1]; }
    LightingFixture& AddProfile(const Vector3f& position) {
        return Place(project, MakeProfile(project, U"", {}), At(position));
    }

    Layer& layer = *project.Layers.AddWithoutUndo(std::make_unique<Layer>(&project));
    Project other;
    std::optional<size_t> choice;
    std::vector<String> offered;
    int32_t steps = 0;
};

TEST_F(Dropping, ACopyOfATrussSnapsToTheEndOfTheOriginal) {
    Truss& truss =
        Place(project, std::make_unique<Truss>(&project, TrussType::Square), At({0, 3, 0}));
    Select({&truss});
    const auto drag = SelectablesDragAndDrop::Create(project, Origins::SimulatorView, true);
    // Here the pointer stands for {2.25, 3, 0.22}, since 467.5 - 400 over 30 is 2.25; snapping
    // pulls the copy to {2, 3, 0}. The height of 3 is kept either way.
    const Point nearItsEnd{467, 306};
    window->QueryDrop(*drag, centre, 0);
    window->QueryDrop(*drag, nearItsEnd, 0);
    Render().Photograph("drop-truss");
    EXPECT_TRUE(window->snapping.GetSnapMatrix());
    // The copy under the pointer is already an object of the project, without a step in the
    // history, and goes again when the drag leaves.
    EXPECT_EQ(project.Objects.GetCount(), 2u);
    window->DragLeave();
    EXPECT_FALSE(window->snapping.GetSnapMatrix());
    EXPECT_EQ(project.Objects.GetCount(), 1u);
    EXPECT_EQ(project.GetUndo().GetUndoCount(), 0);

    EXPECT_EQ(DropSelectionAt(project, nearItsEnd), CanDropHereA);
    EXPECT_TRUE(GetLast().Selected && !GetLast().Marked && !truss.Selected);
    ExpectObjects(2);
    EXPECT_TRUE(IsNear(GetPosition(GetLast()), {2, 3, 0}));
    EXPECT_TRUE(IsNear(GetPosition(truss), {0, 3, 0}));

    Select({&truss});
    DropSelectionAt(project, nearItsEnd, Core::Windows::CtrlKey);
    EXPECT_TRUE(IsNear(GetPosition(GetLast()), {2.25f, 3, 6.5f / 30}, 1e-3f));
}

TEST_F(Dropping, WhatOthersEditSurvivesADragThatLeaves) {
    Static& box = AddBox({1, 1, 1}, {});
    Select({&box});
    const auto drag = SelectablesDragAndDrop::Create(project, Origins::SimulatorView, true);
    window->QueryDrop(*drag, nowhere, 0);
    // This is a step of its own, made while the preview is in the project. Taking the preview away
    // must not roll the history back over it.
    box.Note.Set(U"from a console", true);
    window->QueryDrop(*drag, centre, 0);
    // The window goes away in the middle of the drag and has to clear up its preview itself.
    window.reset();
    EXPECT_EQ(project.Objects.GetCount(), 1u);
    EXPECT_EQ(box.Note.Get(), U"from a console");
    EXPECT_EQ(project.GetUndo().GetUndoCount(), 1);
}

TEST_F(Dropping, RefusesWhatItCannotTake) {
    EXPECT_EQ(DropSelectionAt(project, centre), NoTarget);  // nothing is selected
    Select({&AddBox({1, 1, 1}, {})});
    EXPECT_EQ(DropAt(DragAndDrop(1234), centre), NoTarget);
    const auto ofUniverse = SelectablesDragAndDrop::Create(project, Origins::UniverseView, false);
    EXPECT_EQ(DropAt(std::move(*ofUniverse), centre), NoTarget);
    Layer foreign(&other);
    EXPECT_EQ(DropAt(LayerDragAndDrop(foreign), centre), NoTarget);

    // The drag is made while the box still exists and dropped after the box has gone.
    const auto drag = SelectablesDragAndDrop::Create(project, Origins::SimulatorView, true);
    project.Objects.DeleteAt(0);
    EXPECT_EQ(DropAt(std::move(*drag), centre), NoTarget);

    Select({&AddBox({1, 1, 1}, {})});
    Open(InteractionState::Viewing);
    EXPECT_EQ(DropSelectionAt(project, nowhere), NoTarget);
    EXPECT_EQ(project.GetUndo().GetUndoCount(), 0);
}

TEST_F(Dropping, TheSelectionJoinsAGroupOrHangsOnAHoist) {
    Select({&AddBox({1, 1, 1}, {}), &AddBox({1, 1, 1}, {2, 0, 0})});
    Invoke(actions.GroupAction);
    // Grouping has added a step that no drop accounts for.
    ++steps;
    auto& group = dynamic_cast<Group&>(GetLast());
    // Over nothing but its own copy a group is no target.
    EXPECT_EQ(DropSelectionAt(project, nowhere), CanDropHereA);
    ExpectObjects(2);

    Static& box = AddBox({3, 3, 3}, {8, 5, 8});
    Select({&box});
    EXPECT_EQ(DropSelectionAt(project, centre), CanDropHereA);
    // The group, its copy and the box made three; the box itself has moved into the group, with no
    // copy left outside.
    EXPECT_EQ(project.Objects.GetCount(), 2u);
    ExpectUndoAndRedo([&] { return box.GetParent() == &group; });

    // The hoist stands at x = 5, which is pixel 400 + 150. The load stays an object of the
    // project, the fourth, and is only linked to the hoist.
    MotionFixture& hoist = Place(project, MakeHoist(project), At({5, 0, 0}));
    Static& load = AddBox({1, 1, 1}, {8, 0, -8});
    Select({&load});
    EXPECT_EQ(DropSelectionAt(project, {550, 300}), CanDropHereA);
    EXPECT_EQ(project.Objects.GetCount(), 4u);
    ExpectUndoAndRedo([&] { return load.MotionFixture.Get() == &hoist; });
}

TEST_F(Dropping, ObjectsOfAnotherProjectAskForTheirPlace) {
    Selection::Select(
        Place(other, std::make_unique<Truss>(&other, TrussType::Square), At({7, 8, 9})));
    // Since choice is still empty, nothing is placed and no step is made; the next check of the
    // history relies on that.
    DropSelectionAt(other, nowhere);
    EXPECT_THAT(offered, ElementsAre(Core::Types::String(U"Place here"),
                                     Core::Types::String(U"Place at original position")));
    EXPECT_TRUE(project.Objects.IsEmpty());

    choice = 1;
    DropSelectionAt(other, nowhere);
    ExpectObjects(1);
    EXPECT_TRUE(IsNear(GetPosition(GetLast()), {7, 8, 9}));

    choice = 0;
    // The offset is added to the point under the pointer: {-10, 0, -7} becomes {-10, 4, -7}.
    project.InsertionPointOffset.SetWithoutUndo({0, 4, 0});
    DropSelectionAt(other, nowhere);
    EXPECT_TRUE(window->selection.planFlag);
    ExpectObjects(2);
    EXPECT_TRUE(IsNear(GetPosition(GetLast()), {-10, 4, -7}));
}

TEST_F(Dropping, AMeasureOfTheLibraryStandsUpOnTheCurrentLayer) {
    Measure model(nullptr, Measure::Types::Distance);
    model.Handles[1]->SetSceneTransformation(At({2, 0, -1}), false);
    const auto getEnd = [&] {
        DropAt(FromLibrary(model), centre, Core::Windows::CtrlKey);
        EXPECT_EQ(GetLast().Layer.Get(), &layer);
        return dynamic_cast<Measure&>(GetLast()).Handles[1]->GetPosition();
    };
    EXPECT_TRUE(IsNear(getEnd(), {2, 0, -1}));
    view.Camera->SetFrontView();
    // In the front view the model's -z points up, so {2, 0, -1} becomes {2, 1, 0}; in the side
    // view its x turns into z as well, which gives {0, 1, 2}.
    EXPECT_TRUE(IsNear(getEnd(), {2, 1, 0}));
    view.Camera->SetSideView();
    EXPECT_TRUE(IsNear(getEnd(), {0, 1, 2}));
}

TEST_F(Dropping, AccessoriesAndReplacementsNeedATarget) {
    LightingFixture& lamp = AddProfile({});
    lamp.AcceptsFrontMount = true;
    LightingFixture scroller(nullptr, LightingFixture::Types::FrontMountAccessory);
    scroller.Complete();
    EXPECT_EQ(DropAt(FromLibrary(scroller), nowhere), NotHere);
    EXPECT_EQ(DropAt(FromLibrary(scroller), centre), CanDropHereA);
    EXPECT_EQ(project.Objects.GetCount(), 1u);
    ExpectUndoAndRedo([&] { return bool(lamp.FrontMount); });

    const auto spot = MakeSpot(other);
    const auto hoist = MakeHoist(other);
    const Truss truss(nullptr, TrussType::Square);
    int32_t x = 400;
    for (const Object* model :
         std::initializer_list<const Object*>{&truss, spot.get(), hoist.get()}) {
        // Each round gets a fresh box, 90 pixels or 3 units further to the right, at x = 3, 6 and
        // 9; the ones before have been replaced.
        x += 90;
        Select({&AddBox({1, 1, 1}, {float(x - 400) / 30, 0, 0})});
        const uint32_t count = project.Objects.GetCount();
        window->selection.SetEditMode(EditMode::Replace);
        EXPECT_EQ(DropSelectionAt(project, nowhere), NoTarget);
        EXPECT_EQ(DropAt(FromLibrary(*model), nowhere), NotHere);
        EXPECT_EQ(DropAt(FromLibrary(*model), {x, 300}), CanDropHereA);
        // The box makes way for the new object, so the count stays. After the undo the last object
        // is the box again, whose type differs from that of the model.
        EXPECT_EQ(project.Objects.GetCount(), count);
        ExpectUndoAndRedo([&] { return GetLast().GetType() == model->GetType(); });
    }
}

TEST_F(Dropping, ItemsGoToTheLampOrToItsSelection) {
    LightingFixture &first = AddProfile({}), &second = AddProfile({3, 0, 0});
    // Something lies under nowhere as well, so the refusal there is about the kind of object and
    // not about empty space.
    AddBox({1, 1, 1}, underNowhere);
    const auto getFrames = [](const LightingFixture& lamp) {
        return lamp.SlotFrames->Frames.GetCount();
    };
    const uint32_t frames = getFrames(first);

    const Filter filter(nullptr);
    EXPECT_EQ(DropAt(FilterDragAndDrop(filter), nowhere), NotHere);
    EXPECT_EQ(DropAt(FilterDragAndDrop(filter), centre), CanDropHereA);
    ExpectUndoAndRedo(
        [&] { return getFrames(first) == frames + 1 && getFrames(second) == frames; });

    Select({&first, &second});
    // The lamp under the pointer is selected, so the drop is meant for the whole selection and the
    // answer changes from A to B. The second lamp, untouched so far, now has one frame more.
    EXPECT_EQ(DropAt(GoboDragAndDrop(Gobo(nullptr)), centre), CanDropHereB);
    ExpectUndoAndRedo([&] { return getFrames(second) == frames + 1; });

    Layer& top = *project.Layers.AddWithoutUndo(std::make_unique<Layer>(&project));
    EXPECT_EQ(DropAt(LayerDragAndDrop(top), centre), CanDropHereB);
    ExpectUndoAndRedo([&] { return second.Layer.Get() == &top; });

    LightingFixture& spot = Place(project, MakeSpot(project), At({6, 0, 0}));
    const auto wheel = spot.Wheels[0]->Slots->Clone(nullptr);
    const FrameList* const before = spot.Wheels[0]->Slots.Get();
    EXPECT_EQ(DropAt(FrameListDragAndDrop(*wheel), centre), NotHere);
    // The profile at the centre has refused the list. The spot at x = 6 has a wheel and is not
    // part of the selection, so the answer is A.
    EXPECT_EQ(DropAt(FrameListDragAndDrop(*wheel), {580, 300}), CanDropHereA);
    ExpectUndoAndRedo([&] { return spot.Wheels[0]->Slots.Get() != before; });
}

TEST_F(Dropping, LayerSetsAndPlotStylesGoToTheView) {
    FilterSet& set = *project.LayerSets.AddWithoutUndo(std::make_unique<FilterSet>(&project));
    EXPECT_EQ(DropAt(FilterSetDragAndDrop(set), nowhere), CanDropA);
    ExpectUndoAndRedo([&] { return view.LayerSet.Get() == &set; });
    auto& style =
        *project.PlotStyles.AddWithoutUndo(std::make_unique<Model::Plots::PlotStyle>(&project));
    EXPECT_EQ(DropAt(PlotStyleDragAndDrop(style), nowhere), CanDropA);
    ExpectUndoAndRedo([&] { return view.PlotStyle.Get() == &style; });
}

TEST_F(Dropping, AMaterialAsksForThePartWhereThereAreSeveral) {
    const Material material(nullptr);
    Truss& truss = Place(project, std::make_unique<Truss>(&project, TrussType::Square),
                         At(underNowhere + Vector3f{0, 0, 0.17f}));
    EXPECT_EQ(DropAt(MaterialDragAndDrop(material), nowhere), CanDropHereA);
    EXPECT_TRUE(offered.empty());
    ExpectUndoAndRedo([&] { return bool(truss.MaterialSlot.Material); });

    auto& speaker = Place<Model::Wizards::Speaker>(project, {});
    // Asks and, with choice still empty, assigns nothing: the step counted below is that of the
    // second drop alone.
    DropAt(MaterialDragAndDrop(material), centre);
    EXPECT_THAT(offered, ElementsAre(String(U"Assign to Cabinet"), String(U"Assign to Front"),
                                     String(U"Assign to all")));
    choice = 1;
    DropAt(MaterialDragAndDrop(material), centre);
    ExpectUndoAndRedo([&] {
        return speaker.Front->MaterialSlot.Material && !speaker.Cabinet->MaterialSlot.Material;
    });
    EXPECT_EQ(GetMaterialPartName(0x2A000F), U"0x2A000F");
}

TEST_F(Dropping, APlotSymbolGoesToAFixtureOrStandsAlone) {
    const LightingFixture& lamp = AddProfile({});
    PlotSymbol symbol(nullptr);
    symbol.Name.SetWithoutUndo(U"Point");
    EXPECT_EQ(DropAt(PlotSymbolDragAndDrop(symbol), centre), CanDropHereA);
    ExpectUndoAndRedo([&] { return lamp.PlotSymbol && lamp.PlotSymbol->Name.Get() == U"Point"; });

    EXPECT_EQ(DropAt(PlotSymbolDragAndDrop(symbol), nowhere), CanDropHereA);
    EXPECT_TRUE(GetLast().Selected);
    ExpectObjects(2);
    EXPECT_EQ(dynamic_cast<Symbol&>(GetLast()).PlotSymbol->Name.Get(), U"Point");
    EXPECT_EQ(GetLast().Layer.Get(), &layer);
    EXPECT_TRUE(IsNear(GetPosition(GetLast()), underNowhere));
}

TEST_F(Dropping, PatchEntriesBecomeFixtures) {
    const DmxUniverse* universe =
        project.DmxUniverses.AddWithoutUndo(std::make_unique<DmxUniverse>(&project));
    const auto spot = MakeSpot(other);
    // Not zero, so that the reference angles sent below have to come back unchanged in spite of a
    // trim.
    spot->PanTrim = 30;
    PatchEntry entry{
        .ConsoleIdentifier = 7, .Universe = universe->Identifier, .Address = 100, .Channel = 12};
    EXPECT_EQ(DropAt(PatchEntriesDragAndDrop({entry}), nowhere), NotHere);
    entry.Type = spot.get();
    // Entries dropped together stand one unit apart in x; the last object is the second of them,
    // hence the xAxis below.
    EXPECT_EQ(DropAt(PatchEntriesDragAndDrop({entry, entry}), nowhere), CanDropHereA);
    ExpectObjects(2);
    const auto& lamp = dynamic_cast<LightingFixture&>(GetLast());
    EXPECT_TRUE(IsNear(GetPosition(lamp), underNowhere + xAxis));
    EXPECT_EQ(lamp.Controllers[0]->Patch.Get(), universe);
    EXPECT_EQ(lamp.Controllers[0]->Patch.Channel, 100);
    EXPECT_EQ(lamp.Channel, 12);

    // A console gets the angles back that it has sent.
    entry.Position = {1, 2, 3};
    entry.PanReferenceAngles = {0.1f, 0.2f, 0.3f};
    // The empty entry yields no fixture, so the count grows by one. The position comes from the
    // entry here and not from a pointer.
    EXPECT_TRUE(window->HandlePatchEntries({entry, {}}));
    EXPECT_TRUE(GetLast().Selected && !lamp.Selected);
    ExpectObjects(3);
    EXPECT_TRUE(IsNear(GetPosition(GetLast()), {1, 2, 3}));
    EXPECT_TRUE(IsNear(dynamic_cast<LightingFixture&>(GetLast()).GetPanReferenceAngles(),
                       {0.1f, 0.2f, 0.3f}));
}

TEST_F(Dropping, PatchEntriesFillFixturesInTheOrderOfTheirSelection) {
    const DmxUniverse* universe =
        project.DmxUniverses.AddWithoutUndo(std::make_unique<DmxUniverse>(&project));
    // Made in the reverse of the order in which they are selected, so the result shows which of
    // the two orders counts.
    LightingFixture &second = AddProfile({}), &first = AddProfile({3, 0, 0});
    first.Unit.SetWithoutUndo(U"mine");
    FixtureController& controller = *first.Controllers[0];
    // A second mode under a new identifier, which the first entry asks for; it has index 1.
    controller.Modes.push_back(controller.Modes[0]);
    controller.Modes[1].LibraryIdentifier = Core::Types::Uuid::CreateRandom();
    Select({&first, &second});
    const std::vector<PatchEntry> entries = {
        {.ConsoleIdentifier = 1,
         .Universe = universe->Identifier,
         .Address = 20,
         .Mode = controller.Modes[1].LibraryIdentifier,
         .Unit = U"1",
         .Circuit = U"A"},
        {.ConsoleIdentifier = 2, .Universe = universe->Identifier, .Address = 512, .Unit = U"2"}};

    // Two fixtures are selected, and a single entry for them is refused.
    EXPECT_EQ(DropAt(PatchEntriesDragAndDrop({entries[0]}), centre), NotHere);
    EXPECT_EQ(DropAt(PatchEntriesDragAndDrop(entries), centre), CanDropHereB);
    // A unit that is already set is kept, while the empty circuit and the empty unit are filled.
    EXPECT_THAT((std::array{first.Unit.Get(), first.Circuit.Get(), second.Unit.Get()}),
                ElementsAre(String(U"mine"), String(U"A"), String(U"2")));
    // A universe has 512 channels. From address 512 on only one is left, too few for this fixture,
    // so no patch is made, though its unit has been written.
    EXPECT_FALSE(second.Controllers[0]->Patch.Get());
    EXPECT_EQ(DropAt(PatchEntriesDragAndDrop(entries), centre), NotHere);  // they are taken

    EXPECT_TRUE(controller.Patch.Channel == 20 && controller.ActiveMode == 1);
    // Joined by "or", so that the undo has to take back both the patch and the mode.
    ExpectUndoAndRedo([&] { return controller.Patch.Get() || controller.ActiveMode != 0; });
}

}  // namespace
}  // namespace UI::Windows
