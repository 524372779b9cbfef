#pragma once

#include <cstdint>

#include "Core/Types/Property.h"

namespace Core::Types {

// A whole number that keeps within its bounds; equal ones are none.
class IntProperty : public Property {
public:
    IntProperty(String name, int32_t value, int32_t minimum, int32_t maximum,
                PropertyHandler* handler = nullptr)
        : Property(std::move(name), handler), value(value), minimum(minimum), maximum(maximum) {}

    int32_t GetValue() const { return value; }
    void SetValue(int32_t newValue, bool silent = false);

    String GetText() const override;
    bool LoadFrom(const Preferences& preferences, const String& key) override;
    bool SaveTo(Preferences& preferences, const String& key) const override;

private:
    int32_t value;
    const int32_t minimum;
    const int32_t maximum;
};

}  // namespace Core::Types
