/*
 * Checks the image of a light beam against arithmetic. The fixture holds a light source, the state
 * of its beam and a half-float target; a test changes the source or the state, and Draw renders
 * the image and reads it back. Tests then look at single pixels or at the mean green, which
 * measures the light in the whole image. Changes carry over from one Draw to the next within a
 * test, so the order of steps matters.
 */
#include <cmath>
#include <functional>

#include "Lumivex/UI/Gx/GraphicsTest.h"
#include "Model/Base/Media/MediaStreamBroker.h"
#include "Model/Base/Optics/BeamProfile.h"
#include "Model/Base/Optics/LightBeam.h"
#include "Model/Base/Optics/LightingFixtureLightSource.h"
#include "UI/Gx/Lights/BeamArithmetic.h"
#include "UI/Gx/Lights/LightBeamTextureRenderer.h"
#include "UI/Gx/Resources/TextureCache.h"

namespace UI::Gx {
namespace {

using namespace Model::Base;
using Communication::Base::LaserImage;
using Core::Imaging::Image;
using Core::Types::Ref;
using Core::Types::Composite::Vector3f;

constexpr int size = 256;
// A disc that touches all four sides of a square covers pi / 4 of it.
constexpr float discShare = 0.7854f;

// From -1 to 1, with y upwards
const Picture::Pixel& At(const Picture& picture, float x, float y) {
    // Row 0 is at the top, hence 1 - y: (0, 0.7) is column 128, row 38. Keep x below 1 and y above
    // -1, as those ends give 256, one past the last pixel.
    return picture.At(int((1 + x) * size / 2), int((1 - y) * size / 2));
}
float Green(const Picture& picture, float x, float y) {
    return At(picture, x, y)[1];
}
float GetMean(const Picture& picture) {
    double sum = 0;
    for (const Picture::Pixel& pixel : picture.pixels)
        sum += pixel[1];
    return float(sum / picture.pixels.size());
}

Ref<Image> MakeImage(const std::function<bool(float x, float y)>& isWhite) {
    const Ref<Image> image = Image::Create(Core::Types::Uuid::CreateRandom(), size, size);
    // Asks at the middle of each pixel: index 0 is x = -0.996, y = 0.996. No sample falls on an
    // axis, so the quarters of a gobo come out equal.
    for (int i = 0; i < size * size; ++i)
        image->GetBgraPixels()[i] =
            isWhite((i % size + 0.5f) * 2 / size - 1, 1 - (i / size + 0.5f) * 2 / size)
                ? 0xFFFFFFFF
                : 0xFF000000;
    return image;
}

// Open above and to the right of its middle
FrameState MakeQuarterGobo(Gobo::Types type = Gobo::Types::Image) {
    return {.Kind = FrameState::Kinds::Gobo,
            .GoboType = type,
            .Image = MakeImage([](float x, float y) { return x > 0 && y > 0; }),
            .ImageFactor = 0.5f};
}
FrameState MakePrism(Gobo::Types type) {
    return {.Kind = FrameState::Kinds::Gobo,
            .GoboType = type,
            .Segments = Gobo::CreateBuiltInSegments(type)};
}
FrameState MakeFilter(const Vector3f& color, float frost = 0) {
    return {.Kind = FrameState::Kinds::Filter,
            .FilterColor = color,
            .HorizontalFrost = frost,
            .VerticalFrost = frost};
}

class BeamImageTest : public GraphicsTest {
protected:
    BeamImageTest() {
        source.Kind = LightSourceKind::Light;
        source.Apertures.Append({1, {}, 0.1f, 0.1f});
        SetAngle(20);
    }

    void SetAngle(float angle) {
        // Replaces both profiles whole, so a tail image set earlier is lost: call this before
        // setting one. With both ends of the zoom alike, the angle does not depend on the zoom.
        parameters.NarrowProfile = parameters.WideProfile = {
            .FieldAngle = angle, .CutoffAngle = angle, .TailAngle = angle};
    }
    Picture Draw(const char* photo = nullptr) {
        // The beam is made anew for each picture, so that changes to the source count as well as
        // those to the state.
        const LightBeam beam(source, broker);
        CommandBuffer& commands = renderer->AcquireCommandBuffer();
        images.RenderBeamImage(commands, {beam, state}, target, 0);
        commands.Submit();
        const Picture picture = ReadPicture(target);
        // Some tests call Draw for this check alone and ignore the picture.
        EXPECT_TRUE(picture.IsFinite());
        if (photo)
            picture.Photograph(std::string("beam-") + photo);
        return picture;
    }

    LightingFixtureLightSource source{nullptr};
    MediaStreamBroker broker;
    LightBeamState state;
    // This and the wheel below refer into the state, which therefore has to be declared before
    // them.
    LightBeamRealTimeParameters& parameters = state.Parameters;
    LightBeamRealTimeParameters::Wheel& wheel = parameters.Wheels[0];
    TextureCache textures{*renderer, "Test"};
    LightBeamTextureRenderer images{*resources, textures};
    const TextureHandle target = CreateTarget(size, size, Format::Rgba16Float);
};

TEST_F(BeamImageTest, IrisAndBladesCutTheBeam) {
    EXPECT_NEAR(GetMean(Draw()), discShare, 0.002f);
    // Half the radius leaves a quarter of the area, 0.196. The 0 set afterwards opens the iris
    // fully again.
    parameters.Iris = 0.5f;
    EXPECT_NEAR(GetMean(Draw()), discShare / 4, 0.002f);
    parameters.Iris = 0;

    // Above, left, below and right, in the order of the blades, so that each blade darkens the
    // place with its own index and leaves the other three at 1.
    const float places[][2] = {{0, 0.7f}, {-0.7f, 0}, {0, -0.7f}, {0.7f, 0}};
    for (int blade = 0; blade < 4; ++blade) {
        parameters.Shutters = {};
        parameters.Shutters[blade].Position = 0.5f;
        const Picture picture = Draw();
        for (int place = 0; place < 4; ++place)
            EXPECT_EQ(Green(picture, places[place][0], places[place][1]), place != blade) << blade;
    }
    // The loop leaves blade 3 in at 0.5. A turn of 90 degrees carries it clockwise from the right
    // to the bottom, which is the place checked here; blade 0 gets its own position and angle
    // besides.
    parameters.ShutterRotation = 90;
    parameters.Shutters[0] = {0.3f, 20};
    EXPECT_EQ(Green(Draw("blades"), 0, -0.7f), 0);
    parameters.Shutters[0].Position = 2;
    EXPECT_LT(GetMean(Draw()), 0.001f);
    state.ExternalShutters = true;
    EXPECT_NEAR(GetMean(Draw()), discShare, 0.002f) << "barn doors are not in the image";
}

TEST_F(BeamImageTest, GobosTurnClockwiseInSlotsAndOnWheels) {
    parameters.SlotFrames[3] = MakeQuarterGobo();
    EXPECT_NEAR(Green(Draw(), 0.4f, 0.4f), 1, 0.002f);
    // The open quarter goes from the upper right to the lower right, which is clockwise.
    parameters.SlotFramesAngle = 90;
    const Picture fixed = Draw();
    EXPECT_NEAR(Green(fixed, 0.4f, -0.4f), 1, 0.002f);
    EXPECT_NEAR(GetMean(fixed), discShare / 4, 0.005f);

    // The exchange empties the fixed slot, so the gobo is not applied twice and the slots' angle,
    // still 90, turns nothing. The wheel alone has to give the same pixels.
    wheel.Slot = std::exchange(parameters.SlotFrames[3], {});
    wheel.Rotation = 90;
    EXPECT_EQ(Draw().pixels, fixed.pixels);
    // The cutoff stays at 20 degrees, so the gobo shrinks to half the width of the image and a
    // quarter of its area: 0.196 / 4 = 0.049.
    parameters.WideProfile.FieldAngle = 10;
    EXPECT_NEAR(GetMean(Draw()), discShare / 16, 0.003f) << "it fills the field only";
}

TEST_F(BeamImageTest, AWheelBetweenTwoSlotsShowsBoth) {
    wheel = {MakeFilter({1, 0, 0}), MakeFilter({0, 0, 1}, 0.5f), 0.25f};
    const Picture picture = Draw("split");
    // The next slot has a quarter of the width from -1 to 1, which puts the border at 0.5, between
    // the two places looked at.
    EXPECT_NEAR(At(picture, 0.3f, 0)[0], 1, 0.03f);
    EXPECT_NEAR(At(picture, 0.7f, 0)[2], 1, 0.03f);
    EXPECT_EQ(Green(picture, 0.7f, 0), 0);
    // The frost is 0.25 of the second filter's 0.5. The expected green equals the product of the
    // two shares, 0.75 * 0.25 = 0.1875, although neither filter passes green by itself.
    EXPECT_FLOAT_EQ(ComputeBeamFrost(parameters), 0.125f);
    EXPECT_EQ(ComputeBeamFilterColor(parameters), (Vector3f{0.75f, 0.1875f, 0.25f}));
}

TEST_F(BeamImageTest, AnAnimationDiscSwingsInFromTheSide) {
    wheel.Slot = MakeQuarterGobo(Gobo::Types::Animation);
    // Hardly in yet, the disc must leave the beam as good as whole instead of jumping into it.
    wheel.Insertion = 0.001f;
    EXPECT_NEAR(GetMean(Draw()), discShare, 0.003f);
    wheel.Insertion = 0.5f;
    const Picture picture = Draw("animation");
    // Half in, the disc covers the left side, where its image is dark below and open above. The
    // right side is still clear, even below.
    EXPECT_EQ(Green(picture, -0.5f, -0.3f), 0);
    EXPECT_NEAR(Green(picture, -0.5f, 0.3f), 1, 0.002f);
    EXPECT_EQ(Green(picture, 0.5f, -0.3f), 1);
    // Draw itself checks that an image factor of 0 gives no infinite or undefined pixels.
    wheel.Slot.ImageFactor = 0;
    Draw();
}

TEST_F(BeamImageTest, FrostSpreadsLightAndKeepsIt) {
    // The closed iris leaves a dark margin, so that light spread by the frost still lands inside
    // the picture and the mean can hold.
    parameters.Iris = 0.5f;
    for (const float frost : {0.01f, 0.3f, 1.0f}) {
        parameters.Frost = frost;
        EXPECT_NEAR(GetMean(Draw()), discShare / 4, 0.004f) << frost;
    }
    // The loop ends with a frost of 1. The place is outside the iris's radius of 0.5, so its light
    // has to come from the spreading.
    EXPECT_GT(Green(Draw("frost"), 0.57f, 0), 0.05f);
}

TEST_F(BeamImageTest, APrismSharesTheLightAmongItsFacets) {
    SetAngle(2);
    parameters.NarrowProfile.TailImage = parameters.WideProfile.TailImage =
        LuminosityImage::GenerateFaceImage(ApertureType::Projector, 1, true);  // an even one
    wheel.Slot = MakePrism(Gobo::Types::TwoFacets);
    // The turn sets the two facets one above the other. Each has half the light: 0.5 where one
    // lies alone, 1 where they overlap in the middle, and nothing at the side.
    wheel.Rotation = 90;
    const Picture picture = Draw();
    // The image now spans 1.7 times the width, so the same light fills 1 / 2.89 of the share it
    // had, 0.272.
    EXPECT_NEAR(GetMean(picture), discShare / (1.7f * 1.7f), 0.004f);
    EXPECT_NEAR(Green(picture, 0, 0.8f), 0.5f, 0.01f);
    EXPECT_NEAR(Green(picture, 0, 0), 1, 0.01f);
    EXPECT_EQ(Green(picture, 0.8f, 0), 0);

    // Its facets spread as it comes in.
    wheel.NextSlot = std::exchange(wheel.Slot, {});
    // The prism has moved to the next slot and is a quarter in: the extent grows from 1 towards
    // 1.7 by a quarter, 1 + 0.25 * 0.7 = 1.175.
    wheel.Blend = 0.25f;
    EXPECT_FLOAT_EQ(ComputeGoboExtentScale(parameters, false), 1.175f);
    EXPECT_NEAR(GetMean(Draw()), discShare / (1.175f * 1.175f), 0.004f);

    wheel.NextSlot.Segments = nullptr;
    EXPECT_NEAR(GetMean(Draw()), discShare, 0.002f) << "without facets it changes nothing";
    parameters.Wheels[1].Slot = MakePrism(Gobo::Types::TwoFacets);
    EXPECT_NEAR(GetMean(Draw()), discShare / (1.7f * 1.7f), 0.004f) << "and hides no other";
    // One facet of half the size narrows the image with it, so the disc still fills pi / 4 of the
    // picture, but at a brightness of 4: a mean of 3.14.
    GoboSegments::Table half;
    half.Append({0, 0, 0.5f});
    parameters.Wheels[1].Slot.Segments = new GoboSegments(std::move(half));
    EXPECT_NEAR(GetMean(Draw()), 4 * discShare, 0.02f) << "half as wide, four times as bright";
    parameters.Wheels[1].Slot = {};

    wheel.NextSlot = MakePrism(Gobo::Types::FiveFacetsAndCentre);
    parameters.SlotFrames[0] = MakeQuarterGobo();
    parameters.Frost = 0.1f;
    Draw("prism");
}

TEST_F(BeamImageTest, TheGapsOfAPanelAreSeenButNotProjected) {
    source.ApertureType = ApertureType::LedPanel;
    // Twice as wide as high, the panel fills half of the square. Seen as a glow it loses a quarter
    // of that to its gaps, 0.375.
    source.Apertures[0] = {1, {}, 0.2f, 0.1f, 0.02f, 0.005f};
    EXPECT_NEAR(GetMean(Draw()), 0.5f, 0.002f);
    source.Kind = LightSourceKind::Glow;
    EXPECT_NEAR(GetMean(Draw("panel")), 0.5f * 0.75f, 0.002f);
}

TEST_F(BeamImageTest, AProjectorShowsItsPictureUpright) {
    source.Kind = LightSourceKind::Video;
    source.ApertureType = ApertureType::Projector;
    // Without a picture a projector is dark.
    EXPECT_EQ(GetMean(Draw()), 0);
    state.Image = MakeQuarterGobo().Image;
    const Picture plain = Draw();
    // The picture is 1.6 times as wide as high, so it ends at y = 1 / 1.6 = 0.625, just above this
    // place. A quarter of it is open: 0.25 / 1.6 = 0.156.
    EXPECT_NEAR(Green(plain, 0.9f, 0.6f), 1, 0.01f);
    EXPECT_NEAR(GetMean(plain), 0.25f / 1.6f, 0.003f);

    // The top is half as wide, so the diagonals cross two thirds of the way up.
    parameters.Media.YKeystone = -0.8f;
    const Picture keystoned = Draw("keystone");
    // Two thirds of the way from -0.625 to 0.625 is 0.208. The picture's middle has moved there
    // from 0, and the two places lie just below and just above it.
    EXPECT_EQ(Green(keystoned, 0.1f, 0.19f), 0);
    EXPECT_NEAR(Green(keystoned, 0.1f, 0.23f), 1, 0.01f);
    parameters.Media.XScale = 0;
    EXPECT_EQ(GetMean(Draw()), 0);

    source.Kind = LightSourceKind::VideoPanel;
    parameters.Media = {};
    // The same open quarter now shows on the left: a panel's picture is mirrored against a
    // projected one.
    EXPECT_NEAR(Green(Draw(), -0.5f, 0.5f), 1, 0.01f);
    parameters.Media.XScale = 0.5f;
    const Picture half = Draw();
    EXPECT_NEAR(Green(half, 0.25f, 0.5f), 1, 0.01f);
    EXPECT_EQ(Green(half, -0.5f, 0.5f), 0) << "the panel is dark beside its picture";
}

TEST_F(BeamImageTest, LaserLinesAndDotsKeepTheirLightAtAnyAngle) {
    source.Kind = LightSourceKind::Laser;
    state.LaserFrame = new LaserImage;
    for (const float angle : {3.0f, 30.0f, 120.0f}) {
        SetAngle(angle);
        // One milliradian is 0.0573 degrees. The field fills all but two of the 256 pixels, so at
        // 3 degrees a line is 4.9 pixels wide, and at 120 degrees only 0.12.
        const float width = 0.0572958f / angle * (size - 2) / size;  // of a milliradian
        state.LaserFrame->Points = {{0.25f, 0.8f, 0, 0, 0}, {0.75f, 0.8f, 255, 255, 255, 255, 255}};
        const Picture line = Draw();
        // The first point is black and the second white, which gives a line across half the field:
        // its light is length times width, even where it is finer than a pixel.
        EXPECT_NEAR(GetMean(line) / (0.5f * width), 1, 0.03f) << angle;
        // A height of 0.8 from the bottom is 0.6 on the scale from -1 to 1, and 0.595 within 254
        // of 256 pixels.
        EXPECT_GT(Green(line, 0, 0.595f), 0);
        state.LaserFrame->Points = {{0.3f, 0.4f, 255, 255, 255}};
        EXPECT_NEAR(GetMean(Draw()) / (width * 2 / 1024), 1, 0.1f) << angle;
    }
}

TEST_F(BeamImageTest, TheIntensityMixesBothEndsOfTheZoom) {
    const auto draw = [&] {
        CommandBuffer& commands = renderer->AcquireCommandBuffer();
        images.RenderBeamIntensity(commands, state, target, 0);
        commands.Submit();
        return ReadPicture(target);
    };
    // Without tail images there is nothing to mix, and the target has to come out black.
    EXPECT_EQ(GetMean(draw()), 0);
    parameters.NarrowProfile.TailImage =
        LuminosityImage::GenerateFaceImage(ApertureType::Projector, 1, true);
    parameters.WideProfile.TailImage =
        LuminosityImage::GenerateFaceImage(ApertureType::Par, 4, false);
    parameters.Zoom = 0.25f;
    EXPECT_NEAR(At(draw(), 0, 0.5f)[0], 0.5f, 0.002f);
    // A quarter turn carries the value from above the middle to its side. The old place gets
    // brighter, which shows that the mixed image is not round and the turn is a real one.
    parameters.FilamentAngle = 90;
    EXPECT_NEAR(At(draw(), 0.5f, 0)[0], 0.5f, 0.002f);
    EXPECT_GT(At(draw(), 0, 0.5f)[0], 0.7f);
}

}  // namespace
}  // namespace UI::Gx
