#pragma once

#include <cstdint>

#include "Core/Types/Property.h"
#include "Core/Windows/Controls/ComboBox.h"
#include "Core/Windows/Controls/EditBox.h"

namespace Core::Windows::Controls {

// Base of tables and lists of properties: a window that its rows fill. Draws values in their cells,
// and lays editors over one cell at a time.
class PropertyCells : public Window,
                      public Types::Property::InlineEditingHost,
                      private EditBoxHandler,
                      private ComboBoxHandler {
public:
    static int32_t MeasureValue(const DrawingContext& context, const Types::Property& property);
    static void DrawValue(DrawingContext& context, const Types::Property& property,
                          const Rect& cell);

    void OnFocusChanged(Message& message) override;
    void OnSize(Message& message, uint16_t width, uint16_t height) override;
    void WindowDestroy(Message& message) override;
    WindowHandle GetHostHandle() const override { return list; }

protected:
    // A field that is still open keeps its input first. May destroy the host.
    void BeginEdit(Types::Property& property, const Rect& cell);
    void CloseEditor();  // without keeping the input
    bool IsEditing() const { return edited; }
    virtual void OnEditEnded(bool committed) = 0;

    bool EditText(Types::Property& property, const Rect& cell, TextField field) final;
    bool EditChoice(Types::Property& property, const Rect& cell, ChoiceField field) final;
    bool EditColor(Types::Property& property, uint32_t color,
                   std::function<void(uint32_t)> commit) final;
    void EditEnded(Types::Property& property, bool committed) final;

    WindowHandle list;  // made by the derived class

private:
    void OnEditCancel(EditBox& box) override;
    bool OnEditCommit(EditBox& box, bool byEnter) override;
    void OnEditLeave(EditBox& box) override;
    void DropDownClosed(ComboBox& box, bool chosen) override;

    // Closes the editor, keeps a changed value and tells the host.
    void Finish(const std::function<void()>& commit, bool committed);

    Types::Property* edited = nullptr;
    Window* comboBox = nullptr;
    EditBox* editBox = nullptr;
    TextField textField;
    ChoiceField choiceField;
};

}  // namespace Core::Windows::Controls
