#pragma once

#include "Core/Types/BinaryProperty.h"

namespace Core::Types {

// An IPv4 address in host order; 0 stands for none.
class IPAddressProperty : public BinaryProperty {
public:
    IPAddressProperty(String name, uint32_t value, PropertyHandler* handler = nullptr)
        : BinaryProperty(std::move(name), handler), value(value) {}

    uint32_t GetValue() const { return value; }
    bool SetText(const String& text);  // false, and unchanged, for anything but an address

    String GetText() const override;
    int Compare(const Property& other) const override;
    bool BeginEdit(InlineEditingHost& host, const Windows::Rect& cell) override;

private:
    uint32_t GetStored() const override { return value; }
    void SetStored(uint32_t stored) override { value = stored; }

    uint32_t value;
};

}  // namespace Core::Types
