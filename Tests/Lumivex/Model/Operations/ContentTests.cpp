/*
 * Runs operations that change what objects are made of or what they refer to: materials, gobos,
 * filters, frame lists, motion fixtures, copies, meshes and cable handles. Each test sets up
 * objects in a project, marks the ones concerned with Highlight or Select, and calls Execute or
 * Duplicate. Materials, frames and frame lists are dropped on highlighted objects, while the other
 * operations on marked objects use the selection. The checks look at the objects as well as at the
 * lists of the project, where shared content must not pile up.
 */
#include "Lumivex/Model/Operations/OperationTest.h"
#include "Model/Base/Media/TextureGenerator.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Operations/CloneSelectionOperation.h"
#include "Model/Operations/Duplicate.h"
#include "Model/Operations/GeometryOperations.h"
#include "Model/Operations/MaterialOperations.h"
#include "Model/Operations/PropertyOperations.h"
#include "Model/Wizards/Wizard.h"

namespace Model::Operations {
namespace {

using ContentTest = OperationTest;

TEST_F(ContentTest, AMaterialGoesToTheChosenPartAndIsListedOnce) {
    const Material material(nullptr);
    // Nothing is highlighted yet, so the material has no taker and must not be listed either.
    SetMaterialOperation::Execute(project, &material);
    EXPECT_TRUE(project.Materials.IsEmpty());

    auto& room = Add(Wizards::Wizard::Create(Wizards::Wizard::Kinds::BlackBox, &project));
    Static& box = AddBox({});
    Highlight({&room, &box});
    const std::vector<uint32_t> parts = SetMaterialOperation::CollectParts(project);
    ASSERT_GE(parts.size(), 2u);
    // Dropping the same material twice must not list it twice. The part number narrows the drop
    // for the room, while the box, which is highlighted too, takes the material as a whole.
    for (int drop = 0; drop < 2; ++drop)
        SetMaterialOperation::Execute(project, &material, parts[1]);
    for (const Wizards::WizardPart* part : room.GetParts())
        EXPECT_EQ(bool(part->MaterialSlot.Material), part->Id == parts[1]);
    EXPECT_EQ(box.MaterialSlot.Material->Identifier, material.Identifier);
    EXPECT_EQ(project.Materials.GetCount(), 1u);

    Select({&box});
    SetMaterialMappingStyleOperation::Execute(project, MaterialProperty::MappingStyles::Automatic);
    // The two drops and the mapping style leave two steps together, not three.
    EXPECT_EQ(history.GetUndoCount(), 2);
    // The first call sets the mapping and the second adds to it: the offset of 2 along x is still
    // there after the move along y.
    SetMaterialMappingTransformationOperation::Execute(project, Place({2, 0, 0}));
    TransformMaterialMappingOperation::Execute(project, Place({0, 3, 0}), true);
    EXPECT_NEAR(GetMaterialMappingExtentOperation::Execute(project, nullptr).minimum.x, 2, 1e-5f);
}

TEST_F(ContentTest, FramesGoOnlyWhereThereIsASlotForThem) {
    LightingFixture& lamp = Add(MakeProfile(&project));
    Highlight({&lamp});
    AddGoboOperation::Execute(project, Gobo(nullptr));
    // The refused gobo must not leave an empty undo step.
    EXPECT_EQ(history.GetUndoCount(), 0);
    lamp.HasGoboSlot = true;
    AddFilterOperation::Execute(project, Filter(nullptr));
    AddGoboOperation::Execute(project, Gobo(nullptr));
    AddFilterOperation::Execute(project, Filter(nullptr));

    Select({&lamp});
    // Takes the filters on both sides of the gobo away. Removing frames by index while walking
    // through them could easily skip one.
    RemoveSlotFramesOperation::Execute(project, RemoveSlotFramesOperation::Frames::Filters);
    ASSERT_EQ(lamp.SlotFrames->Frames.GetCount(), 1u);
    EXPECT_TRUE(lamp.SlotFrames->Frames[0]->Gobo);
}

TEST_F(ContentTest, AnEditedFrameListReplacesItsOriginal) {
    LightingFixture &lamp = Add(MakeSpot(&project)), &other = Add(MakeSpot(&project));
    const auto edited = lamp.Wheels[0]->Slots->Clone(nullptr);
    // The edited list gets an Identifier of its own, so its original cannot be found by looking
    // for an equal one. Both lamps are highlighted, but just the one whose list was edited may
    // change, from 4 frames to 3.
    edited->Identifier = Core::Types::Uuid::CreateRandom();
    edited->Frames.DeleteAt(0);
    Highlight({&lamp, &other});
    ReplaceFrameListOperation::Execute(project, *edited);
    EXPECT_EQ(lamp.Wheels[0]->Slots->Frames.GetCount(), 3u);
    EXPECT_EQ(other.Wheels[0]->Slots->Frames.GetCount(), 4u);
}

TEST_F(ContentTest, AHoistCarriesItsGroupButNotItselfAndItsCopyCarriesTheCopies) {
    Group& group = AddGroup();
    Object& load = AddBox({}, {1, 1, 1}, &group);
    MotionFixture& hoist = Add(MakeHoist(&project), {}, &group);
    Object& loose = AddBox({});
    // The hoist is a member of the group it is to carry. The load gets it, but the hoist itself
    // must not, or it would hang from itself.
    SetMotionFixtureOperation::Execute(std::vector<Object*>{&group, &loose}, hoist);
    EXPECT_EQ(load.GetEffectiveMotionFixture(), &hoist);
    EXPECT_EQ(hoist.GetEffectiveMotionFixture(), nullptr);

    Select({&loose});
    Selection::Duplicate(project, {1, 0, 0}, {}, {}, 1);
    // The hoist was not copied along, so the copy hangs from the original one. Objects holds the
    // group, the loose box and then this copy.
    EXPECT_EQ(project.Objects[2]->MotionFixture.Get(), &hoist);

    Select({&group});
    Selection::Duplicate(project, {1, 0, 0}, {}, {}, 1);
    history.Undo();
    history.Redo();
    // Here load and hoist were copied together, so the copied load must refer to the copied hoist.
    // The members are fetched after Undo and Redo, because the reference has to survive both.
    const auto& copies = static_cast<Group*>(project.Objects[3])->Members;
    EXPECT_EQ(copies[0]->MotionFixture.Get(), copies[1]);
}

TEST_F(ContentTest, CopiesBringWhatTheyUseToAnotherProjectOnce) {
    Static& box = AddBox({1, 0, 0});
    box.Layer.Set(AddLayer(), false);
    // A second layer that nothing uses; it must not turn up in the target.
    AddLayer();
    auto* generator = project.TextureGenerators.AddWithoutUndo(
        std::make_unique<TextureGenerator>(&project, TextureGenerator::Types::Matrix));
    auto material = std::make_unique<Material>(&project);
    material->TextureGenerator.Set(generator, false);
    box.MaterialSlot.Material.Set(std::move(material), false);
    LightingFixture& lamp = Add(MakeSpot(&project));
    project.FrameLists.AddWithoutUndo(lamp.Wheels[0]->Slots->Clone(&project));
    Select({&box});

    namespace Clone = CloneSelectionOperation;
    Project target;
    const auto* set = target.LayerSets.AddWithoutUndo(std::make_unique<FilterSet>(&target));
    // The second round finds the layer, material, generator and frame list already in the target
    // and must use them again. All counts therefore stay at 1.
    for (int drop = 0; drop < 2; ++drop) {
        const std::vector<Object*> copies = Clone::Execute(
            std::vector<Object*>{&box, &lamp}, &project, target, Clone::LayerMode::OfSelection,
            Clone::SelectionMode::Mark, Place({0, 2, 0}));
        const auto& copy = static_cast<const Static&>(*copies[0]);
        EXPECT_TRUE(copy.Marked && !copy.Selected);
        // The offset is applied to the original at (1, 0, 0), so both rounds arrive at the same
        // place.
        EXPECT_AT(GetPosition(copy), 1, 2, 0);
        ASSERT_EQ(target.Layers.GetCount(), 1u);
        EXPECT_EQ(copy.Layer.Get(), target.Layers[0]);
        // A layer set that was in the target before has to include the new layer.
        EXPECT_TRUE(set->Contains(*target.Layers[0]));
        ASSERT_EQ(target.TextureGenerators.GetCount(), 1u);
        // The copied material must refer to the generator in the target, not to the one in the
        // source project, which may go away first.
        EXPECT_EQ(copy.MaterialSlot.Material->TextureGenerator.Get(), target.TextureGenerators[0]);
        EXPECT_EQ(target.Materials.GetCount(), 1u);
        EXPECT_EQ(target.FrameLists.GetCount(), 1u);
        EXPECT_TRUE(target.Gobos.IsEmpty());
    }
}

TEST_F(ContentTest, LinesBecomePipesInTheUnitOfTheDrawing) {
    BodyModelBuilder builder;
    builder.Model->Lines.Append({{0, 0, 0}, {1000, 0, 0}});
    Static &drawn = AddStatic(builder.Finish()), &solid = AddBox({});
    // One unit is a millimetre, so the line of 1000 units is 1 m long. The pipe has to be built in
    // these units as well.
    drawn.DrawingUnit.SetWithoutUndo(0.001f);
    const BodyModel* const untouched = solid.GetModel();
    Select({&drawn, &solid});
    ConvertLinesToPipesOperation::Execute(project);

    const BodyModel& pipe = *drawn.GetModel();
    float area = 0;
    for (uint32_t i = 0; i < pipe.GetTriangleCount(); ++i) {
        const auto corners = pipe.GetTriangle(i);
        // Half the length of the cross product of two sides is the area of a triangle.
        area += (corners.corners[1] - corners.corners[0])
                    .Cross(corners.corners[2] - corners.corners[0])
                    .GetLength() /
                2;
    }
    // This is the surface of an open pipe with eight sides, 50 across and 1000 long: 8 × 50 × sin
    // 22.5° × 1000 = 153073.
    EXPECT_NEAR(area, 153073, 2);  // square millimetres
    EXPECT_TRUE(pipe.Lines.IsEmpty());
    // An object without lines keeps its model, not merely an equal one.
    EXPECT_EQ(solid.GetModel(), untouched);
}

TEST_F(ContentTest, RefinedStaticsStillShareTheirMesh) {
    BodyModelBuilder builder;
    builder.AddGrid({}, {1, 0, 0}, {0, 1, 0}, 2, 2);
    const Ref<BodyModel> grid = builder.Finish();
    Static &first = AddStatic(grid), &second = AddStatic(grid);
    Select({&first, &second});
    EdgeRefineOperation::Execute(project);
    // Compares pointers: the shared grid must be refined once for both, or each would end up with
    // a mesh of its own.
    EXPECT_EQ(first.GetModel(), second.GetModel());
    // Two indices for each of the 8 pieces of the border of 2 × 2 cells. Edges inside the grid are
    // not listed.
    EXPECT_EQ(first.GetModel()->EdgeIndices.GetCount(), 2u * 8);  // its border alone
}

TEST_F(ContentTest, SplitAddsAHandleBehindTheSelectedOne) {
    const Scene* other = AddTwoScenes();
    Measure& cable = AddCable({}, {2, 0, 0});
    cable.IncludeInScenes.SetWithoutUndo(true);
    cable.SetSceneStateTransformation(*other, Place({0, 5, 0}), false);
    // Splits at the given handle and checks that the new one comes right after it and is the only
    // object selected.
    const auto split = [&](uint32_t index) {
        Select({cable.Handles[index]});
        SplitOperation::Execute(project);
        EXPECT_THAT(Collect(project, VisitorFilter::Selected),
                    ElementsAre(cable.Handles[index + 1]));
        return cable.Handles[index + 1];
    };
    // The new handle stands 0.3 behind the selected one and follows the cable's place in the other
    // scene. The next split has just 0.3 of room and goes to the middle, 0.15. Handle 3 is then
    // the last, at 2, so the cable grows beyond its end to 2.3.
    EXPECT_AT(split(0)->GetPosition(other), 0.3f, 5, 0);
    EXPECT_AT(split(0)->GetPosition(), 0.15f, 0, 0);
    EXPECT_AT(split(3)->GetPosition(), 2.3f, 0, 0);
    // Three splits turned two handles into five, which makes four segments with a label each.
    EXPECT_EQ(cable.SegmentLabels.GetCount(), 4u);

    while (cable.SegmentLabels.GetCount() > 1)  // as old files have it
        cable.SegmentLabels.RemoveAt(0);
    // With fewer labels than segments, the split position lies beyond the end of the list. It must
    // still add exactly one label.
    split(3);
    EXPECT_EQ(cable.SegmentLabels.GetCount(), 2u);
}

}  // namespace
}  // namespace Model::Operations
