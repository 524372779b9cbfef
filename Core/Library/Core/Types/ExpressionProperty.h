#pragma once

#include <bit>

#include "Core/Types/BinaryProperty.h"
#include "Core/Types/Units.h"

namespace Core::Types {

// A measured value in the base unit of its kind. It keeps within its bounds; equal ones are none.
class ExpressionProperty : public BinaryProperty {
public:
    ExpressionProperty(String name, Units::Kind kind, float value, float minimum, float maximum)
        : BinaryProperty(std::move(name), nullptr),
          Kind(kind),
          value(value),
          minimum(minimum),
          maximum(maximum) {}

    float GetValue() const { return value; }
    void SetValue(float newValue, bool silent = false);

    String GetText() const override;
    int Compare(const Property& other) const override;
    bool BeginEdit(InlineEditingHost& host, const Windows::Rect& cell) override;

    const Units::Kind Kind;

private:
    uint32_t GetStored() const override { return std::bit_cast<uint32_t>(value); }
    void SetStored(uint32_t stored) override { SetValue(std::bit_cast<float>(stored), true); }

    float value;
    const float minimum;
    const float maximum;
};

}  // namespace Core::Types
