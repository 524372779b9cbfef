#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <vector>

#include "Core/Types/String.h"
#include "Core/Types/Units.h"
#include "Core/Windows/Controls/EditBox.h"

namespace UI::Dialogs {

// A dialog of labelled controls above OK and Cancel. OK is enabled while all fields are valid.
//
//     int32_t count = 1;
//     Form form(title);
//     form.AddInteger(countLabel, count, 1, 1000);
//     if (form.Show(owner))
//         Duplicate(count);
//
// A field shows its variable and writes every valid entry to it at once, so that the callbacks can
// read it. Cancel puts the first values back.
class Form {
public:
    using String = Core::Types::String;
    using WindowHandle = Core::Windows::WindowHandle;

    // One line of the form.
    struct Field {
        // Asked after every change. A disabled field counts as valid.
        std::function<bool()> isEnabled;

    private:
        friend Form;

        enum class Shape { Line, Text, Area };
        Shape shape = Shape::Line;
        String label;  // without one the control takes both columns
        // Makes the control and tells how large it must be, in pixels at 96 dpi.
        std::function<WindowHandle(WindowHandle parent, Core::Windows::Size& size)> create;
        std::function<bool()> read;  // from the control to the variable; false when not valid
        std::function<void()> restore;
        std::function<String()> getText;
        WindowHandle labelWindow, control;
    };

    explicit Form(String title) : title(std::move(title)) {}
    Form(const Form&) = delete;

    // In the base unit of the kind; the user may type any unit and expression.
    Field& AddNumber(String label, float& value, Core::Types::Units::Kind kind);
    Field& AddInteger(String label, int32_t& value, int32_t minimum, int32_t maximum);
    Field& AddText(String label, String& text,
                   Core::Types::Ref<Core::Windows::Controls::EditBoxFormatter> formatter = {});
    Field& AddChoice(String label, int32_t& index, std::vector<String> choices);
    Field& AddCheck(String text, bool& isChecked);
    void AddHeading(String text);
    // A text that is only shown: asked for after every change, and each second. Long ones wrap.
    Field& AddNote(String label, std::function<String()> getText);
    // A control of the caller's own across the form, which takes the room that the user adds. The
    // size is its least, in pixels at 96 dpi.
    Field& AddArea(Core::Windows::Size size, std::function<WindowHandle(WindowHandle)> create);
    // At the left of the row of OK and Cancel.
    Field& AddButton(String text, std::function<void()> onClick);

    // Waits for the user; frames go on meanwhile. True after OK.
    bool Show(WindowHandle owner);
    // While the form shows: it, as the owner of message boxes and file dialogs.
    WindowHandle GetWindow() const { return window; }
    // While the form shows: asks all callbacks again, after a change that no field made.
    void Update();

    std::function<bool()> isValid;   // what the fields must meet together
    std::function<bool()> onAccept;  // at OK; false keeps the form open
    bool hasCloseOnly = false;       // in place of OK and Cancel
    String acceptText;               // in place of "OK"
    bool clampsIntegers = false;     // one that is typed beyond its range becomes the nearest end

private:
    class Dialog;

    struct Button {
        Field field;
        std::function<void()> onClick;
    };

    Field& AddField(String label, Field::Shape shape);
    template <typename Value>
    Field& AddVariable(String label, Value& variable);
    bool ReadFields();  // true when all is valid

    const String title;
    std::deque<Field> fields;
    std::deque<Button> buttons;
    Dialog* dialog = nullptr;
    WindowHandle window, okButton;
    bool isAccepted = false;
};

}  // namespace UI::Dialogs
