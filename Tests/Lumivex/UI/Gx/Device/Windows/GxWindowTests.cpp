/*
 * Checks windows that show a renderer's pictures by looking at the colours on the screen.
 * ColorWindow draws a known picture into the swap chain of its base class, and the tests resize,
 * hide, cover or overstretch such windows and then look at the screen, the log or the state of the
 * device. A change may take a while to reach the screen, so the tests wait for it with PumpUntil,
 * whose result tells whether the condition came true.
 */
#include "Core/Windows/GxWindow.h"

#include <gmock/gmock.h>

#include <cmath>

#include "Core/Log.h"
#include "Core/Resource.h"
#include "Screen.h"
#include "Support/Desktop.h"
#include "Support/PointerShape.h"
#include "TestShaders.h"
#include "UI/Gx/Device/D3D11Renderer.h"
#include "UI/Gx/Device/RenderCommandEncoder.h"

namespace UI::Gx {
namespace {

using Core::Windows::GxWindow;
using Core::Windows::Point;
using Core::Windows::Window;
using Core::Windows::WindowFlags::Borderless;
using Core::Windows::WindowFlags::Child;

using Color = std::array<float, 4>;

class GxWindowTest : public DesktopTest {
protected:
    void SetUp() override {
        Platform::Graphics::Device::debugMessage = [](const char* text) {
            ADD_FAILURE() << "OpenGL: " << text;
        };
        ASSERT_TRUE(Core::Resource::Initialize());
        // The renderer is made anew for each test, so a test may leave its device unusable without
        // spoiling the next one.
        renderer = D3D11Renderer::Create(Core::Windows::Direct3D11::Adapter::Create());
        ASSERT_TRUE(renderer);
        square = renderer->CreateProgram(Shaders::SquareVS.Choose({0}));
        color = renderer->CreateProgram(Shaders::ColorFS.Choose());
    }
    void TearDown() override {
        // The programs go before the renderer that made them.
        square.reset();
        color.reset();
        renderer.reset();
        Core::Resource::Release();
    }

    std::unique_ptr<Renderer> renderer;
    std::unique_ptr<Program> square, color;
};

// Fills itself with one colour, and its upper left quarter with white, in front of what is behind.
class ColorWindow : public GxWindow {
public:
    ColorWindow(Renderer& renderer, const Program& vertex, const Program& fragment)
        : GxWindow(renderer.GetAdapter(), true),
          renderer(renderer),
          vertex(vertex),
          fragment(fragment) {}

    void Render(bool) override {
        // The target is made with the first frame and then kept. The swap chain changes size with
        // the window, so the target has to follow the chain's current back buffer.
        if (!target)
            target = renderer.CreateWindowTarget(*SwapChain);
        RenderOutputDescriptor output;
        // One handle stands for both the colour and the depth of the window.
        output.colors[0].texture = output.depth.texture = target;
        output.colors[0].clearColor = background;
        CommandBuffer& commands = renderer.AcquireCommandBuffer();
        RenderCommandEncoder encoder(commands, output);
        encoder.bound.vertexProgram = &vertex;
        encoder.bound.fragmentProgram = &fragment;
        encoder.bound.depthCompare = DepthCompare::Less;
        encoder.bound.depthWrite = true;
        // Halves the square in width and height, which leaves it in the upper left quarter.
        encoder.bound.objectTransform.m[0][0] = encoder.bound.objectTransform.m[1][1] = 0.5;
        // The white square at 0.5 is drawn first. The black one at 0.75 then fails the Less test
        // against the stored 0.5, so white remains. Without depth writes or the depth test the
        // quarter would turn black.
        for (const float depth : {0.5f, 0.75f}) {
            encoder.bound.objectTransform.m[3][2] = depth;
            const float gray = depth == 0.5f ? 1 : 0;
            encoder.bound.fragmentParameters3 = encoder.WriteParameters(Color{gray, gray, gray, 1});
            encoder.Draw(Platform::Graphics::Primitive::TriangleStrip, 4);
        }
        commands.SetPresentTarget(SwapChain.get());
        commands.Submit();
        // Counts the frames really drawn, so that a test can tell when RenderFrame did not get as
        // far as Render.
        ++frames;
    }

    // On the screen, in parts of the window's size
    uint32_t GetColor(float x, float y) const {
        // Parts of the size point at the same piece of the picture after a resize: (0.25, 0.25) is
        // the middle of the white quarter, (0.75, 0.75) is background.
        const Point point = ToScreen({int32_t(x * float(Width)), int32_t(y * float(Height))});
        return GetScreenColor(point.x, point.y);
    }

    int frames = 0;
    Color background = {1, 0, 0, 1};

private:
    // The renderer and the programs are held by reference and have to outlive the drawing.
    Renderer& renderer;
    const Program& vertex;
    const Program& fragment;
    TextureHandle target;
};

TEST_F(GxWindowTest, WindowsShowWhatWasAskedWhateverHappensToThem) {
    auto* main = new Window;
    ASSERT_TRUE(main->Create({}, U"Stage", 0, 100, 100, 600, 400));
    auto* left = new ColorWindow(*renderer, *square, *color);
    ASSERT_TRUE(left->Create(*main, U"", Child | Borderless, 10, 10, 200, 100));
    // The right window sits in a container of its own, so it also moves on the screen when just
    // the container is moved.
    auto* container = new Window;
    ASSERT_TRUE(container->Create(*main, U"", Child | Borderless, 250, 10, 300, 300));
    auto* right = new ColorWindow(*renderer, *square, *color);
    ASSERT_TRUE(right->Create(*container, U"", Child | Borderless, 20, 20, 120, 160));
    const TextureHandle offScreen = renderer->CreateTexture(
        {.flags = TextureDescription::RenderTarget, .format = Format::R8, .width = 1, .height = 1});

    const auto render = [&] {
        left->RenderFrame(false);
        right->RenderFrame(false);
        // Drawn after both windows, to show that a plain texture still works as a target once
        // windows have been drawn.
        RenderOutputDescriptor output;
        output.colors[0].texture = offScreen;
        output.colors[0].clearColor = {1};
        CommandBuffer& commands = renderer->AcquireCommandBuffer();
        RenderCommandEncoder(commands, output);
        commands.Submit();
    };
    // Each time in another colour, so that nothing old on the screen can pass for the new picture.
    float brightness = 0;
    const auto check = [&](const char* when) {
        // The five checks reach 0.625. A ninth would go past 1, where the colour no longer
        // changes.
        brightness += 0.125f;
        left->background = {brightness, 0, 0, 1};
        right->background = {0, 0, brightness, 1};
        // The window stores its colours sRGB encoded: a brightness of 0.125 becomes about 0.389,
        // which is 99 of 255.
        const auto stored = int(255 * (1.055f * std::pow(brightness, 1 / 2.4f) - 0.055f) + 0.5f);
        const auto isNear = [&](uint32_t color, int shift) {
            // One step either way is allowed for rounding, but the other channels must be zero.
            // Red is at bit 16 and blue at bit 0.
            return std::abs(int(color >> shift) - stored) <= 1 && !(color & ~(0xFFu << shift));
        };
        EXPECT_TRUE(PumpUntil([&] {
            // Draws again with each try, so a frame that is lost while a window is changing does
            // no harm.
            render();
            return isNear(left->GetColor(0.75, 0.25), 16) &&
                   isNear(left->GetColor(0.25, 0.75), 16) &&
                   isNear(right->GetColor(0.75, 0.75), 0) &&
                   left->GetColor(0.25, 0.25) == 0xFFFFFF &&
                   right->GetColor(0.25, 0.25) == 0xFFFFFF;
        })) << when;
        uint8_t texel = 0;
        EXPECT_TRUE(renderer->ReadTexture(*offScreen, &texel, 0, 0, 1, 1));
        EXPECT_EQ(texel, 255);
        Photograph(when);
    };
    main->SetVisible(true);
    check("shown");

    // A window without an area has nothing to draw on: RenderFrame must not reach Render, and
    // there is no back buffer until the window has a size again.
    left->Move(10, 10, 0, 0);
    const int frames = left->frames;
    render();
    EXPECT_EQ(left->frames, frames);
    EXPECT_FALSE(left->SwapChain->GetBackBuffer());
    left->Move(10, 10, 300, 200);
    // The left window now ends at 10 + 300 = 310, past the container's old left edge at 250, so
    // the container has to make room.
    container->Move(320, 50, 300, 300);
    check("resized");

    main->SetVisible(false);
    // Asks for frames while the window is hidden, after which the picture must still come back.
    render();
    main->SetVisible(true);
    check("restored");

    main->SetFullScreen(true);
    check("fullscreen");
    main->SetFullScreen(false);
    check("windowed");

    // A window over it that goes away leaves no hole, without a new frame.
    const uint32_t shown = right->GetColor(0.75, 0.75);
    auto* cover = new Window;
    ASSERT_TRUE(cover->Create({}, U"Cover", Core::Windows::WindowFlags::TopMost, 0, 0, 900, 700));
    cover->SetVisible(true);
    // Waits until the cover is really seen. Otherwise the wait after its removal could succeed at
    // once, with nothing ever covered.
    EXPECT_TRUE(PumpUntil([&] { return right->GetColor(0.75, 0.75) != shown; }));
    cover->DestroyHandle();
    EXPECT_TRUE(PumpUntil([&] { return right->GetColor(0.75, 0.75) == shown; }));

    main->DestroyHandle();
    // Looked at after the windows are gone, so that their removal counts too.
    EXPECT_TRUE(renderer->GetAdapter().IsHealthy);
}

// As its owner may be busy for seconds before the first picture
TEST_F(GxWindowTest, AWindowWithoutAPictureHasItsBackgroundAndAnArrow) {
    Do("mousemove 250 250");  // where the picture will be
    auto* main = new Window;
    ASSERT_TRUE(main->Create({}, U"Stage", 0, 100, 100, 600, 400));
    auto* picture = new ColorWindow(*renderer, *square, *color);
    ASSERT_TRUE(picture->Create(*main, U"", Child | Borderless, 0, 0, 300, 400));
    // No frame is rendered in this test, so this colour has to come from the surface itself. The
    // screen colour has no alpha, hence 0x204060 below.
    Core::Windows::Native::SetSurfaceBackground(picture->Handle, 0xFF204060);
    main->SetVisible(true);
    EXPECT_TRUE(PumpUntil([&] { return picture->GetColor(0.1f, 0.1f) == 0x204060; }));
    ASSERT_TRUE(PumpUntil([&] { return main->HasFocus(); }));

    const auto shape = GetPointerShape();
    // From 250 to 550 across, which leaves the picture but stays over the main window. The shape
    // there must be the one seen over the picture.
    Do("mousemove_relative 300 0");  // beside it
    EXPECT_TRUE(PumpUntil([&] { return GetPointerShape() == shape; }));
    main->DestroyHandle();
}

TEST_F(GxWindowTest, AWindowLargerThanTheDeviceCanDrawStopsTheGraphicsOnly) {
    struct Sink : Core::Log::Sink {
        void OnLine(int, const Core::Types::String&, const Core::Types::String& message) override {
            lines.push_back(message.ToAscii().get());
        }
        std::vector<std::string> lines;
    } log;
    // Starts after SetUp, so the lines about creating the renderer are not collected.
    Core::Log::Initialize(nullptr, &log);
    EXPECT_FALSE(renderer->GetAdapter().Device->CreateSwapChain(12345));  // no such window

    auto* main = new Window;
    ASSERT_TRUE(main->Create({}, U"Stage", 0, 100, 100, 300, 200));
    auto* picture = new ColorWindow(*renderer, *square, *color);
    ASSERT_TRUE(picture->Create(*main, U"", Child | Borderless, 0, 0, 100, 100));
    // One more than the largest texture side, so the swap chain cannot get buffers of this size.
    const auto width = int32_t(renderer->GetAdapter().MaxTextureDimension + 1);
    picture->Move(0, 0, width, 10);
    picture->RenderFrame(false);
    EXPECT_FALSE(renderer->GetAdapter().IsHealthy);
    // A good size does not bring the device back: there is still no back buffer, and another frame
    // must be harmless.
    picture->Move(0, 0, 100, 100);
    EXPECT_FALSE(picture->SwapChain->GetBackBuffer());
    picture->RenderFrame(false);
    uint32_t texel;
    // A target can still be made, but reading from it must report failure, so the texel needs no
    // starting value.
    const TextureHandle target = renderer->CreateWindowTarget(*picture->SwapChain);
    EXPECT_FALSE(renderer->ReadTexture(*target, &texel, 0, 0, 1, 1));
    main->DestroyHandle();
    // Comes after the window is destroyed, so that the release of its swap chain can still be
    // logged, and before the sink goes out of scope.
    Core::Log::Shutdown();

    const std::string address = "0x[0-9A-F]+ ";
    // Further lines and another order are accepted, but a pattern has to match its whole line.
    // Addresses differ from run to run, so they are matched by their form.
    EXPECT_THAT(log.lines,
                testing::IsSupersetOf(
                    {testing::MatchesRegex("Created swap chain " + address +
                                           "for format 0x0000005B with swap effect 0x00, not using "
                                           "HDR"),
                     testing::MatchesRegex("Failed to resize swap chain " + address +
                                           "buffers for format 0x0000005B and flags 0x00000002 "
                                           "\\(window size is " +
                                           std::to_string(width) + " x 10\\)"),
                     testing::MatchesRegex("Error DXGI_ERROR_INVALID_CALL caught."),
                     testing::MatchesRegex("Releasing swap chain 0x[0-9A-F]+")}));
}

}  // namespace
}  // namespace UI::Gx
