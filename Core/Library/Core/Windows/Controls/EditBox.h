#pragma once

#include <cstdint>
#include <optional>

#include "Core/ReferenceCounted.h"
#include "Core/Types/Expression.h"
#include "Core/Types/Ref.h"
#include "Core/Types/Units.h"
#include "Core/Windows/SubClassWindow.h"

namespace Core::Windows::Controls {

class EditBox;

// Every call may destroy the box.
class EditBoxHandler {
public:
    virtual void OnEditCancel(EditBox&) {}  // Esc
    virtual void OnEditChange(EditBox&) {}  // the user has changed the text
    // Enter, or the focus has left, with an acceptable text. False refuses it.
    virtual bool OnEditCommit(EditBox&, bool /*byEnter*/) { return true; }
    virtual void OnEditLeave(EditBox&) {}  // the focus has left a text that was not accepted

protected:
    ~EditBoxHandler() = default;
};

// What may be typed into a box, and which texts are acceptable.
class EditBoxFormatter : public ReferenceCounted {
public:
    virtual Types::String GetAllowedCharacters() const = 0;
    virtual bool Validate(const Types::String& text) const = 0;
};

// A field for one line of text, a whole number, a measured value or what a formatter allows. Texts
// that are not acceptable are shown in red.
class EditBox : public SubClassWindow {
public:
    enum Styles : uint32_t {
        SunkenEdge = 1,
        ReadOnly = 2,
        KeepDialogKeys = 4,  // Enter and Esc come to the handler, not to the dialog around the box
    };

    // The handler may be null and must outlive the box. Null when the box cannot be created.
    static EditBox* Create(WindowHandle parent, EditBoxHandler* handler, uint32_t style);
    static EditBox* CreateIntegerInput(WindowHandle parent, EditBoxHandler* handler,
                                       uint32_t style);
    static EditBox* CreateNumberInput(WindowHandle parent, EditBoxHandler* handler,
                                      Types::Units::Kind kind, uint32_t style);
    static EditBox* CreateFormatted(WindowHandle parent, EditBoxHandler* handler,
                                    Types::Ref<EditBoxFormatter> formatter, uint32_t style);

    void SetText(const Types::String& text);  // and selects it

    // Of boxes for measured values, in the base unit of their kind. A text that nobody has changed
    // since SetNumber stands for just that value, though it shows a rounded one.
    void SetNumber(float value);
    bool TryGetNumber(float& value) const;  // false when the text is no such value
    float GetNumber() const;                // then 0

    int64_t SubclassProc(const Native::Message& message) override;

    // Set before the owner destroys the box, so that the loss of the focus commits nothing.
    bool Closing = false;

private:
    EditBox(EditBoxHandler* handler, uint32_t style) : handler(handler), style(style) {}
    static EditBox* Open(WindowHandle parent, EditBox* box);

    bool IsAcceptable() const;
    void UpdateColours();
    void LeaveFocus();

    EditBoxHandler* handler;
    uint32_t style;
    std::optional<Types::String> allowedCharacters;  // nothing: all
    std::optional<Types::Expression::ShownValue> number;
    Types::Ref<EditBoxFormatter> formatter;
};

}  // namespace Core::Windows::Controls
