#pragma once

#include <optional>
#include <vector>

#include "Core/Types/String.h"
#include "UI/Support/Editing/Editor.h"
#include "UI/Support/Navigation/NavigatorButton.h"

namespace UI::Support {

class EditorHandler;
class GxUiPainter;
class SnapOrchestrator;
class UserActionTable;

// Measures along a chain of points that the user clicks in a plan, and can leave the chain in the
// project as a measure. The cursor snaps unless Ctrl is held.
//
//            click             click, or Shift released
//   idle  ---------> drawing  -------------------------->  finished, with the convert button
//                     ^   |   <--------------------------
//                     +---+    Shift goes on, a click begins anew
//               Shift and click                                      Escape drops the chain
class Drafter final : public Editor, private NavigatorButtonHandler {
public:
    // All outlive it. Give it its size with Resize.
    Drafter(GxUiSpace& space, const Application::Configuration& configuration,
            UserActionTable& actions, EditorHandler& handler, SnapOrchestrator& snapping,
            Model::Base::SimulatorView& view);
    ~Drafter() override;

    void PrepareFrame() override;
    void UpdateActionStates() override;
    bool HandleUserAction(Core::Windows::UserAction& action) override;
    void ShowContextMenu() override;
    void Close() override;

    bool OnMouse(const GxUiMouseEvent& event) override;
    bool OnKey(uint32_t key, bool down, uint32_t modifiers) override;
    void Draw(const GxUiDrawContext& context, DrawState& state) override;

    // With the cursor as its end while it is drawn.
    const std::vector<Vector3f>& GetChain() const { return chain; }
    float GetLength() const;

private:
    struct Colors {
        Core::Types::Color stroke, outline, veil;
    };

    bool IsCursorShown() const;  // it is over the plan, and not over a button
    void UpdateCursor();
    void Click(bool goesOn);
    void BeginSegment();
    void ClearChain();
    void PlaceConvertButton();
    void OnButtonClicked(NavigatorButton&) override;  // converts the chain

    Core::Types::String GetSettingsName() const;
    void LoadSettings();
    void StoreSettings() const;

    void DrawChain(GxUiPainter& painter) const;
    void DrawCrossHair(GxUiPainter& painter) const;
    void DrawCoordinates(GxUiPainter& painter) const;
    void DrawLength(GxUiPainter& painter) const;
    Size MeasureLabel(const GxUiPainter& painter, const Core::Types::String& text) const;
    void DrawLabel(GxUiPainter& painter, const Core::Types::String& text, Point corner) const;
    Point ToWholePixel(const Vector3f& point) const;

    UserActionTable& actions;
    EditorHandler& handler;
    SnapOrchestrator& snapping;
    const Colors colors;
    const Core::Types::Ref<NavigatorButton> convertButton;
    bool dimBackground = true;

    std::optional<Point> mousePixel;  // none before the first event
    bool snaps = true;
    Vector3f cursorPoint;  // with a mouse pixel; it follows that once a frame

    std::vector<Vector3f> chain;
    bool drawing = false;
};

}  // namespace UI::Support
