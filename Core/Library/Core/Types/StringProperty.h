/*
 * A property whose value is a text, shown as it is; SetValue passes changes on to the handlers,
 * while the constructor sets the first value without telling them.
 */
#pragma once

#include "Core/Types/Property.h"

namespace Core::Types {

class StringProperty : public Property {
public:
    StringProperty(String name, String value, PropertyHandler* handler = nullptr)
        : Property(std::move(name), handler), value(std::move(value)) {}

    const String& GetValue() const { return value; }
    // Handlers are called on even when the new text equals the old; silent is passed along to
    // them.
    void SetValue(String newValue, bool silent = false);

    String GetText() const override { return value; }
    int Compare(const Property& other) const override;
    bool BeginEdit(InlineEditingHost& host, const Windows::Rect& cell) override;
    bool LoadFrom(const Preferences& preferences, const String& key) override;
    bool SaveTo(Preferences& preferences, const String& key) const override;

private:
    String value;
};

}  // namespace Core::Types
