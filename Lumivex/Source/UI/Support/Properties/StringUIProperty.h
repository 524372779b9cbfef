#pragma once

#include "Model/Base/Document/DocumentProperty.h"
#include "UI/Support/Properties/UIProperty.h"

namespace UI::Support {

// A text that is typed in its cell, and sorts as people do: 2 before 10.
class StringUIProperty final : public UIProperty {
public:
    using String = Core::Types::String;

    StringUIProperty(String name, Model::Base::DocumentProperty<String>& property,
                     Core::Types::PropertyHandler* handler)
        : UIProperty(std::move(name), property.GetOwner(), {property.GetId()}, handler),
          property(property) {}

    String GetText() const override { return property; }
    int Compare(const Property& other) const override;
    bool BeginEdit(InlineEditingHost& host, const Core::Windows::Rect& cell) override;
    void CopyValueFrom(const UIProperty& other, bool recordUndo) override;
    bool HasEqualValue(const UIProperty& other) const override;

    // To name a node that has just been added is no step of its own.
    void SkipUndoOfNextEdit() { recordsNextEdit = false; }

private:
    Model::Base::DocumentProperty<String>& property;
    bool recordsNextEdit = true;
};

}  // namespace UI::Support
