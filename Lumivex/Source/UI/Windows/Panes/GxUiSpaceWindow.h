/*
 * Declares the base for windows made of widgets, with hooks for derived classes before, after and
 * beside the widgets. Frames are driven from outside through the privately inherited real-time
 * interface, while input handlers merely mark the window as needing one. The resources are held by
 * reference and must outlive the window.
 */
#pragma once

#include <memory>

#include "Core/Windows/GxWindow.h"
#include "Model/RealTime/RealTimeRenderer.h"
#include "UI/Gx/Resources/PrimitiveRenderer.h"
#include "UI/Support/Widgets/GxUiSpace.h"
#include "UI/Windows/Panes/GxUiWindowHost.h"

namespace Application {
class Configuration;
}

namespace UI::Windows {

// A child window that shows nothing but widgets, and draws only after input or on request. Derived
// classes make theirs in InitializeGx, after this class's, and release them in WindowDestroy,
// before it.
class GxUiSpaceWindow : public Core::Windows::GxWindow, private Model::RealTime::RealTimeRenderer {
public:
    using Point = Core::Windows::Point;

    GxUiSpaceWindow(Gx::RenderResources& resources, Core::Types::String name,
                    Core::Types::Color background);

    // When it fails the object has been deleted.
    bool Create(WindowHandle parent, const Application::Configuration& configuration,
                uint32_t flags = 0);

    bool OnCreate(Message& message) override;
    void OnFocusChanged(Message& message) override;
    void OnChildFocusChanged(Message& message) override;
    void OnMouse(Message& message, Core::Windows::MouseEvent event, Point point,
                 std::pair<float, float> wheel, uint32_t modifiers) override;
    void OnKey(Message& message, uint32_t specialKey, bool down, uint32_t modifiers) override;
    void OnChar(Message& message, uint16_t character, uint32_t modifiers) override;
    void OnSize(Message& message, uint16_t width, uint16_t height) override;
    void OnPaint(Message& message, Core::Windows::DrawingContext& context) override;
    void WindowDestroy(Message& message) override;

    int32_t QueryDrop(Core::Windows::DragAndDrop& drag, Point point, uint32_t modifiers) override;
    void Drop(Core::Windows::DragAndDrop& drag, Point point, uint32_t modifiers) override;
    void DragLeave() override { isDraggedOver = false; }

protected:
    bool InitializeGx() override;
    void Render(bool) override;

    // Gets the mouse events that no widget took. True ends the handling; false passes the event on
    // to GxWindow.
    virtual bool OnUnhandledMouse(const Support::GxUiMouseEvent&) { return false; }
    // Around the widgets, within their pass.
    virtual void BeginRender(Gx::PrimitiveRenderer&, Gx::RenderCommandEncoder&) {}
    virtual void EndRender() {}

    Gx::RenderResources& resources;
    // Declared before space, which is created with it. Members are destroyed in reverse order, so
    // the host outlasts this reference to the space.
    GxUiWindowHost host{*this};
    // Null before InitializeGx and after WindowDestroy, so handlers have to test it.
    Core::Types::Ref<Support::GxUiSpace> space;
    Support::PrimitiveBuffer primitiveBuffer;

private:
    void RenderRealTimeFrame() override;
    void UpdateMultisampleTargets();

    const Core::Types::String name;
    const Core::Types::Color background;
    std::unique_ptr<Gx::PrimitiveRenderer> primitiveRenderer;
    Gx::TextureHandle windowTarget;
    bool canMultisample = false;
    // Null as long as multisampling is unsupported or nothing has been drawn yet; made to the size
    // of the window when rendering.
    Gx::TextureHandle multisampleColor, multisampleDepth;
    // Set by QueryDrop, and cleared by both ways a drag can end here, Drop and DragLeave.
    bool isDraggedOver = false;
};

}  // namespace UI::Windows
