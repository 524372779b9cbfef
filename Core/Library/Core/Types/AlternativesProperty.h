#pragma once

#include <cstdint>
#include <vector>

#include "Core/Types/Property.h"

namespace Core::Types {

// One of several values that each have a text. The list is filled after construction, so that the
// first value need not be in it yet; later ones must.
class AlternativesProperty : public Property {
public:
    struct Alternative {
        String Text;
        int32_t Value;
    };

    AlternativesProperty(String name, int32_t value, PropertyHandler* handler = nullptr)
        : Property(std::move(name), handler), value(value) {}

    void AddAlternative(String text, int32_t alternative) {
        Alternatives.push_back({std::move(text), alternative});
    }

    int32_t GetValue() const { return value; }
    void SetValue(int32_t newValue, bool silent = false);  // unchanged without such an alternative

    String GetText() const override;
    bool LoadFrom(const Preferences& preferences, const String& key) override;
    bool SaveTo(Preferences& preferences, const String& key) const override;

    std::vector<Alternative> Alternatives;

private:
    const Alternative* Find(int32_t wanted) const;

    int32_t value;
};

}  // namespace Core::Types
