#include "UI/Support/Properties/UIProperty.h"

#include <algorithm>
#include <span>

#include "Model/Base/Document/Document.h"

namespace UI::Support {

UIProperty::UIProperty(Core::Types::String name, Model::Base::DocumentNode& node,
                       const std::vector<uint32_t>& watchedIds,
                       Core::Types::PropertyHandler* handler)
    : Property(std::move(name), handler),
      document(node.GetDocument()),
      trigger(new Model::Base::DocumentNodePropertiesTrigger(*this, watchedIds)) {
    trigger->Attach(node);
}

void UIProperty::Commit(const std::function<void()>& write) {
    const Model::Base::DocumentWriteTransactionLock lock(document);
    write();
    if (Group)
        Group->PropagateValue(true);
}

UIPropertyGroup::UIPropertyGroup(std::vector<UIProperty*> linked) : entries(std::move(linked)) {
    entries.front()->Group = this;
}

bool UIPropertyGroup::AreValuesEqual() {
    if (!areEqual) {
        areEqual = std::ranges::all_of(entries, [&](const UIProperty* entry) {
            return entry->HasEqualValue(*entries.front());
        });
    }
    return *areEqual;
}

void UIPropertyGroup::PropagateValue(bool recordUndo) {
    for (UIProperty* entry : std::span(entries).subspan(1))
        entry->CopyValueFrom(*entries.front(), recordUndo);
    areEqual = true;
}

}  // namespace UI::Support
