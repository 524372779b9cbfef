/*
 * Declares a whole number that is shown, sorted and edited through the common property interface
 * and stored as a 32-bit word. New values, typed or stored, pass through SetValue, so the bounds
 * are applied in one place.
 */
#pragma once

#include "Core/Types/BinaryProperty.h"

namespace Core::Types {

// A whole number that keeps within its bounds; equal ones are none.
class IntProperty : public BinaryProperty {
public:
    // Takes the starting value without clamping it, so it should already lie within the bounds.
    IntProperty(String name, int32_t value, int32_t minimum, int32_t maximum,
                PropertyHandler* handler = nullptr)
        : BinaryProperty(std::move(name), handler),
          value(value),
          minimum(minimum),
          maximum(maximum) {}

    int32_t GetValue() const { return value; }
    void SetValue(int32_t newValue, bool silent = false);

    String GetText() const override;
    int Compare(const Property& other) const override;
    bool BeginEdit(InlineEditingHost& host, const Windows::Rect& cell) override;

private:
    // The bits are kept: -1 is stored as 0xFFFFFFFF and comes back as -1.
    uint32_t GetStored() const override { return uint32_t(value); }
    void SetStored(uint32_t stored) override { SetValue(int32_t(stored), true); }

    int32_t value;
    const int32_t minimum;
    const int32_t maximum;
};

}  // namespace Core::Types
