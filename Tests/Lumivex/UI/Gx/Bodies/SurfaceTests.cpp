/*
 * Checks what materials do to a pixel, from the values written to the G-buffer to the final light
 * of glass, LED panels and video screens. Tests put a sheet in front of the camera, change its
 * material and render again, so edits must reach the next picture. Surface properties are read
 * from the G-buffer targets; brightness and colours are read from the fully lit picture. Where
 * luminance is measured, the ambient light is turned off first, so that the surface's own glow is
 * what counts.
 */
#include "BodyTest.h"
#include "Communication/Base/MediaStream.h"
#include "Model/Base/Fixtures/SourceInput.h"
#include "Model/Base/Scenery/RasterImage.h"
#include "UI/Gx/Bodies/MaterialCache.h"

namespace UI::Gx {

using Core::Types::Color;
using Model::Base::ModelSpace;

class SurfaceTest : public BodyTest {
protected:
    // The middle of the first three targets of the G-buffer
    std::array<Picture::Pixel, 3> ReadGBuffer() {
        RenderView view = MakeView(16, 16);
        view.SetCamera(camera);
        view.passKind = PassKind::GBuffer;
        // This path does not go through Render, so the scene has to be prepared here before its
        // geometry is drawn.
        GetScene().Prepare(false);
        RenderOutputDescriptor output;
        for (size_t i = 0; i < 3; ++i)
            output.colors[i].texture = CreateTarget(16, 16);
        CommandBuffer& commands = renderer->AcquireCommandBuffer();
        RenderCommandEncoder encoder(commands, output);
        encoder.SetViewTransform(view.transform);
        GetScene().DrawViewGeometry(encoder, view);
        commands.Submit();
        const auto read = [&](size_t i) {
            return ReadPicture(output.colors[i].texture).GetCentre();
        };
        return {read(0), read(1), read(2)};
    }

    // Undoes an octahedral mapping: the target holds x and z of the normal after division by |x| +
    // |y| + |z|, and y is what is missing to 1. A negative y marks the lower half, whose corners
    // were folded outwards. A stored (1, 1) gives y = -1 and unfolds to (0, -1, 0), straight down.
    Vector3f ReadNormal() {
        const auto [x, z, unused, alpha] = ReadGBuffer()[1];
        const float y = 1 - std::abs(x) - std::abs(z);
        const Vector3f folded{std::copysign(1 - std::abs(z), x), y,
                              std::copysign(1 - std::abs(x), z)};
        return (y < 0 ? folded : Vector3f{x, y, z}).Normalized();
    }

    static MaterialNode::Texture MakePlain(uint32_t argb) {
        return Store(Paint(2, [argb](uint32_t, uint32_t) { return argb; }));
    }

    // Black, and glowing with 1,000 cd/m² behind the origin
    void AddBacklight() {
        MaterialNode& material = GetMaterial(AddModel(MakeSheet(20, 20), {0, 0, -2}));
        material.Luminance.Set(1000, false);
        camera.ambientLevel = 0;
    }
};

// Compares channel by channel and fails if the lengths differ. The lambda captures this because
// the tolerance is a member of the matcher that the macro generates.
MATCHER_P2(IsNear, expected, tolerance, "") {
    return std::ranges::equal(arg, expected,
                              [this](float a, float b) { return std::abs(a - b) <= tolerance; });
}

TEST_F(SurfaceTest, ABodyWithoutAMaterialHasTheDefaultOne) {
    AddModel(MakeSheet(2, 2)).MaterialSlot.Material.Clear(false);
    const auto gbuffer = ReadGBuffer();
    // The green of 0.579 returns in later tests as the mark of the default base colour.
    EXPECT_THAT(gbuffer[0], IsNear(Picture::Pixel{0.565f, 0.579f, 0.623f, 1}, 0.001f));
    EXPECT_THAT(gbuffer[2], IsNear(Picture::Pixel{0, 0.8f, 1, 0}, 0.001f));
}

TEST_F(SurfaceTest, OnePictureGivesMetallicRoughnessAndOcclusion) {
    MaterialNode& material = GetMaterial(AddModel(MakeSheet(2, 2)));
    const auto packed = MakePlain(0xFF336699);
    material.Metallic.Set(1, false);
    material.Roughness.Set(0.5f, false);
    for (auto* map :
         {&material.MetallicTexture, &material.RoughnessTexture, &material.OcclusionTexture})
        map->Set(packed, false);
    // The texture's channels are 0.2, 0.4 and 0.6. Metallic takes blue times its factor, 0.6 × 1;
    // roughness takes green times its factor, 0.4 × 0.5 = 0.2; occlusion takes red, 0.2.
    EXPECT_THAT(ReadGBuffer()[2], IsNear(Picture::Pixel{0.6f, 0.2f, 0.2f, 0}, 0.002f));
}

TEST_F(SurfaceTest, NormalMapsLeanTheSameWayWithBothMappings) {
    Static& sheet = AddModel(MakeSheet(2, 2));
    GetMaterial(sheet).NormalTexture.Set(MakePlain(0xFFB3CCD7), false);  // (0.4, 0.6, 0.69)
    using Styles = Model::Base::MaterialProperty::MappingStyles;
    for (const Styles style : {Styles::Automatic, Styles::Manual}) {
        sheet.MaterialSlot.MappingStyle.Set(style, false);
        for (const bool flips : {false, true}) {
            GetMaterial(sheet).NormalYFlip.Set(flips, false);
            // The sheet faces +z with its texture upright, so the normal of the map is also the
            // normal in the world. Flipping changes the sign of y alone.
            EXPECT_LT((ReadNormal() - Vector3f{0.4f, flips ? -0.6f : 0.6f, 0.69f}).GetLength(),
                      0.02f);
        }
    }
}

TEST_F(SurfaceTest, BackFacesTurnToTheEyeOrAreCulled) {
    Static& sheet = AddModel(MakeSheet(2, 2));
    GetMaterial(sheet).Forwardise.Set(false, false);
    for (const float mirror : {1.0f, -1.0f}) {
        // A scale of -1 in x reverses the winding on screen, yet the side towards +z must remain
        // the front.
        sheet.SetSceneTransformation(
            {{{mirror, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}}}, false);
        for (const float side : {1.0f, -1.0f}) {
            LookAt({0, 0, 5 * side}, {});
            GetMaterial(sheet).DoubleSided.Set(true, false);
            // A double-sided sheet shows a normal towards the eye from either side.
            EXPECT_NEAR(ReadNormal().z, side, 0.001);
            GetMaterial(sheet).DoubleSided.Set(false, false);
            // The default base colour has some red, so a red of 0 means that the sheet was culled.
            EXPECT_EQ(ReadGBuffer()[0][0] > 0, side > 0);
        }
    }
}

TEST_F(SurfaceTest, PicturesStandUprightAndManualMappingIsInMetres) {
    Static& sheet = AddModel(MakeSheet(2000, 2000));
    // 2000 units of a millimetre make the sheet 2 m wide.
    sheet.DrawingUnit.Set(0.001f, false);
    MaterialNode& material = GetMaterial(sheet);
    material.BaseColorTexture.Set(MakeQuarters(), false);
    material.Width.Set(2000, false);
    material.Height.Set(2000, false);
    EXPECT_EQ(GetHues(RenderLight(64, 64)), "rgbw");

    material.Width.Set(2, false);
    material.Height.Set(2, false);
    sheet.SetMaterialMappingTransformation(Matrix4f::FromTranslation({0, -1, 0}), false, false);
    // The picture is now 2 m wide with its border at the origin, while the sheet reaches from -1
    // to 1 m. Each half therefore shows the other half of the picture, and the columns swap. The
    // shift by -1 m, half a picture, keeps the rows in place.
    EXPECT_EQ(GetHues(RenderLight(64, 64)), "grwb");
}

TEST_F(SurfaceTest, ARasterImageShowsWholeWhenLitAndInPlans) {
    // The offset brings the middle of the image to the origin, where the camera looks.
    auto& image = Add(std::make_unique<Model::Base::RasterImage>(project.get()), {-2.5f, 0, 2.5f});
    image.Image.Set(MakeQuarters(), false);
    LookAt({0, 10, 0.01f}, {});
    EXPECT_EQ(GetHues(RenderLight(64, 64)), "rgbw");
    for (const bool solid : {false, true}) {
        RenderView plan = MakePlan(64, 64, ModelSpace::Screen, solid);
        plan.viewClass = Model::Base::ViewClass::Top;
        EXPECT_EQ(GetHues(Render(plan)), "rgbw");
    }
}

TEST_F(SurfaceTest, TransparentBodiesPassTheirShareOfLight) {
    using Modes = MaterialNode::AlphaModes;
    // Frost spreads light without changing its share, and a full tint multiplies it by the base
    // colour, 0.579 in green. Blending with alpha 51 covers 51 / 255 = 0.2 and passes 0.8. A mask
    // passes everything or nothing, with its threshold between 120 and 135. Opaque ignores alpha,
    // even 0.
    const struct {
        float transparency, tint, frost;
        Modes mode;
        uint32_t alpha;
        float passed;
    } cases[] = {
        {0.75f, 0, 0, Modes::Opaque, 255, 0.75f},
        {1, 1, 0, Modes::Opaque, 255, 0.579f},
        {0.5f, 0, 0.5f, Modes::Opaque, 255, 0.5f},
        {0, 0, 0, Modes::Blend, 51, 0.8f},
        {0, 0, 0, Modes::Mask, 120, 1},
        {0, 0, 0, Modes::Mask, 135, 0},
        {0, 0, 0, Modes::Opaque, 0, 0},
    };
    AddBacklight();
    MaterialNode& material = GetMaterial(AddModel(MakeSheet(2, 2)));
    for (const auto& [transparency, tint, frost, mode, alpha, passed] : cases) {
        material.Transparency.Set(transparency, false);
        material.Tint.Set(tint, false);
        material.Frost.Set(frost, false);
        material.AlphaMode.Set(mode, false);
        material.BaseColorTexture.Set(MakePlain(alpha << 24 | 0xFFFFFF), false);
        const Picture picture = RenderLight(64, 64);
        // Pixel (2, 2) looks past the sheet at the bare backlight, so the quotient is the share
        // that gets through.
        EXPECT_NEAR(picture.GetCentre()[1] / picture.At(2, 2)[1], passed, 0.02) << passed;
    }
}

// The middle of the nearer one lies behind the eye.
TEST_F(SurfaceTest, TheNearestGlassIsDrawnLast) {
    camera.ambientLevel = 0;
    MaterialNode& near = GetMaterial(AddBox({4, 4, 6}, {0, 0, 6}));
    MaterialNode& far = GetMaterial(AddModel(MakeSheet(2, 2)));
    near.Transparency.Set(0.5f, false);
    far.Transparency.Set(0.5f, false);
    far.Luminance.Set(1000, false);
    // The far sheet's 1000 is halved by the near glass. Drawn in the other order, the glow would
    // be added on top and stay near 1000.
    EXPECT_NEAR(RenderLight(32, 32).GetCentre()[1], 500, 10);
}

TEST_F(SurfaceTest, APanelShowsOneColorInEachCellAndItsLuminanceFromAfar) {
    camera.ambientLevel = 0;
    Static& face = AddPanel(2, {}, [](const Model::Base::Object&) {
        static const auto mask = Paint(128, [](uint32_t x, uint32_t y) {
            // Unsigned subtraction wraps below 32, so one comparison tests both ends: texels 32 to
            // 95 are lit, a quarter of the area.
            return x - 32 < 64 && y - 32 < 64 ? 0xFFFFFFFF : 0;
        });
        return LedPanel{{2, 2}, {1, 1}, 1000, 0.25f, mask, nullptr};
    });
    GetMaterial(face).BaseColorTexture.Set(MakeQuarters(), false);
    const Picture near = RenderLight(128, 128);
    EXPECT_EQ(GetHues(near, 15), "rgbw");
    // Around the middle of the panel the dark rims of the four cells meet.
    EXPECT_EQ(GetHues(near, 2), "    ");
    // The lit quarter has to carry the luminance of the whole cell: 1000 / 0.25 = 4000.
    EXPECT_NEAR(near.At(79, 79)[1], 4000, 50);

    GetMaterial(face).BaseColorTexture.Set(MakePlain(0xFFFFFFFF), false);
    LookAt({0, 0, 60}, {});
    // From 60 m away the lit squares and their dark rims blend, and the mean is 1000 again.
    EXPECT_NEAR(RenderLight(64, 64).GetCentre()[1], 1000, 30);
}

TEST_F(SurfaceTest, AScreenShowsItsOwnPictureUntilItsMediaServerComes) {
    using namespace Communication::Base;
    // Each of these objects is built on earlier ones, so they must be declared in this order to be
    // destroyed in reverse.
    CommunicationManager network;
    MediaServer server(network, U"Server", U"here");
    const Ref<MediaStream> stream(new MediaStream(server, {.Name = U"Wall", .Key = U"Wall"}));
    Model::Base::SourceInput input(*project, network);
    MaterialNode& material = GetMaterial(AddModel(MakeSheet(2, 2)));
    material.Width.Set(2, false);
    material.Height.Set(2, false);
    material.BaseColorTexture.Set(MakeQuarters(), false);
    material.VideoStream.Set({{}, U"Wall", {}}, false);
    // The material already names the stream, but the stream is not registered yet.
    EXPECT_EQ(GetHues(RenderLight(64, 64)), "rgbw");

    // Without a picture a stream is black, however bright the screen.
    stream->Register();
    // Lets the input find the newly registered stream; the material and the stream meet through
    // the key "Wall".
    input.Update();
    material.Luminance.Set(1000, false);
    camera.ambientLevel = 0;
    EXPECT_EQ(GetHues(RenderLight(64, 64)), "    ");
    stream->Conduit->SetImage(Paint(2, [](uint32_t, uint32_t) { return 0xFF00FF00; }));
    EXPECT_EQ(GetHues(RenderLight(64, 64)), "gggg");

    stream->Unregister();
    // Unregistering takes effect without another update of the input, and the material's own
    // picture returns.
    EXPECT_EQ(GetHues(RenderLight(64, 64)), "rgbw");
    material.Luminance.Set(0, false);
    camera.ambientLevel = 1;
    EXPECT_EQ(GetHues(RenderLight(64, 64)), "rgbw");
}

TEST_F(SurfaceTest, EachPixelOfAPanelIsWholeThoughItsPictureIsFiner) {
    camera.ambientLevel = 0;
    Static& face = AddPanel(2, {}, [](const Model::Base::Object&) {
        static const auto mask = Paint(8, [](uint32_t, uint32_t) { return 0xFFFFFFFF; });
        // Pixels of 0.125 make 16 across the panel, each covering 64 texels of the picture. The
        // mask is white throughout, so there are no dark rims.
        return LedPanel{{2, 2}, {0.125f, 0.125f}, 1000, 1, mask, nullptr};
    });
    GetMaterial(face).BaseColorTexture.Set(
        Store(Paint(1024, [](uint32_t x, uint32_t) { return x < 512 ? 0xFFFF0000 : 0xFF0000FF; })),
        false);
    for (const Vector3f& eye : {Vector3f{0, 0, 2}, {1, 0.5f, 2}}) {
        LookAt(eye, {});
        const Picture picture = RenderLight(128, 128);
        for (int y = 40; y < 88; ++y) {
            // Red and blue meet at column 64. The samples keep some distance from it, so that each
            // has one right answer even from the slanted eye.
            for (const int x : {40, 45, 50, 55, 72, 77, 82, 87})
                ASSERT_EQ(GetHue(picture.At(x, y)), x < 64 ? 'r' : 'b') << x << ", " << y;
        }
    }
}

TEST_F(SurfaceTest, EqualMaterialsAreSharedAndADamagedPictureIsLeftOut) {
    // A cache of its own lets the test compare the materials it hands out by identity.
    MaterialCache cache(*renderer, GetScene().GetTextureCache());
    Static &first = AddModel(MakeSheet(1, 1)), &second = AddModel(MakeSheet(1, 1));
    const auto shared = cache.GetMaterial(first.MaterialSlot);
    EXPECT_EQ(cache.GetMaterial(second.MaterialSlot), shared);

    Core::Imaging::ImageData::Bytes bytes;
    // A single byte is no picture and cannot be decoded.
    bytes.Append(1);
    GetMaterial(second).BaseColorTexture.Set(
        Model::Base::ImageStoredImageData::Create(Core::Imaging::ImageData::Create(bytes, true),
                                                  nullptr),
        false);
    EXPECT_NE(cache.GetMaterial(second.MaterialSlot), shared);
    // Both sheets lie in the same place, so the first must go for the second to be seen. It shows
    // the plain base colour, as if it had no texture.
    first.SetSceneHidden(true, false);
    EXPECT_NEAR(ReadGBuffer()[0][1], 0.579f, 0.001f);
}

}  // namespace UI::Gx
