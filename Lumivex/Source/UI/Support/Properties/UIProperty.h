#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "Core/Types/Property.h"
#include "Core/Types/Ref.h"
#include "Model/Base/Document/DocumentTrigger.h"

namespace UI::Support {

class UIPropertyGroup;

// A cell of a table that shows and edits a property of a node. It keeps no value: it tells its
// handlers of every change in the document, and each edit is one step of the history. It goes
// before its node does. For nodes that change on the main thread only.
class UIProperty : public Core::Types::Property, private Model::Base::DocumentTriggerHandler {
public:
    // The other one is of the same class.
    virtual void CopyValueFrom(const UIProperty& other, bool recordUndo) = 0;
    virtual bool HasEqualValue(const UIProperty& other) const = 0;

    UIPropertyGroup* Group = nullptr;  // while this cell stands for those of further nodes

protected:
    UIProperty(Core::Types::String name, Model::Base::DocumentNode& node,
               const std::vector<uint32_t>& watchedIds, Core::Types::PropertyHandler* handler);

    // One transaction, in which the rest of the group takes what has been written.
    void Commit(const std::function<void()>& write);

private:
    void Fire(Model::Base::DocumentTrigger&, bool) override { TellHandlers(); }

    Model::Base::Document* const document;
    const Core::Types::Ref<Model::Base::DocumentTrigger> trigger;
};

// Lets one cell stand for the same property of several nodes. Its maker calls Invalidate when any
// of them has changed.
class UIPropertyGroup {
public:
    // The first is the one that is shown and edited. All outlive the group.
    explicit UIPropertyGroup(std::vector<UIProperty*> entries);
    ~UIPropertyGroup() { entries.front()->Group = nullptr; }
    UIPropertyGroup(const UIPropertyGroup&) = delete;

    bool AreValuesEqual();
    void Invalidate() { areEqual.reset(); }
    void PropagateValue(bool recordUndo);  // from the first to all others

private:
    const std::vector<UIProperty*> entries;
    std::optional<bool> areEqual;
};

}  // namespace UI::Support
