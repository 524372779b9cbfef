#pragma once

#include <cstdint>

#include "Core/Types/Property.h"

namespace Core::Types {

class ColorProperty : public Property {
public:
    ColorProperty(String name, uint32_t value) : Property(std::move(name), nullptr), value(value) {}

    uint32_t GetValue() const { return value; }  // 0xAARRGGBB

    String GetText() const override { return nullptr; }  // shown as the colour itself
    // Stored as the bytes red, green, blue, alpha.
    bool LoadFrom(const Preferences& preferences, const String& key) override;
    bool SaveTo(Preferences& preferences, const String& key) const override;

private:
    uint32_t value;
};

}  // namespace Core::Types
