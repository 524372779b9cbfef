/*
 * Checks which editing operations a selection allows. Tests build a small project, and Ask selects
 * objects, computes the mask and turns it into one letter per operation, in the order asked, so a
 * whole row is compared as one string. The fixture's options feed each Ask, so a change to them
 * holds for the rest of that test.
 */
#include <string>

#include "Lumivex/Model/Operations/OperationTest.h"
#include "Model/Operations/SelectionOperationMask.h"

namespace Model::Operations {
namespace {

using Is = SelectionOperation;

class MaskTest : public OperationTest {
protected:
    // For each: x when it is open, b when offered but blocked, - when not offered.
    std::string Ask(std::initializer_list<Object*> selection,
                    std::initializer_list<Is> operations) {
        Select(selection);
        const auto mask = GetSelectionOperationMaskOperation::Execute(project, options);
        std::string answers;
        for (const Is operation : operations)
            answers += mask.IsOpen(operation) ? 'x' : mask.IsOffered(operation) ? 'b' : '-';
        return answers;
    }

    GetSelectionOperationMaskOperation::Options options;
};

TEST_F(MaskTest, ALockedLayerBlocksChangesButNoSelecting) {
    Object &truss = AddTruss({}), &box = AddBox({});
    const auto operations = {Is::SelectConnectedTruss, Is::Transform, Is::Delete, Is::Group,
                             Is::ScaleDrawingUnit};
    EXPECT_EQ(Ask({&box}, operations), "-xx-x");
    // Two objects open grouping, while the truss blocks the scaling that the box alone allowed.
    EXPECT_EQ(Ask({&truss, &box}, operations), "xxxxb");
    truss.Layer.Set(AddLayer(), false);
    truss.Layer->Locked.SetWithoutUndo(true);
    // One locked object is enough: the box is on no locked layer, yet its changes are blocked too.
    EXPECT_EQ(Ask({&truss, &box}, operations), "xbbbb");
}

TEST_F(MaskTest, SwingNeedsOneOrientation) {
    Object &first = AddBox({}), &second = AddBox({}), &turned = AddBox({});
    first.SetSceneTransformation(Place({1, 0, 0}, 30), false);
    second.SetSceneTransformation(Place({2, 0, 0}, 30), false);
    EXPECT_EQ(Ask({&first, &turned}, {Is::SwingToSelection}), "b");
    EXPECT_EQ(Ask({&first, &second}, {Is::SwingToSelection}), "x");
    // The selection is still first and second from the last Ask. The orientation carries their
    // shared 30 degrees but no translation, although they stand at x = 1 and x = 2.
    EXPECT_EQ(GetSelectionOperationMaskOperation::Execute(project, {}).Orientation, Place({}, 30));
}

TEST_F(MaskTest, PartsOfGroups) {
    Group& outer = AddGroup();
    Group& inner = AddGroup({}, &outer);
    Object& member = AddBox({}, {1, 1, 1}, &outer);
    Object& deep = AddBox({}, {1, 1, 1}, &inner);
    AddBox({}, {1, 1, 1}, &inner);
    const auto operations = {Is::BreakOutOfGroup, Is::BreakGroup, Is::Duplicate,
                             Is::Mirror,          Is::Delete,     Is::AddToGroup};
    EXPECT_EQ(Ask({&outer}, operations), "-xxxxx");
    EXPECT_EQ(Ask({&member}, operations), "xbbbx-");
    // Two groups down, even breaking out and deleting are blocked, which the member one level down
    // may do.
    EXPECT_EQ(Ask({&deep}, operations), "bbbbb-");
    EXPECT_EQ(Ask({&inner, &member}, operations), "-bbbx-");
}

TEST_F(MaskTest, HandlesAndLabels) {
    Measure& cable = AddCable({}, {1, 0, 0});
    const auto operations = {Is::Split, Is::Delete, Is::Transform, Is::ScaleDrawingUnit};
    EXPECT_EQ(Ask({cable.Handles[0]}, operations), "xbx-");
    EXPECT_EQ(Ask({&cable}, operations), "bxx-");

    Static& box = AddBox({});
    EXPECT_EQ(Ask({box.Annotation.Get()}, operations), "----");
    options.PlotView = TransformationTarget::PlotTop;
    options.PlotAdjustments = true;
    const auto inPlot = {Is::Transform, Is::EnablePlotAdjustments, Is::ClearPlotAdjustments};
    EXPECT_EQ(Ask({box.Annotation.Get()}, inPlot), "xx-");
    // The adjustment is set on the box, not on its label, yet it is the label's mask that now
    // offers clearing.
    box.PlotTopTransformation.SetWithoutUndo(Place({1, 0, 0}));
    EXPECT_EQ(Ask({box.Annotation.Get()}, inPlot), "xxx");
    EXPECT_EQ(Ask({cable.Handles[0]}, inPlot), "b--");
}

TEST_F(MaskTest, Fixtures) {
    LightingFixture& lamp = Add(MakeProfile(&project));
    const auto operations = {Is::FocusByHand, Is::FocusByLevels,   Is::Transform,
                             Is::Patch,       Is::Unpatch,         Is::AddFilter,
                             Is::AddGobo,     Is::SelectByLocation};
    EXPECT_EQ(Ask({&lamp}, operations), "x-xx-x--");
    AddTruss({0, 0.3f, 0});
    LightingFixture& yoke = *lamp.Yoke.Set(MakeYoke(&project), false);
    // With a yoke, focusing changes from by hand to by levels. The truss just added is there for
    // selecting by location.
    EXPECT_EQ(Ask({&lamp}, operations), "-xxx-x-x");
    EXPECT_EQ(Ask({&yoke}, operations), "-x-x---x");
    EXPECT_EQ(Ask({&yoke}, {Is::Duplicate, Is::Delete}), "-x");

    MotionFixture& hoist = Add(MakeHoist(&project));
    lamp.MotionFixture.Set(&hoist, false);
    EXPECT_EQ(Ask({&hoist}, {Is::SelectMotionControlled, Is::Delete}), "xb");
    // The lamp was added first, so index 0 removes it. Without a lamp to carry, the hoist may be
    // deleted.
    project.Objects.RemoveAt(0);
    EXPECT_EQ(Ask({&hoist}, {Is::SelectMotionControlled, Is::Delete}), "-x");
}

}  // namespace
}  // namespace Model::Operations
