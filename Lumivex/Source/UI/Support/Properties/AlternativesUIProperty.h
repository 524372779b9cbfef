#pragma once

#include "Model/Base/Document/DocumentProperty.h"
#include "UI/Support/Properties/ComboBoxUIProperty.h"

namespace UI::Support {

// One of a few values that each have a text. The cell is empty for any other.
template <typename T>
class AlternativesUIProperty final : public ComboBoxUIProperty<T> {
public:
    using String = Core::Types::String;
    using Choice = typename ComboBoxUIProperty<T>::Choice;

    AlternativesUIProperty(String name, Model::Base::DocumentProperty<T>& property,
                           Core::Types::PropertyHandler* handler)
        : ComboBoxUIProperty<T>(std::move(name), property.GetOwner(), {property.GetId()}, handler),
          property(property) {}

    void AddAlternative(String text, T value) { alternatives.push_back({std::move(text), value}); }

    String GetText() const override {
        const auto found = std::ranges::find(alternatives, GetValue(), &Choice::Value);
        return found == alternatives.end() ? nullptr : found->Text;
    }
    T GetValue() const override { return property; }
    void SetValue(const T& value, bool recordUndo) override { property.Set(value, recordUndo); }
    std::vector<Choice> GetChoices() const override { return alternatives; }

private:
    Model::Base::DocumentProperty<T>& property;
    std::vector<Choice> alternatives;
};

}  // namespace UI::Support
