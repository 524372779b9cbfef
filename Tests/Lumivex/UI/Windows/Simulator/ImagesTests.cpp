/*
 * Checks the images that a simulator view gives away: a copy of the window, previews from a given
 * place, and stills rendered at a size of their own. The tests build a small scene, change the
 * view through its actions and camera, and then judge the pixels, mostly by whether the picture is
 * black. An empty or unlit scene is black, so whatever is not black must come from the grid, an
 * object or the title block.
 */
#include <algorithm>
#include <span>

#include "Lumivex/UI/Windows/Simulator/ViewTest.h"
#include "Model/Base/Fixtures/Rotations.h"
#include "UI/Support/Show/ProjectInformation.h"
#include "UI/Support/Show/RenderProducer.h"
#include "UI/Windows/Simulator/SimulatorViewImages.h"

namespace UI::Windows {
namespace {

using Core::Imaging::Image;
using Support::RenderProducer;

class ViewImagesTests : public ViewTest {
protected:
    // Members of ViewTest exist by now, so the window can be opened here. A test that wants
    // another type of view changes it afterwards with Invoke.
    ViewImagesTests() { Open(InteractionState::Viewing); }

    // Masks the alpha byte away, so an opaque black image and a transparent one both count as
    // black.
    static bool IsBlack(const Image& image) {
        return std::ranges::all_of(std::span(image.GetBgraPixels(), image.width * image.height),
                                   [](uint32_t pixel) { return (pixel & 0xFFFFFF) == 0; });
    }
    SimulatorViewImages Images() const { return SimulatorViewImages(*window); }
    // Borrows the renderer of the open window, so a producer must not be used after another call
    // of Open, which destroys that window.
    RenderProducer MakeProducer(RenderProducer::OutputMode mode) {
        return {window->frame.GetViewportRenderer(), *ownResources, configuration, view,
                RenderProducer::Resolution::P360,    mode};
    }
};

TEST_F(ViewImagesTests, AnImageHasTheGridOnlyWhereTheWindowHasIt) {
    const auto plan = Images().TakeImage();
    ASSERT_TRUE(plan);
    EXPECT_TRUE(plan->width == 800 && plan->height == 600 && !plan->hasAlpha);
    EXPECT_FALSE(IsBlack(*plan));

    // Seen along a diagonal the view is no longer a plan, so the grid goes, and without objects
    // nothing else is left to draw.
    Model::Base::CameraPose pose;
    pose.SetLookAt({5, 5, 5}, {});
    view.Camera->SetPose(pose);
    EXPECT_TRUE(IsBlack(*Images().TakeImage()));
}

TEST_F(ViewImagesTests, PreviewsAreLimitedAndLookWhereTheyAreTold) {
    AddBox({1, 1, 1}, {50, 0, 0});
    // A wireframe gives no camera image, and after the change to Live a width of zero still gives
    // none.
    EXPECT_FALSE(window->RenderCameraImage(64, 64));
    Invoke(actions.TypeLive);
    EXPECT_FALSE(window->RenderCameraImage(0, 100));

    Invoke(actions.TypeCustom);
    // The longer side is cut from 4000 to 960, and the height follows by the same factor: 1000 *
    // 0.24 = 240. The box is 50 m away from the point looked at, so this one is black.
    const auto wide = Images().RenderPreviewImage({4000, 1000}, {0, 10, 0}, {});
    EXPECT_TRUE(wide->width == 960 && wide->height == 240 && IsBlack(*wide));
    EXPECT_FALSE(IsBlack(*Images().RenderPreviewImage({64, 64}, {50, 3, 0}, {50, 0, 0})));
}

TEST_F(ViewImagesTests, RemembersTheKindsOfFile) {
    EXPECT_TRUE(Images().ReadWindowState().saveImagePattern.IsNull());
    Images().WriteWindowState({nullptr, U"*.exr"});
    auto bytes = *project.WindowSettings.Find(U"SimulatorViewWindow");
    // Twelve bytes and the five characters of the text make 17. The length has to be given,
    // because the literal begins with a zero, at which a plain conversion to a string would stop.
    EXPECT_EQ(std::string(bytes.begin(), bytes.end()),
              std::string("\0\0\0\0\0\0\0\0\6\0\0\0*.exr", 17));
    EXPECT_EQ(Images().ReadWindowState().renderImagePattern, U"*.exr");

    // Changed in a copy and stored again. A first byte other than the one written makes the reader
    // return no pattern instead of the text.
    bytes[0] = 1;
    project.WindowSettings.Set(U"SimulatorViewWindow", bytes);
    EXPECT_TRUE(Images().ReadWindowState().renderImagePattern.IsNull());
}

TEST_F(ViewImagesTests, StillsInPqPeakAt2000Nits) {
    AddBox({100, 1, 100}, {});
    Invoke(actions.TypeLive);
    // With a fixed exposure and a large adjustment the box, which fills the picture, is driven to
    // the peak.
    view.Camera->AutomaticExposure.SetWithoutUndo(false);
    view.Camera->AmbientLighting.SetWithoutUndo(1);
    view.Camera->ExposureAdjustment.SetWithoutUndo(20);
    std::vector<uint16_t> pixels(640 * 360 * 4);
    ASSERT_TRUE(MakeProducer(RenderProducer::OutputMode::Pq).RenderFrame(0, pixels.data()));
    // The green value of the pixel in the middle. PQ encodes 2000 nits as about 0.827, and 0.827 *
    // 65535 is close to 54225.
    EXPECT_NEAR(pixels[(180 * 640 + 320) * 4 + 1], 54225, 100);
}

TEST_F(ViewImagesTests, StillsShowTheTitleBlockAndNoSelection) {
    Select({&AddBox({1, 1, 1}, {})});
    Invoke(actions.TypeLive);
    // Without fill light the box stays dark, so a frame around the selection would be the one
    // thing to show.
    view.Camera->FillLighting.SetWithoutUndo(0);
    RenderProducer producer = MakeProducer(RenderProducer::OutputMode::Standard);
    const auto image = producer.CreateImage();
    ASSERT_TRUE(producer.RenderFrame(0, image->GetPixels()));
    EXPECT_TRUE(IsBlack(*image));

    project.ProjectName.SetWithoutUndo(U"Hamlet");
    ASSERT_TRUE(producer.RenderFrame(0, image->GetPixels()));
    EXPECT_FALSE(IsBlack(*image));

    // A lost adapter has to end in a false or empty result from stills, window images and picking
    // alike. It is set back before the fixture is torn down.
    renderer->GetAdapter().IsHealthy = false;
    EXPECT_FALSE(producer.RenderFrame(0, image->GetPixels()));
    EXPECT_FALSE(Images().TakeImage() || window->frame.PickInRect({}, {}, {}));
    renderer->GetAdapter().IsHealthy = true;
}

TEST_F(ViewImagesTests, StillsShowTubesFinerThanAPixelWithoutGaps) {
    constexpr float pixel = 20 / 720.f;  // metres
    Model::Base::CameraPose pose;
    pose.SetLookAt({0, 0, 10}, {});
    view.Camera->SetPose(pose);
    // The slight turn makes the tube climb about 7 rows between columns 200 and 440, so it crosses
    // from row to row, where gaps would appear.
    AddBox({20, 0.3f * pixel, 0.3f * pixel}, {})
        .SetSceneTransformation(Model::Base::MakeRotation({0, 0, 1}, 0.03f), false);
    Invoke(actions.TypeLive);
    view.Camera->AutomaticExposure.SetWithoutUndo(false);
    view.Camera->AmbientLighting.SetWithoutUndo(1);
    view.Camera->ExposureAdjustment.SetWithoutUndo(20);
    RenderProducer producer = MakeProducer(RenderProducer::OutputMode::Standard);
    const auto image = producer.CreateImage();
    ASSERT_TRUE(producer.RenderFrame(0, image->GetPixels()));
    // At 18 pixels to the metre the 20 m of tube reach from column 140 to 500, so these columns
    // lie well within its ends. The low byte of a pixel is blue.
    for (uint32_t x = 200; x < 440; ++x) {
        uint32_t brightest = 0;
        for (uint32_t y = 0; y < image->height; ++y)
            brightest = std::max(brightest, image->GetBgraPixels()[y * image->width + x] & 0xFF);
        EXPECT_GT(brightest, 64u) << x;
    }
}

class TitleBlockTests : public ViewImagesTests {
protected:
    // Around all that is drawn, in pixels
    Core::Types::BoundingBox Draw(int32_t width) {
        Support::PrimitiveBuffer buffer;
        const Support::ViewShot shot(view, {width, 600}, configuration);
        Support::ProjectInformation::Draw(project, ownResources->GetLabelFont(), buffer, shot.view,
                                          1);
        // Stays invalid when nothing was drawn, as no point is then included. The tests use this
        // to tell an empty title block.
        Core::Types::BoundingBox box;
        for (const auto& vertex : buffer.GetTriangles().vertices)
            box.IncludePoint(vertex.position);
        return box;
    }
};

TEST_F(TitleBlockTests, KeepsToItsRoom) {
    project.DrawingLogo.SetWithoutUndo(
        Model::Base::ImageStoredImage::Create(Image::Create({}, 400, 200), nullptr));
    EXPECT_FALSE(Draw(800).valid);
    Invoke(actions.TypeLive);
    // The logo of 400 x 200 is fitted to 96 x 48, which keeps its proportions, with its left edge
    // at 15 and its lower edge at 592.
    const Vector3f endOfLogo{15 + 96, 600 - 5 - 3};
    EXPECT_EQ(Draw(800).minimum, endOfLogo - Vector3f(96, 48));
    EXPECT_EQ(Draw(800).maximum, endOfLogo);

    project.ProjectName.SetWithoutUndo(U"A title that is far too long for a window of this width");
    // The title is cut short at about 400 of 500 pixels. At a width of 200 it is left out, and the
    // logo alone sets the bounds.
    EXPECT_NEAR(Draw(500).maximum.x, 400, 4);
    EXPECT_EQ(Draw(200).maximum, endOfLogo);
    Invoke(actions.ProjectInformation);
    EXPECT_FALSE(Draw(800).valid);
}

}  // namespace
}  // namespace UI::Windows
