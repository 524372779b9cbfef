/*
 * Renders small scenes and checks the light on their surfaces: the lux a focus plane shows, the
 * agreement of the opaque and blended passes, and a crowded sheet of materials that must give
 * finite values. The fixture turns the ambient light off, so brightness comes from what a test
 * adds. Tests add a light, render, read the middle pixel and remove the light again, because the
 * next reading would otherwise include it.
 */
#include "BodyTest.h"
#include "Model/Base/Fixtures/EffectFixture.h"
#include "Model/Base/Scenery/FocusPlane.h"
#include "Model/Wizards/Panel.h"

namespace UI::Gx {

using Model::Base::EffectFixture;

class LitSurfaceTest : public BodyTest {
protected:
    LitSurfaceTest() { camera.ambientLevel = 0; }

    // A bright sky over a dark ground, with a window
    Model::Base::Object& AddPanorama() {
        // The pattern repeats every 32 columns: the first 6 of them are window in rows 7 to 12.
        // Rows 0 to 15 are otherwise sky, a little different in each channel, and the rest is
        // ground.
        return Add(MakePanorama(*project, [](int x, int y, int channel) {
            const bool isWindow = x % 32 < 6 && y > 6 && y < 13;
            return uint16_t(isWindow ? 0x4000 : y < 16 ? 0x3000 + channel * 0x200 : 0x2600);
        }));
    }

    Picture::Pixel ReadHeatmap() {
        RenderView view = MakeView(16, 16);
        view.allFocusPlanesShown = true;
        Render(view);  // gives the lights their lists for this view
        view.SetCamera(camera);
        RenderOutputDescriptor output;
        // The empty clear colour leaves alpha at 0 where no plane is drawn, which tells a missing
        // plane from a plane at 0 lux.
        output.colors[0] = {.texture = CreateTarget(16, 16), .clearColor = {}};
        CommandBuffer& commands = renderer->AcquireCommandBuffer();
        RenderCommandEncoder encoder(commands, output);
        encoder.SetViewTransform(view.transform);
        GetScene().GetBodyRenderer().DrawHeatmapShading(encoder, view);
        commands.Submit();
        return ReadPicture(output.colors[0].texture).GetCentre();
    }
};

TEST_F(LitSurfaceTest, AFocusPlaneReadsTheLuxThatFallOnIt) {
    auto& plane = Add(std::make_unique<Model::Base::FocusPlane>(project.get()));
    LookAt({0, 1, 0.1f}, {});
    EXPECT_EQ(ReadHeatmap(), (Picture::Pixel{0, 0, 0, 1}));
    // 4000π lumens spread evenly are 1000 candela. From 10 m straight above they give 1000 / 10² =
    // 10 lux. The second place is also 10 m away but only 5 m up, so the cosine of 0.5 halves that
    // to 5.
    for (const auto& [place, lux] : {std::pair(Vector3f{0, 10, 0}, 10), {{8.66f, 5, 0}, 5}}) {
        auto& bulb = AddBulb(place, 1000 * 4 * pi);
        EXPECT_NEAR(ReadHeatmap()[1], lux, 0.1);
        Remove(bulb);
    }
    const Core::Types::Ref<Communication::Base::LaserImage> dot(
        new Communication::Base::LaserImage);
    dot->SetPoints({{{0.5f, 0.5f, 255, 255, 255}}});
    LightingFixture& laser =
        AddLamp({.type = ApertureType::Projector, .kind = Kind::Laser}, {0, 100, 0}, {});
    laser.GetMediaBroker().SetSnapshotFrame(nullptr, dot);
    EXPECT_EQ(ReadHeatmap()[1], 0);  // drawn far brighter than it is
    // Hiding wins over the view's wish to show every focus plane: alpha falls to 0.
    plane.SetSceneHidden(true, false);
    EXPECT_EQ(ReadHeatmap()[3], 0);
}

// A texture's alpha of 1 sends it through the passes of transparent bodies, and changes nothing.
TEST_F(LitSurfaceTest, BothWaysOfShadingAgree) {
    MaterialNode& material = GetMaterial(AddModel(MakeSheet(2, 2)));
    material.Roughness.Set(0.4f, false);
    for (const bool isPanorama : {false, true}) {
        Model::Base::Object& light = isPanorama ? AddPanorama() : AddBulb({1, 0, 3}, 10000);
        material.AlphaMode.Set(MaterialNode::AlphaModes::Opaque, false);
        const float opaque = RenderLight(32, 32).GetCentre()[1];
        material.AlphaMode.Set(MaterialNode::AlphaModes::Blend, false);
        // Two black pictures would agree as well, so the opaque one must first be lit.
        EXPECT_GT(opaque, 5);
        EXPECT_NEAR(RenderLight(32, 32).GetCentre()[1], opaque, 0.04 * opaque);
        Remove(light);
    }
}

TEST_F(LitSurfaceTest, ASheetOfSurfacesUnderASpotAndUnderAPanorama) {
    const Ref<BodyModel> ball = MakeSphere(0.4f);
    const auto addBall = [&](float column, float row) -> MaterialNode& {
        return GetMaterial(AddModel(ball, {column - 3.5f, row + 0.5f, 0}));
    };
    // Column gives roughness from 0 to 1 in quarters, row gives metal or not; both rely on
    // whole-number division. Ball 7 is in column 2 of row 1, at (-1.5, 1.5, 0), with roughness 0.5
    // and metallic 1.
    for (int i = 0; i < 10; ++i) {
        MaterialNode& material = addBall(i % 5, 2 - i / 5);
        material.Roughness.Set(i % 5 / 4.0f, false);
        material.Metallic.Set(i / 5, false);
        material.BaseColor.Set(MaterialColor::FromRgb(i < 5 ? Core::Types::Color{200, 30, 30}
                                                            : Core::Types::Color{255, 220, 150}),
                               false);
    }
    for (const int column : {0, 1}) {
        MaterialNode& glass = addBall(column, 0);
        glass.Transparency.Set(0.9f, false);
        glass.Roughness.Set(0.1f, false);
        glass.Frost.Set(column, false);
    }
    addBall(2, 0).NormalTexture.Set(
        Store(Paint(128,
                    [](uint32_t x, uint32_t y) {
                        // One wave takes 16 texels, so 8 fit across the picture. Values stay
                        // within 68 and 188 and fit their byte when shifted into red and green.
                        const auto wave = [](uint32_t at) {
                            return uint32_t(128 + 60 * std::sin(at * pi / 8));
                        };
                        return 0xFF0000E0 | wave(x) << 16 | wave(y) << 8;
                    })),
        false);
    AddModel(Rig(MakeSphere(0.3f), {{0.4f, 0.2f, 0}}), {-0.5f, 0.4f, 0});
    AddFloor();

    auto& panel = Add(std::make_unique<Model::Wizards::Panel>(project.get()), {2, 1.5f, 0});
    for (auto* size : {&panel.Width, &panel.Height})
        size->Set(1.5f, false);
    panel.Luminance.Set(150, false);
    panel.Face->MaterialSlot.Material.Set(std::make_unique<MaterialNode>(project.get()), false)
        ->BaseColorTexture.Set(MakeQuarters(), false);
    auto& flame =
        Add(std::make_unique<EffectFixture>(project.get(), EffectFixture::EffectKinds::Fire));
    flame.GetParticleSystem()->Update(0);
    flame.GetParticleSystem()->SetEmitter({{3.6f, 0, 0}, 0.05f, {0, 5, 0}, 2.5f});
    // Fifty steps of simulated time, from 0 to 980, build up the flame without waiting for a
    // clock.
    for (uint32_t time = 0; time < 1000; time += 20)
        flame.GetParticleSystem()->Update(time);

    LookAt({0, 2, 6.5f}, {0, 1.4f, 0});
    // Setting the variable to any value, even an empty one, gives the larger pictures.
    const int width = std::getenv("LUMIVEX_PHOTOS") ? 960 : 160, height = width / 2;
    for (const bool isPanorama : {false, true}) {
        Model::Base::Object& light =
            isPanorama ? AddPanorama()
                       : AddLamp({.angle = 60, .lumen = 40000}, {-3, 6, 7}, {-1, 1, 0});
        RenderPicture(width, height).Photograph(isPanorama ? "sheet-panorama" : "sheet-spot");
        // Looks are not compared here; the check is that no extreme material yields an infinite or
        // undefined value.
        EXPECT_TRUE(RenderLight(160, 80).IsFinite());
        Remove(light);
    }

    // Flames glow in a blackout.
    LookAt({3.6f, 1, 1}, {3.6f, 1, 0});
    EXPECT_EQ(GetHue(RenderLight(16, 16).GetCentre()), 'r');
}

}  // namespace UI::Gx
