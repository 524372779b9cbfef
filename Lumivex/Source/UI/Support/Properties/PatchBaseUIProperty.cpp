#include "UI/Support/Properties/PatchBaseUIProperty.h"

#include "Model/Base/Project/Project.h"

namespace UI::Support {

using Model::Base::DmxUniverse;

PatchBaseUIProperty::PatchBaseUIProperty(String name, DmxUniverse& universe,
                                         Core::Types::PropertyHandler* handler)
    : ComboBoxUIProperty(std::move(name), universe,
                         {universe.PatchBase.GetId(), universe.PatchStyle.GetId()}, handler),
      universe(universe) {}

Core::Types::String PatchBaseUIProperty::GetText() const {
    return DmxUniverse::FormatPatchBase(universe.PatchBase, universe.PatchStyle);
}

int PatchBaseUIProperty::Compare(const Property& other) const {
    return int(GetValue() > GetValueOf(other)) - int(GetValue() < GetValueOf(other));
}

int32_t PatchBaseUIProperty::GetValue() const {
    return universe.PatchBase;
}

void PatchBaseUIProperty::SetValue(const int32_t& number, bool recordUndo) {
    universe.PatchBase.Set(number, recordUndo);
}

std::vector<PatchBaseUIProperty::Choice> PatchBaseUIProperty::GetChoices() const {
    const auto count = int32_t(universe.GetProject()->DmxUniverses.GetCount());
    std::vector<Choice> choices;
    for (int32_t number = 1; number <= count; ++number)
        choices.push_back({DmxUniverse::FormatPatchBase(number, universe.PatchStyle), number});
    if (GetValue() > count)
        choices.push_back({GetText(), GetValue()});
    return choices;
}

}  // namespace UI::Support
