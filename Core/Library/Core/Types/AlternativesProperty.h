#pragma once

#include <cstdint>
#include <vector>

#include "Core/Types/BinaryProperty.h"

namespace Core::Types {

// One of several values that each have a text. The list is filled after construction, so that the
// first value need not be in it yet; later ones must.
class AlternativesProperty : public BinaryProperty {
public:
    struct Alternative {
        String Text;
        int32_t Value;
        bool Shown = true;  // among those to choose from
    };

    AlternativesProperty(String name, int32_t value, PropertyHandler* handler = nullptr)
        : BinaryProperty(std::move(name), handler), value(value) {}

    void AddAlternative(String text, int32_t alternative) {
        Alternatives.push_back({std::move(text), alternative});
    }

    int32_t GetValue() const { return value; }
    void SetValue(int32_t newValue, bool silent = false);  // unchanged without such an alternative

    String GetText() const override;
    int Compare(const Property& other) const override;
    bool BeginEdit(InlineEditingHost& host, const Windows::Rect& cell) override;

    std::vector<Alternative> Alternatives;

private:
    uint32_t GetStored() const override { return uint32_t(value); }
    void SetStored(uint32_t stored) override { SetValue(int32_t(stored), true); }

    const Alternative* Find(int32_t wanted) const;

    int32_t value;
};

}  // namespace Core::Types
