#pragma once

#include <algorithm>

#include "UI/Support/Properties/UIProperty.h"

namespace UI::Support {

// A value that is chosen from a list, which is made when it drops down. Sorts by its text.
template <typename T>
class ComboBoxUIProperty : public UIProperty {
public:
    using String = Core::Types::String;
    struct Choice {
        String Text;
        T Value;
    };

    virtual T GetValue() const = 0;
    virtual void SetValue(const T& value, bool recordUndo) = 0;
    virtual std::vector<Choice> GetChoices() const = 0;

    int Compare(const Property& other) const override { return GetText().Compare(other.GetText()); }

    bool BeginEdit(InlineEditingHost& host, const Core::Windows::Rect& cell) override {
        std::vector<Choice> choices = GetChoices();
        InlineEditingHost::ChoiceField field{.selected = -1};
        for (const Choice& choice : choices)
            field.texts.push_back(choice.Text);
        if (const auto current = std::ranges::find(choices, GetValue(), &Choice::Value);
            current != choices.end())
            field.selected = int32_t(current - choices.begin());
        field.commit = [this, choices = std::move(choices)](int32_t index) {
            Commit([&] { SetValue(choices[index].Value, true); });
        };
        return host.EditChoice(*this, cell, std::move(field));
    }

    void CopyValueFrom(const UIProperty& other, bool recordUndo) override {
        SetValue(GetValueOf(other), recordUndo);
    }
    bool HasEqualValue(const UIProperty& other) const override {
        return GetValue() == GetValueOf(other);
    }

protected:
    using UIProperty::UIProperty;

    static T GetValueOf(const Property& other) {
        return static_cast<const ComboBoxUIProperty&>(other).GetValue();
    }
};

}  // namespace UI::Support
