#pragma once

#include "UI/Support/Properties/ComboBoxUIProperty.h"

namespace Model::Base {
class DmxUniverse;
}

namespace UI::Support {

// The number of a universe, shown as the addresses that go with it. There are as many to choose
// from as the project has universes.
class PatchBaseUIProperty final : public ComboBoxUIProperty<int32_t> {
public:
    PatchBaseUIProperty(String name, Model::Base::DmxUniverse& universe,
                        Core::Types::PropertyHandler* handler);

    String GetText() const override;
    int Compare(const Property& other) const override;
    int32_t GetValue() const override;
    void SetValue(const int32_t& number, bool recordUndo) override;
    std::vector<Choice> GetChoices() const override;

private:
    Model::Base::DmxUniverse& universe;
};

}  // namespace UI::Support
