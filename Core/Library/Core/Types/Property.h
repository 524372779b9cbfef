#pragma once

#include <utility>

#include "Core/Destructable.h"
#include "Core/Types/Collections/PtrList.h"
#include "Core/Types/String.h"

namespace Core {
class Preferences;
}

namespace Core::Types {

class Property;

class PropertyHandler {
public:
    virtual void OnPropertyEdited(Property& property) = 0;

protected:
    ~PropertyHandler() = default;
};

// A named value that the user may change and that settings keep: a port, the colour of the grid.
// Each kind has a class with SetValue, which tells the handlers unless it is asked to be silent,
// and GetValue. Main thread only.
class Property : public Destructable {
public:
    Property(String name, PropertyHandler* handler) : Name(std::move(name)) {
        if (handler)
            Handlers.Append(handler);
    }
    Property(const Property&) = delete;
    Property& operator=(const Property&) = delete;

    virtual String GetText() const = 0;  // as shown to the user; null when nothing is

    // Under a key of the settings. Loading is silent, keeps to the range of the property, and is
    // false when there is no such value.
    virtual bool LoadFrom(const Preferences& preferences, const String& key) = 0;
    virtual bool SaveTo(Preferences& preferences, const String& key) const = 0;

    const String Name;  // as shown to the user
    Collections::PtrList<PropertyHandler> Handlers;

protected:
    void TellHandlers(bool silent = false) {
        if (silent)
            return;
        for (PropertyHandler* handler : Handlers)
            handler->OnPropertyEdited(*this);
    }
};

}  // namespace Core::Types
