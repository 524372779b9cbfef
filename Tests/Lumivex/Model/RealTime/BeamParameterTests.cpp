/*
 * Checks the helpers behind the real-time beam parameters: what an assignment copies, how the
 * angles follow the zoom, and when two frame states count as different.
 */
#include <gtest/gtest.h>

#include "Model/Base/Optics/LightBeamRealTimeParameters.h"

namespace Model::Base {
namespace {

// Cells beyond Count are left alone: with a count of 3, index 2 arrives as 0.5 while index 3 keeps
// its initial 1.
TEST(LightBeamRealTimeParameters, AnAssignmentTakesOnlyTheCellsInUse) {
    LightBeamRealTimeParameters source, target;
    source.CellColors.fill({0.5f, 0, 0});
    source.CellColors.Count = 3;
    target = source;
    EXPECT_EQ(target.CellColors.Count, 3u);
    EXPECT_EQ(target.CellColors[2].x, 0.5f);
    EXPECT_EQ(target.CellColors[3].x, 1);
}

// Zoom runs from the wide profile at 0 to the narrow one at 1. At 0.25 the field angle is 40 -
// 0.25 * 30 = 32.5 and the cutoff angle 50 - 0.25 * 40 = 40.
TEST(LightBeamRealTimeParameters, TheAngleRatioFollowsTheZoom) {
    LightBeamRealTimeParameters beam;
    beam.WideProfile.FieldAngle = 40;
    beam.WideProfile.CutoffAngle = 50;
    beam.NarrowProfile.FieldAngle = beam.NarrowProfile.CutoffAngle = 10;
    beam.Zoom = 0.25f;
    EXPECT_FLOAT_EQ(beam.GetZoomedAngleRatio(false), 32.5f / 40);
    EXPECT_EQ(beam.GetZoomedAngleRatio(true), 1);
}

TEST(FrameState, DiffersInWhatItsKindDraws) {
    FrameState gobo;
    gobo.Kind = FrameState::Kinds::Gobo;
    gobo.Image = Core::Imaging::Image::Create({}, 1, 1);
    FrameState other = gobo;
    // A separate image of the same revision is no difference, and neither is the frost while the
    // kind is Gobo.
    other.Image = Core::Imaging::Image::Create({}, 1, 1);
    other.HorizontalFrost = 1;
    EXPECT_FALSE(FrameStateDiffers(gobo, other));
    ++other.Image->revision;
    EXPECT_TRUE(FrameStateDiffers(gobo, other));
    other.Image = gobo.Image;
    other.GoboType = Gobo::Types::Animation;
    EXPECT_TRUE(FrameStateDiffers(gobo, other));
    // The image is shared by now, but GoboType and HorizontalFrost still differ. That is enough
    // for a filter, whereas empty frames are equal whatever they hold.
    gobo.Kind = other.Kind = FrameState::Kinds::Filter;
    EXPECT_TRUE(FrameStateDiffers(gobo, other));
    gobo.Kind = other.Kind = FrameState::Kinds::Empty;
    EXPECT_FALSE(FrameStateDiffers(gobo, other));
}

}  // namespace
}  // namespace Model::Base
