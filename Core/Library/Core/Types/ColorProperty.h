/*
 * Holds a packed 32-bit colour as a property that offers a swatch in place of text and leaves its
 * editing to the host.
 */
#pragma once

#include "Core/Types/BinaryProperty.h"

namespace Core::Types {

class ColorProperty : public BinaryProperty {
public:
    ColorProperty(String name, uint32_t value)
        : BinaryProperty(std::move(name), nullptr), value(value) {}

    uint32_t GetValue() const { return value; }  // 0xAARRGGBB
    void SetValue(uint32_t newValue, bool silent = false);

    String GetText() const override { return nullptr; }
    std::optional<uint32_t> GetSwatch() const override { return value; }
    bool BeginEdit(InlineEditingHost& host, const Windows::Rect& cell) override;

private:
    uint32_t GetStored() const override;
    // Sets the value without calling TellHandlers, unlike SetValue.
    void SetStored(uint32_t stored) override;

    uint32_t value;
};

}  // namespace Core::Types
