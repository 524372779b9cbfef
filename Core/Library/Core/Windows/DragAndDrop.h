#pragma once

#include <cstdint>
#include <memory>

#include "Core/Destructable.h"
#include "Core/Types/String.h"
#include "Core/Windows/WindowHandle.h"
#include "Platform/Windowing/Message.h"

namespace Core::Windows {

class DragAndDrop;

// A window's part in drags between windows of the program. Points are in its client coordinates,
// modifiers 1 Shift, 4 Ctrl, 8 Alt.
class DragAndDropWindow {
public:
    virtual WindowHandle GetHandle() const = 0;
    // Answers a DragState.
    virtual int32_t QueryDrop(DragAndDrop&, Point, uint32_t /*modifiers*/) { return 0; }
    virtual void Drop(DragAndDrop&, Point, uint32_t /*modifiers*/) {}
    virtual void DragLeave() {}

    static DragAndDropWindow* FromHandle(WindowHandle window);  // null for other windows

    std::shared_ptr<DragAndDrop> ActiveDrag;  // started from this window

protected:
    ~DragAndDropWindow() = default;
};

// Whether a drop is possible, which of the two drop cursors says so, and whether the window wants
// to be asked again as the cursor moves over it.
enum DragState : int32_t {
    NoTarget = 0,
    NotHere = 1,  // asked again
    CanDropA = 2,
    CanDropB = 3,
    CanDropHereA = 4,  // asked again
    CanDropHereB = 5,  // asked again
};

// Something that is dragged from one window of the program to another, from a press of the left
// button to its release. Subclasses add what it is.
class DragAndDrop : public Destructable {
public:
    class DropHandler {
    public:
        virtual void OnDropped(DragAndDrop& drag) = 0;       // after a target has taken it
        virtual void OnDragFinished(DragAndDrop& drag) = 0;  // at every end

    protected:
        ~DropHandler() = default;
    };

    explicit DragAndDrop(int32_t kind) : Kind(kind) {}

    // Starts a drag while the left button is held. False when one already runs from the source.
    static bool Begin(DragAndDropWindow& source, std::shared_ptr<DragAndDrop> drag);

    // Takes the mouse and key messages of a window while a drag runs from it, and its destruction.
    // False without one.
    static bool HandleMessage(DragAndDropWindow& source, const Native::Message& message);

    int32_t Kind;  // a four-character code
    Types::String Text;
    DropHandler* Handler = nullptr;  // not owned
    WindowHandle Source;
    WindowHandle Target;
    int32_t State = NoTarget;

private:
    void UpdateHoverTarget();  // the cursor has moved, or a modifier key has changed
    void Drop();               // the button has been released
    void SetState(int32_t state);

    Cursor previousCursor = Cursor::Arrow;
};

}  // namespace Core::Windows
