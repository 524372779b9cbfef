/*
 * Draws the light that a white metal reflects into a map of directions and adds up its cells, to
 * check that no energy is lost at various roughnesses and viewing angles.
 */
#include "GxTest.h"

namespace UI::Gx {

using BrdfTest = GxTest;

TEST_F(BrdfTest, WhiteMetalLosesNoLight) {
    const struct {
        float roughness, eyeCosine, oneBounce;
    } cases[] = {{1, 1, 0.307f}, {0.5f, 1, 0.916f}, {0.25f, 1, 0.996f}, {1, 0.5f, 0.451f}};
    for (const auto& [roughness, eyeCosine, oneBounce] : cases) {
        const TextureHandle sky = CreateTexture(Format::Rgba32Float, 128, 64);
        CommandBuffer& commands = renderer->AcquireCommandBuffer();
        RenderCommandEncoder encoder(commands, DrawInto(sky));
        encoder.bound.vertexProgram = Get(Shaders::ScreenspaceVS);
        encoder.bound.fragmentProgram = Get(Shaders::FurnaceFS);
        encoder.bound.fragmentParameters3 = encoder.WriteParameters(Color{roughness, eyeCosine});
        encoder.Draw(Primitive::Triangles, 3);
        commands.Submit();

        // Red holds the light after one bounce, green after all of them. At roughness 1 one bounce
        // returns just 0.307, and further bounces must bring the sum back to 1.
        double once = 0, all = 0;
        for (const Color& cell : Read<Color>(sky)) {
            once += cell[0];
            all += cell[1];
        }
        EXPECT_NEAR(once, oneBounce, 0.004) << roughness;
        EXPECT_NEAR(all, 1, 0.02) << roughness;
    }
}

}  // namespace UI::Gx
