/*
 * Holds a number and shows, compares and edits it by the text of the matching entry in
 * Alternatives. Edits and stored values both arrive through SetValue, which takes a number only if
 * Find knows it.
 */
#include "Core/Types/AlternativesProperty.h"

#include <algorithm>

namespace Core::Types {

const AlternativesProperty::Alternative* AlternativesProperty::Find(int32_t wanted) const {
    const auto found = std::ranges::find(Alternatives, wanted, &Alternative::Value);
    return found == Alternatives.end() ? nullptr : &*found;
}

void AlternativesProperty::SetValue(int32_t newValue, bool silent) {
    if (!Find(newValue))
        return;
    value = newValue;
    TellHandlers(silent);
}

String AlternativesProperty::GetText() const {
    const Alternative* alternative = Find(value);
    return alternative ? alternative->Text : String();
}

int AlternativesProperty::Compare(const Property& other) const {
    return GetText().Compare(other.GetText());
}

bool AlternativesProperty::BeginEdit(InlineEditingHost& host, const Windows::Rect& cell) {
    InlineEditingHost::ChoiceField field{.selected = -1};
    // Leads from a place among the shown texts back to a value: of 5, 7 and 9 with 7 not shown, it
    // holds 5 and 9, so index 1 sets 9.
    std::vector<int32_t> values;
    for (const Alternative& alternative : Alternatives) {
        if (!alternative.Shown)
            continue;
        if (alternative.Value == value && field.selected < 0)
            field.selected = int32_t(values.size());
        field.texts.push_back(alternative.Text);
        values.push_back(alternative.Value);
    }
    // Keeps `this`, so the property must outlive the field. The index is used unchecked and must
    // not be the -1 of an empty selection.
    field.commit = [this, values = std::move(values)](int32_t index) { SetValue(values[index]); };
    return host.EditChoice(*this, cell, std::move(field));
}

}  // namespace Core::Types
