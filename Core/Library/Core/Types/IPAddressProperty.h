#pragma once

#include <cstdint>

#include "Core/Types/Property.h"

namespace Core::Types {

// An IPv4 address in host order; 0 stands for none.
class IPAddressProperty : public Property {
public:
    IPAddressProperty(String name, uint32_t value, PropertyHandler* handler = nullptr)
        : Property(std::move(name), handler), value(value) {}

    uint32_t GetValue() const { return value; }
    bool SetText(const String& text);  // false, and unchanged, for anything but an address

    String GetText() const override;
    bool LoadFrom(const Preferences& preferences, const String& key) override;
    bool SaveTo(Preferences& preferences, const String& key) const override;

private:
    uint32_t value;
};

}  // namespace Core::Types
