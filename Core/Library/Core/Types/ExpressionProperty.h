#pragma once

#include "Core/Types/Property.h"
#include "Core/Types/Units.h"

namespace Core::Types {

// A measured value in the base unit of its kind. It keeps within its bounds; equal ones are none.
class ExpressionProperty : public Property {
public:
    ExpressionProperty(String name, Units::Kind kind, float value, float minimum, float maximum)
        : Property(std::move(name), nullptr),
          Kind(kind),
          value(value),
          minimum(minimum),
          maximum(maximum) {}

    float GetValue() const { return value; }
    void SetValue(float newValue, bool silent = false);

    String GetText() const override;
    bool LoadFrom(const Preferences& preferences, const String& key) override;
    bool SaveTo(Preferences& preferences, const String& key) const override;

    const Units::Kind Kind;

private:
    float value;
    const float minimum;
    const float maximum;
};

}  // namespace Core::Types
