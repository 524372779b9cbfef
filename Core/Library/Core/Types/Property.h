#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <utility>
#include <vector>

#include "Core/Destructable.h"
#include "Core/Types/Collections/PtrList.h"
#include "Core/Types/String.h"

namespace Core {
class Preferences;
namespace Windows {
class DrawingContext;
class WindowHandle;
struct Rect;
}  // namespace Windows
}  // namespace Core

namespace Core::Types {

class Property;

class PropertyHandler {
public:
    virtual void OnPropertyChanged(Property&) {}  // it shows another value, but nobody edited it
    virtual void OnPropertyEdited(Property& property) = 0;

protected:
    ~PropertyHandler() = default;
};

// A named value that the user may change and that settings keep: a port, the colour of the grid.
// Each kind has a class with SetValue, which tells the handlers unless it is asked to be silent,
// and GetValue. Tables and lists show and edit all kinds alike. Main thread only.
class Property : public Destructable {
public:
    class InlineEditingHost;

    Property(String name, PropertyHandler* handler) : Name(std::move(name)) {
        if (handler)
            Handlers.Append(handler);
    }
    Property(const Property&) = delete;
    Property& operator=(const Property&) = delete;

    virtual String GetText() const = 0;  // as shown to the user; null when nothing is
    // A colour, 0xRRGGBB, that is shown in place of the text.
    virtual std::optional<uint32_t> GetSwatch() const { return {}; }
    // For kinds that show more than that. False leaves it to the table.
    virtual bool DrawValue(Windows::DrawingContext&, const Windows::Rect& /*cell*/) const {
        return false;
    }
    virtual int Compare(const Property&) const { return 0; }  // with one of the same kind

    // Opens an editor over a cell. When true, the host is told of its end, maybe before this
    // returns. The property must outlive the editor.
    virtual bool BeginEdit(InlineEditingHost&, const Windows::Rect& /*cell*/) { return false; }
    virtual void EndEdit() {}  // closes an editor of the property's own without keeping the input

    // Under a key of the settings. Loading is silent, keeps to the range of the property, and is
    // false when there is no such value. Both are false for kinds that are no settings.
    virtual bool LoadFrom(const Preferences&, const String& /*key*/) { return false; }
    virtual bool SaveTo(Preferences&, const String& /*key*/) const { return false; }

    const String Name;      // as shown to the user
    bool ReadOnly = false;  // tables and lists open no editor for it
    Collections::PtrList<PropertyHandler> Handlers;

protected:
    void TellHandlers(bool silent = false) {
        if (silent)
            return;
        for (PropertyHandler* handler : Handlers)
            handler->OnPropertyEdited(*this);
    }
};

// A table or list with a cell that is being edited. It has the usual editors; each closes by
// itself, and calls `commit` before when the user has made a change.
class Property::InlineEditingHost {
public:
    struct TextField {
        String text;  // to start with
        std::function<void(const String&)> commit;
        String allowedCharacters = nullptr;                    // null for all
        std::function<bool(const String&)> isValid = nullptr;  // none when all texts are
    };
    virtual bool EditText(Property& property, const Windows::Rect& cell, TextField field) = 0;

    struct ChoiceField {
        std::vector<String> texts;
        int32_t selected;  // -1 for none
        std::function<void(int32_t)> commit;
    };
    virtual bool EditChoice(Property& property, const Windows::Rect& cell, ChoiceField field) = 0;

    // Waits for the user's choice.
    virtual bool EditColor(Property& property, uint32_t color,
                           std::function<void(uint32_t)> commit) = 0;

    // For editors of a property's own: the window around them, in which the cell lies, and what to
    // call when one has closed. A committed value goes to all selected rows.
    virtual Windows::WindowHandle GetHostHandle() const = 0;
    virtual void EditEnded(Property& property, bool committed) = 0;

protected:
    ~InlineEditingHost() = default;
};

}  // namespace Core::Types
