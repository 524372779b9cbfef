#pragma once

#include <cstdint>

#include "Core/Types/Property.h"
#include "Core/Windows/Controls/ComboBox.h"
#include "Core/Windows/Controls/EditBox.h"

namespace Core::Windows::Controls {

// What tables and lists of properties have in common: how a value is drawn in its cell, and the
// editors that lie over one cell at a time.
class PropertyCells : public Types::Property::InlineEditingHost,
                      private EditBoxHandler,
                      private ComboBoxHandler {
public:
    static int32_t MeasureValue(const DrawingContext& context, const Types::Property& property);
    static void DrawValue(DrawingContext& context, const Types::Property& property,
                          const Rect& cell);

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
