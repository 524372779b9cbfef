/*
 * Connects a native child window with a space of widgets: input goes in through the window's
 * messages, and pictures come out through the real-time manager. The input, size and paint
 * handlers ask the host for a redraw, and the next RenderRealTimeFrame on a visible window takes
 * that request and draws. Widgets get input first, then the hook for derived classes in the case
 * of the mouse, then the base class. Since a handler may destroy the window, a watch on the space
 * is checked before members are touched again.
 */
#include "UI/Windows/Panes/GxUiSpaceWindow.h"

#include "Application/Settings/Configuration.h"
#include "Core/Log.h"
#include "Core/Windows/Direct3D11/Adapter.h"
#include "Model/RealTime/RealTimeManager.h"
#include "UI/Gx/Device/RenderCommandEncoder.h"
#include "UI/Gx/Device/Renderer.h"
#include "UI/Gx/Resources/RenderResources.h"

namespace UI::Windows {

using Core::Windows::MouseEvent;
using Model::RealTime::RealTimeManager;
using Support::Watched;

namespace {

constexpr uint32_t sampleCount = 4;
constexpr Gx::Format colorFormat = Gx::Format::Bgra8Srgb, depthFormat = Gx::Format::Depth32;

}  // namespace

GxUiSpaceWindow::GxUiSpaceWindow(Gx::RenderResources& resources, Core::Types::String name,
                                 Core::Types::Color background)
    : GxWindow(resources.renderer.GetAdapter(), true),
      resources(resources),
      name(std::move(name)),
      background(background) {}

bool GxUiSpaceWindow::Create(WindowHandle parent, const Application::Configuration& configuration,
                             uint32_t flags) {
    using namespace Core::Windows::WindowFlags;
    flags |= Child | Borderless | NoEraseBackground;
    // Read once, at creation, so a later change of the setting does not reach a window that
    // already exists.
    if (configuration.DisableTrackpadPanoration.GetValue())
        flags |= NoTrackpadPanning;
    return Window::Create(parent, name, flags);
}

bool GxUiSpaceWindow::OnCreate(Message& message) {
    if (!GxWindow::OnCreate(message))
        return false;
    // Registered last, after the base class has succeeded. WindowDestroy takes the renderer out
    // again.
    if (RealTimeManager* manager = RealTimeManager::GetInstance())
        manager->AddRenderer(this);
    return true;
}

bool GxUiSpaceWindow::InitializeGx() {
    Core::Windows::Native::SetSurfaceBackground(Handle, background.ToArgb());
    Gx::Renderer& renderer = resources.renderer;
    space = Support::GxUiSpace::Create(host, resources);
    primitiveRenderer =
        std::make_unique<Gx::PrimitiveRenderer>(resources, Gx::PrimitiveRenderer::Flavour::Screen);
    windowTarget = Gx::Renderer::CreateWindowTarget(*SwapChain);
    // Colour and depth must both support the sample count, since they are used together in one
    // pass.
    canMultisample = renderer.SupportsMultisample(colorFormat, sampleCount) &&
                     renderer.SupportsMultisample(depthFormat, sampleCount);
    if (!canMultisample)
        Core::Log::Write(Core::Log::warning, U"UI::Gx::GxUiSpaceWindow::InitializeGx",
                         U"MSAA not supported");
    // Only a missing space counts as failure. Without multisampling the window still works and
    // draws straight to its target.
    return bool(space);
}

void GxUiSpaceWindow::WindowDestroy(Message& message) {
    // Leaves the manager first, so that it is not asked for a frame while the resources below are
    // being released.
    if (RealTimeManager* manager = RealTimeManager::GetInstance())
        manager->RemoveRenderer(this);
    // From here on the handlers that test space do nothing, which covers messages that still
    // arrive during destruction.
    space = nullptr;
    primitiveRenderer.reset();
    windowTarget = multisampleColor = multisampleDepth = nullptr;
    GxWindow::WindowDestroy(message);
}

void GxUiSpaceWindow::OnFocusChanged(Message& message) {
    host.RequestRedraw();
    message.Handled = false;
    // Tells the widgets when the focus goes, not when it comes. The space can be null here, as
    // focus may change before it is made or after it is released.
    if (space && !HasFocus())
        space->HandleHostFocusLost();
}

void GxUiSpaceWindow::OnChildFocusChanged(Message& message) {
    host.RequestRedraw();
    message.Handled = false;
}

void GxUiSpaceWindow::OnMouse(Message& message, MouseEvent event, Point point,
                              std::pair<float, float> wheel, uint32_t modifiers) {
    host.RequestRedraw();
    if (!space)
        return;
    // Taken before SetFocus, because the focus change runs other handlers that may destroy this
    // window.
    const Watched::Watch watch = space->GetWatch();
    const bool isPress = event == MouseEvent::LeftDown || event == MouseEvent::LeftDoubleClick ||
                         event == MouseEvent::MiddleDown || event == MouseEvent::RightDown;
    if (isPress && !HasFocus())
        SetFocus();
    // The order matters: isDraggedOver is a member and may be read only once the watch shows that
    // the object still exists.
    if (watch.expired() || isDraggedOver)
        return;
    const Support::GxUiMouseEvent mouse{event, point, {wheel.first, wheel.second}, modifiers};
    // Goes on to the next receiver only while the event is unhandled and the window alive. The
    // watch is checked after each step, before the next call on this object.
    if (!space->DispatchMouse(mouse) && !watch.expired() && !OnUnhandledMouse(mouse) &&
        !watch.expired())
        GxWindow::OnMouse(message, event, point, wheel, modifiers);
}

void GxUiSpaceWindow::OnKey(Message& message, uint32_t specialKey, bool down, uint32_t modifiers) {
    host.RequestRedraw();
    const Watched::Watch watch = space ? space->GetWatch() : Watched::Watch();
    // Without a space the key is dropped and does not reach the base class either.
    if (space && !space->DispatchKey(specialKey, down, modifiers) && !watch.expired())
        GxWindow::OnKey(message, specialKey, down, modifiers);
}

void GxUiSpaceWindow::OnChar(Message& message, uint16_t character, uint32_t modifiers) {
    host.RequestRedraw();
    const Watched::Watch watch = space ? space->GetWatch() : Watched::Watch();
    if (space && !space->DispatchChar(character) && !watch.expired())
        GxWindow::OnChar(message, character, modifiers);
}

void GxUiSpaceWindow::OnSize(Message& message, uint16_t width, uint16_t height) {
    host.RequestRedraw();
    GxWindow::OnSize(message, width, height);
}

void GxUiSpaceWindow::OnPaint(Message& message, Core::Windows::DrawingContext& context) {
    host.RequestRedraw();
    GxWindow::OnPaint(message, context);
}

int32_t GxUiSpaceWindow::QueryDrop(Core::Windows::DragAndDrop&, Point, uint32_t) {
    // Mouse events are kept from the widgets until Drop or DragLeave clears this.
    isDraggedOver = true;
    return 0;
}

void GxUiSpaceWindow::Drop(Core::Windows::DragAndDrop&, Point, uint32_t) {
    isDraggedOver = false;
}

void GxUiSpaceWindow::RenderRealTimeFrame() {
    // Visibility is tested first, so a hidden window does not use up its request and draws as soon
    // as it is shown again.
    if (IsVisible() && host.TakeRedrawRequest())
        RenderFrame(false);
}

void GxUiSpaceWindow::UpdateMultisampleTargets() {
    const auto* old = multisampleColor ? &multisampleColor->device->GetDescription() : nullptr;
    // Keeps the textures while the size is the same. Going from 800 x 600 to 1024 x 600 replaces
    // both, as colour and depth must match in size. Without a colour texture, old is null and
    // creation is tried again at the next frame.
    if (!canMultisample || (old && old->width == Width && old->height == Height))
        return;
    const auto create = [this](Gx::Format format, const char* targetName) {
        return resources.renderer.CreateTexture({.flags = Gx::TextureDescription::RenderTarget,
                                                 .format = format,
                                                 .width = Width,
                                                 .height = Height,
                                                 .sampleCount = sampleCount,
                                                 .name = targetName});
    };
    multisampleColor = create(colorFormat, "MSAA Color");
    multisampleDepth = create(depthFormat, "MSAA Depth");
}

void GxUiSpaceWindow::Render(bool) {
    if (!Adapter.IsHealthy || !space)
        return;
    UpdateMultisampleTargets();
    const auto& linear = Core::Types::Color::SrgbToLinearTable();
    Gx::RenderOutputDescriptor output;
    Gx::RenderOutputDescriptor::Color& color = output.colors[0];
    // Clear colours are linear, and an sRGB target encodes them when they are written. A
    // background byte of 188 becomes about 0.5 here and ends up as 188 again.
    color.clearColor = {linear[background.red], linear[background.green], linear[background.blue],
                        1};
    color.texture = output.depth.texture = windowTarget;
    // Needs both textures; if either is missing, the pass draws directly to the window. Otherwise
    // the samples are resolved into the window's target at the end of the pass.
    if (multisampleColor && multisampleDepth) {
        color.texture = multisampleColor;
        color.resolveTexture = windowTarget;
        color.store = Gx::StoreAction::Resolve;
        output.depth.texture = multisampleDepth;
    }

    Gx::CommandBuffer& commands = resources.renderer.AcquireCommandBuffer();
    Gx::RenderCommandEncoder encoder(commands, output);
    BeginRender(*primitiveRenderer, encoder);
    // Draw only fills the buffer, and the Render call after it encodes the contents. What
    // BeginRender encodes therefore lies under the widgets.
    space->Draw(primitiveBuffer, Width, Height);
    primitiveRenderer->Render(encoder, primitiveBuffer, Gx::OutputColorMode::Standard);
    EndRender();
    commands.SetPresentTarget(SwapChain.get());
    commands.Submit();
}

}  // namespace UI::Windows
