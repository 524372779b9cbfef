/*
 * Gives widget tests a space that runs without a window. Send and its relatives feed events to the
 * space, which calls back into TestHost for the mouse capture and the cursor; Draw turns the
 * primitives of the space into a picture. Widgets are made as children of root, so root and space
 * must exist before Place is called.
 */
#pragma once

#include <functional>

#include "Core/FontList.h"
#include "Core/Windows/KeyBinding.h"
#include "Lumivex/UI/Gx/GraphicsTest.h"
#include "UI/Gx/Resources/PrimitiveRenderer.h"
#include "UI/Support/Widgets/GxUiWindow.h"

namespace UI::Support {

using Core::Types::Ref;
using Core::Types::String;
using Core::Windows::AltKey;
using Core::Windows::CtrlKey;
using Core::Windows::ShiftKey;
using enum MouseEvent;

struct TestHost final : GxUiHost {
    float GetDpiScale() const override { return scale; }
    void RequestRedraw() override {}
    void CaptureMouse() override { hasMouse = true; }
    void ReleaseMouse() override { hasMouse = false; }
    // Nothing moves on the screen; a test reads the wanted position from cursor.
    bool SetCursorPosition(Point point) override {
        cursor = point;
        return true;
    }
    // Begins less ends: 0 once each begin has had its end.
    void BeginRelativePointer() override { ++relativeDepth; }
    void EndRelativePointer() override { --relativeDepth; }

    float scale = 1;
    bool hasMouse = false;
    int relativeDepth = 0;
    Point cursor;
};

// A space without a window: events in, primitives out. Its root covers 400 × 400 pixels.
class WidgetTest : public Gx::GraphicsTest {
protected:
    WidgetTest() { root->SetRect(MakeRect({}, {400, 400})); }

    // The corner is relative to the root, which starts at 0, 0, so it equals the point to use with
    // Send. Further arguments follow the parent in the widget's constructor.
    template <typename Widget, typename... Arguments>
    Ref<Widget> Place(Point corner, Size size, Arguments&&... arguments) {
        const Ref<Widget> widget = new Widget(*root, std::forward<Arguments>(arguments)...);
        widget->SetRect(MakeRect(corner, size));
        return widget;
    }

    bool Send(MouseEvent kind, Point point, uint32_t modifiers = 0) {
        return space->DispatchMouse({.kind = kind, .point = point, .modifiers = modifiers});
    }
    // The modifiers go with the move alone; press and release are sent without them.
    void Drag(Point from, Point to, uint32_t modifiers = 0) {
        Send(LeftDown, from);
        Send(Move, to, modifiers);
        Send(LeftUp, to);
    }
    // A click thus includes a move to the point of the press.
    void Click(Point point) { Drag(point, point); }

    // Ground is the grey level from 0 to 1 that the target is cleared to before the widgets are
    // drawn over it. The commands must be submitted before the picture is read back.
    Gx::Picture Draw(Size size, float ground = 0) {
        Gx::RenderOutputDescriptor output;
        output.colors[0].texture = CreateTarget(size.width, size.height, Gx::Format::Bgra8Srgb);
        output.colors[0].clearColor = {ground, ground, ground, 1};
        Gx::CommandBuffer& commands = renderer->AcquireCommandBuffer();
        Gx::RenderCommandEncoder encoder(commands, output);
        PrimitiveBuffer buffer;
        space->Draw(buffer, size.width, size.height);
        Gx::PrimitiveRenderer primitives(*ownResources, Gx::PrimitiveRenderer::Flavour::Screen);
        primitives.Render(encoder, buffer, Gx::OutputColorMode::Standard);
        commands.Submit();
        return ReadPicture(output.colors[0].texture);
    }

    // Declared before the space, which is created from it; members go in reverse order, so root
    // and space are gone before the resources. The flag picks the font list: index 0 for regular,
    // 1 for bold.
    const std::unique_ptr<Gx::RenderResources> ownResources = Gx::RenderResources::Create(
        *renderer,
        [fonts = std::array{LoadFonts(false), LoadFonts(true)}](bool bold) { return fonts[bold]; });
    TestHost host;
    Ref<GxUiSpace> space = GxUiSpace::Create(host, *ownResources);
    Ref<GxUiWindow> root = new GxUiWindow(*space, nullptr);
};

}  // namespace UI::Support
