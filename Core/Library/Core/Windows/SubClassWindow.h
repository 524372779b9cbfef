#pragma once

#include "Core/Destructable.h"
#include "Core/Windows/DragAndDrop.h"
#include "Core/Windows/WindowHandle.h"
#include "Platform/Windowing/Controls.h"

namespace Core::Windows {

// Base of every control of the system that the program adds to. The object belongs to its control
// and is deleted with it, or when creation fails.
class SubClassWindow : public WindowHandle,
                       public DragAndDropWindow,
                       public Destructable,
                       public Native::MessageHandler {
public:
    // Every message that drags and key bindings leave to the control; the base renews the font when
    // the density changes and hands the others on to the control's own behaviour. May destroy the
    // control.
    virtual int64_t SubclassProc(const Native::Message& message);

    // With the message font for the parent's density, bold or not as the options say.
    bool Create(WindowHandle parent, Native::ControlOptions options);

    static SubClassWindow* FromHandle(WindowHandle window);  // null for program windows
    WindowHandle GetHandle() const override { return *this; }
    // The number that the text starts with, as near as 32 bits allow; 0 without one.
    int32_t GetTextAsInteger() const;

protected:
    // In pixels at 96 dpi: of the text alone, and what the control asks for to show everything.
    Size MeasureText(bool bold = false) const;
    Size GetIdealSize() const;

private:
    int64_t HandleMessage(const Native::Message& message) final;
};

}  // namespace Core::Windows
