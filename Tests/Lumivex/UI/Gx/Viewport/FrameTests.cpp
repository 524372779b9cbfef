/*
 * Draws small scenes through the renderer and judges the frames by their pixels, their sizes and
 * the timings kept. The fixture puts floors, lamps and mirrors into the project of SceneTest; a
 * test then sets the camera, options or view and renders, with RenderPicture for the picture on
 * the screen or RenderLight for light in cd/m². One viewport serves a whole test, so targets and
 * timings carry over from one render to the next, and several tests depend on the order of their
 * renders.
 */
#include "Core/Windows/ModalLoop.h"
#include "Lumivex/UI/Gx/SceneTest.h"
#include "Model/Base/Scenery/FocusPlane.h"
#include "Model/Base/Scenery/ReflectionPlane.h"

namespace UI::Gx {

using Core::Types::Composite::Vector2f;
using Model::Base::FocusPlane;
using Model::Base::ModelSpace;
using Model::Base::ReflectionPlane;
using Model::Base::Static;
using testing::Each;
using testing::ElementsAre;

namespace {

class Frame : public SceneTest {
protected:
    // The origin lands in the middle of the picture, so GetCentre reads what stands there.
    Frame() { LookAt({0, 2, 6}, {0, 0, 0}); }

    // Half of the thickness of 0.1 lies above the centre at -0.05, which puts the upper face at y
    // = 0, the height of the mirrors and of the feet of boxes.
    Static& AddFloor() { return AddBox({10, 0.1f, 10}, {0, -0.05f, 0}); }
    Static& AddLamp(const Vector3f& position) {
        Static& lamp = AddBox({0.5f, 0.5f, 0.5f}, position);
        lamp.MaterialSlot.Material->Luminance.SetWithoutUndo(1000);
        return lamp;
    }
    ReflectionPlane& AddMirror(float x, float width) {
        ReflectionPlane& plane = Add(std::make_unique<ReflectionPlane>(project.get()), {x, 0, 0});
        plane.Width.SetWithoutUndo(width);
        plane.Depth.SetWithoutUndo(10);
        return plane;
    }

    // Of the pixels of the lower half that are more than half as bright as the brightest
    static Vector2f FindBrightSpot(const Picture& picture, int left, int right) {
        // The first round only finds the maximum, and the second averages the positions against
        // it; in a single round, early pixels would be measured against a maximum that is still
        // too low. At least one pixel must be brighter than 0, or the count stays 0 and the
        // division has no meaning.
        float brightest = 0, count = 0;
        Vector2f sum;
        for (const bool isSumming : {false, true}) {
            for (int y = picture.height / 2; y < picture.height; ++y) {
                for (int x = left; x < right; ++x) {
                    brightest = std::max(brightest, picture.At(x, y)[1]);
                    if (isSumming && picture.At(x, y)[1] > brightest / 2)
                        sum += Vector2f{float(x), float(y)}, ++count;
                }
            }
        }
        return sum / count;
    }
};

}  // namespace

TEST_F(Frame, ABlackoutIsBlackAtEveryPresetAndSize) {
    AddFloor();
    // Naming only the pose resets every other member to its default, so the fill light, bloom and
    // exposure that SceneTest switched off are back at their defaults here.
    camera = {.position = camera.position, .target = camera.target, .up = camera.up};
    for (int32_t preset = 0;
         const auto& [width, height] :
         {std::pair{64, 36}, {61, 47}, {1, 100}, {300, 1}, {64, 36}, {64, 64}}) {
        // Counted up before the check, so a failure prints one more than the preset drawn: the
        // first size uses preset 0 and reports 1.
        options.qualityPreset = preset++;
        EXPECT_THAT(RenderPicture(width, height).pixels, Each(ElementsAre(0, 0, 0, 1))) << preset;
    }
}

TEST_F(Frame, WhatCannotBeDrawnIsReported) {
    const TextureHandle output = CreateTarget(8, 8, Format::Bgra8Srgb);
    RenderView empty = MakeView(8, 0), huge = MakeView(100000, 8);
    EXPECT_FALSE(viewport.Render(output, empty, camera, options));
    // The handler is global, so it is swapped for a silent one only around the frame that is too
    // wide, then put back. The check between is an EXPECT because a failing ASSERT would return
    // before the handler is restored.
    const auto complain =
        std::exchange(Platform::Graphics::Device::debugMessage, [](const char*) {});
    EXPECT_FALSE(viewport.Render(output, huge, camera, options));
    Platform::Graphics::Device::debugMessage = complain;
    // The same viewport must still draw after two refusals.
    EXPECT_TRUE(RenderPicture(8, 8).IsFinite());
}

TEST_F(Frame, AmbientLightFillsOpenFloorsAndLessOfCorners) {
    AddFloor();
    camera.ambientLevel = 1;
    const Picture open = RenderLight(256, 144);
    // Ambient level 1 is taken as 100 cd/m² here, so a centre of about 57.9 in green gives the
    // expected 0.579.
    const float albedo = open.GetCentre()[1] / 100;
    EXPECT_NEAR(albedo, 0.579, 0.01);
    for (int y = 60; y < 144; ++y) {
        for (int x = 64; x < 192; ++x)
            ASSERT_NEAR(open.At(x, y)[1], open.GetCentre()[1], 0.3) << x << " " << y;
    }

    // The box reaches from z = -2 to 0, so its front meets the floor just where the camera looks,
    // at pixel (128, 72). Row 110 shows floor nearer to the eye, which must not change by a single
    // bit.
    AddBox({2, 2, 2}, {0, 1, -1});
    const Picture cornered = RenderLight(256, 144);
    EXPECT_LT(cornered.At(128, 72)[1], 0.9f * open.At(128, 72)[1]);
    EXPECT_EQ(cornered.At(128, 110), open.At(128, 110));
}

TEST_F(Frame, EachMirrorShowsBodiesWhereTheirTwinsWouldStand) {
    LookAt({0, 1, 6}, {0, 0, 0});
    // The lamps first stand below y = 0, where their reflections are to appear, and are drawn
    // there directly as the reference. Later they move to the same heights above 0, and only the
    // mirrors can bring light back to the old places.
    Static* twins[] = {&AddLamp({-1, -1, 0}), &AddLamp({1.5f, -0.7f, 0})};
    const Picture expected = RenderLight(256, 144);
    const Picture large = RenderLight(960, 864);
    twins[0]->SetSceneTransformation(Matrix4f::FromTranslation({-1, 1, 0}), false);
    twins[1]->SetSceneTransformation(Matrix4f::FromTranslation({1.5f, 0.7f, 0}), false);
    Model::Base::Material& chrome = *AddFloor().MaterialSlot.Material.Get();
    chrome.Metallic.SetWithoutUndo(1);
    chrome.Roughness.SetWithoutUndo(0);
    AddLamp({0, -1, 0});  // under the floor, where the mirrored eye must look through it
    AddMirror(-2.5f, 5);
    AddMirror(2.5f, 5);

    for (const bool isScaled : {false, true}) {
        // Once at the full 144 rows and once limited to 96, which must be scaled up again; the
        // spot may move by less than one pixel of the view either way.
        options.heightLimit = isScaled ? 96 : 144;
        const Picture mirrored = RenderLight(256, 144);
        // The left lamp at x = -1 and the right one at 1.5 are measured in separate halves, as one
        // average over both would hide opposite errors.
        for (const int left : {0, 128}) {
            const Vector2f error = FindBrightSpot(mirrored, left, left + 128) -
                                   FindBrightSpot(expected, left, left + 128);
            EXPECT_LT(error.GetLength(), 1) << left << " " << isScaled;
        }
    }

    options = {};  // at the level of the start, a frame fills only a part of these targets
    const Picture reduced = RenderLight(960, 864);
    // The comparison below proves something only if the frame really is smaller than its view,
    // here 720 of 864 rows.
    ASSERT_EQ(viewport.GetSizes().requested.y, 720);
    EXPECT_LT((FindBrightSpot(reduced, 0, 480) - FindBrightSpot(large, 0, 480)).GetLength(), 1);
}

// At every quality, in solid colours too, and from where its edge runs level or slants
TEST_F(Frame, AFloorDoesNotSwallowTheOutlineOfWhatStandsOnIt) {
    Static& box = AddBox({2, 0.4f, 1}, {0, 0.2f, 0});
    box.Selected.SetWithoutUndo(true);
    options.qualityPreset = 2;
    // Odd qualities draw at half height, those below 2 with multisampling, and only 4 as a plan in
    // solid colours: 3 is a live view of 90 rows without multisampling. The outline is recognised
    // by red that exceeds green by more than 0.1.
    const auto countOutline = [&](int quality, const Vector3f& eye) {
        options.heightLimit = quality % 2 ? 90 : 180;
        LookAt(eye, {});
        RenderView view = MakeView(320, 180);
        view.multisampling = quality < 2;
        view.modelSpace = quality < 4 ? ModelSpace::Live : ModelSpace::Screen;
        return std::ranges::count_if(Render(view).pixels,
                                     [](const auto& pixel) { return pixel[0] > pixel[1] + 0.1f; });
    };
    for (int quality = 0; quality < 5; ++quality) {
        for (const Vector3f& eye : {Vector3f{0, 2, 5}, {0, 5, 5}, {3, 1.5f, 4}}) {
            const auto whole = countOutline(quality, eye);
            AddFloor();
            EXPECT_NEAR(countOutline(quality, eye), whole, 0.03 * whole) << quality << " " << eye.y;
            AddBox({3, 3, 0.02f}, {0, 1.5f, 0.8f});
            // The wall at z = 0.8 covers the box from straight ahead, but the slanting eye at x =
            // 3 can look past it.
            if (eye.x == 0) {
                EXPECT_EQ(countOutline(quality, eye), 0) << quality << " behind a wall";
            }
            // The wall goes before the floor: removing index 1 first would move the wall down to
            // 1. The box at index 0 stays for the next eye.
            project->Objects.RemoveAt(2);
            project->Objects.RemoveAt(1);
        }
    }
}

TEST_F(Frame, TheHeatMapDoesNotHideItsGrid) {
    AddFloor();
    FocusPlane& plane = Add(std::make_unique<FocusPlane>(project.get()));
    plane.Width.SetWithoutUndo(8);
    plane.Depth.SetWithoutUndo(6);
    const auto countGrid = [&](FocusPlaneDisplay display) {
        RenderView view = MakeView(320, 180);
        view.allFocusPlanesShown = true;
        view.focusPlaneDisplay = display;
        return std::ranges::count_if(Render(view).pixels,
                                     [](const auto& pixel) { return pixel[1] > 0.1f; });
    };
    const auto whole = countGrid(FocusPlaneDisplay::Grid);
    // Nothing lights the floor, so green above 0.1 comes from the display of the plane. The
    // minimum keeps two empty pictures from passing as equal.
    EXPECT_GT(whole, 1000);
    EXPECT_NEAR(countGrid(FocusPlaneDisplay::Heatmap), whole, 0.03 * whole);
}

TEST_F(Frame, GlassIsStillDrawnAfterAResize) {
    AddLamp({});
    AddBox({2, 2, 0.01f}, {0, 0, 1}).MaterialSlot.Material->Transparency.SetWithoutUndo(0.5f);
    const float before = RenderLight(64, 64).GetCentre()[1];
    EXPECT_GT(before, 100);
    // The second size is wider but lower than the first, so the targets change in both directions
    // while the lamp must still shine through the pane.
    EXPECT_NEAR(RenderLight(96, 48).GetCentre()[1], before, 1);
}

TEST_F(Frame, PlansHaveTheirBackgroundTheMaskAndTheOverlay) {
    RenderView view = MakeView(100, 100);
    view.modelSpace = ModelSpace::Plot;
    camera.hasAspectRatio = true;
    camera.aspectRatio = 16.0f / 9;
    const Picture picture = Render(view);
    // At 16:9 a width of 100 leaves 56.25 rows, from 21.875 to 78.125. Rows 21 and 78 are only
    // partly inside, yet stay clear; the mask begins at 20 and 79.
    for (const auto& [y, shade] : {std::pair{20, 0}, {21, 1}, {78, 1}, {79, 0}})
        EXPECT_EQ(picture.At(50, y)[0], shade) << y;

    int calls = 0;
    AddMirror(0, 5);
    // One plan and one live view make two calls, so the mirror in the project must not cause
    // another.
    for (RenderView each : {view, MakeView(100, 100)})
        viewport.Render(CreateTarget(100, 100, Format::Bgra8Srgb), each, camera, {2, false, 100},
                        [&](RenderCommandEncoder&) { ++calls; });
    EXPECT_EQ(calls, 2);
}

TEST_F(Frame, AnOrthographicLiveViewIsDrawnAsAPlan) {
    AddFloor();
    RenderView view = MakeView(64, 64);
    // Without any light the live view is black, so what the orthographic one shows cannot be lit
    // by the scene.
    EXPECT_EQ(Render(view).GetCentre()[1], 0) << "a blackout";
    view.viewClass = Model::Base::ViewClass::Orthographic;
    EXPECT_GT(Render(view).GetCentre()[1], 0.1f);
}

TEST_F(Frame, OnlyTypicalFramesAreTimed) {
    const auto countAfter = [&](int frames, int size) {
        for (int i = 0; i < frames; ++i)
            RenderPicture(size, size);
        return viewport.GetTiming().GetStatistics()[size_t(Timestamp::End)].count;
    };
    options.qualityPreset = 2;
    EXPECT_EQ(countAfter(5, 8), 2u);  // two are under way, and the first made targets
    // Of eight frames so far, the first of each size made targets and the last two are under way,
    // which leaves four.
    EXPECT_EQ(countAfter(3, 16), 4u);
    { Core::Windows::ModalLoop dialog; }
    EXPECT_EQ(countAfter(10, 16), 4u);
    // With two frames under way, the eleventh after the dialog brings in the ninth. The eight
    // before it go uncounted, as do the two that were under way when the dialog opened.
    EXPECT_EQ(countAfter(1, 16), 5u);
    EXPECT_GT(viewport.GetTiming().GetSlowestRecentFrame(), 0);
}

TEST_F(Frame, AViewThatWasAPlanStartsAtItsUsualLevel) {
    RenderView plan = MakeView(16, 72);
    plan.modelSpace = ModelSpace::Screen;
    options = {};
    Render(plan);
    RenderPicture(16, 72);
    // 720 rows are also what the first reduced live frame requests in the mirror test, so the plan
    // drawn before must leave no trace.
    EXPECT_EQ(viewport.GetSizes().requested.y, 720);
}

}  // namespace UI::Gx
