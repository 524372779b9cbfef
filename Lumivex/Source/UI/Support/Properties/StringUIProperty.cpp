#include "UI/Support/Properties/StringUIProperty.h"

namespace UI::Support {

int StringUIProperty::Compare(const Property& other) const {
    return property->CompareNatural(other.GetText());
}

bool StringUIProperty::BeginEdit(InlineEditingHost& host, const Core::Windows::Rect& cell) {
    const bool recordUndo = std::exchange(recordsNextEdit, true);
    const auto commit = [this, recordUndo](const String& text) {
        Commit([&] { property.Set(text, recordUndo); });
    };
    return host.EditText(*this, cell, {.text = property, .commit = commit});
}

void StringUIProperty::CopyValueFrom(const UIProperty& other, bool recordUndo) {
    property.Set(other.GetText(), recordUndo);
}

bool StringUIProperty::HasEqualValue(const UIProperty& other) const {
    return Compare(other) == 0;
}

}  // namespace UI::Support
