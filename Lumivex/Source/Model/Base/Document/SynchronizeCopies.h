#pragma once

#include <vector>

#include "Model/Base/Document/ChangeIdentifier.h"
#include "Model/Base/Document/Document.h"

namespace Model::Base {

// Restoring it lets copies that were deleted at the time of an edit belong to the others again.
enum class UndoOfIdentifier { Leaves, Restores };

// Carries an edit to the other copies of a node: those of its class and identifier, wherever they
// are in the document. All get one new identifier, as they no longer are what the old one stood
// for. `follow(copy)` makes the edit, with undo if `change.recorded`. False for a change that is
// not this node's to share.
//
// Call it from the node's notification. The class has a `bool Synchronizing`, which keeps a copy
// that follows from leading in turn.
template <typename Node, typename Follow>
bool SynchronizeCopies(Node& edited, PropertyChange change, Follow follow,
                       UndoOfIdentifier undo = UndoOfIdentifier::Leaves) {
    if (change.replayed || edited.Synchronizing || !edited.IsAttached() || !edited.GetDocument())
        return false;
    std::vector<Node*> copies;
    edited.GetDocument()->FindNode([&](DocumentNode& node) {
        if (node.GetType() == edited.GetType() && node.Identifier == edited.Identifier &&
            &node != &edited)
            copies.push_back(static_cast<Node*>(&node));
        return false;
    });
    const bool recordsIdentifier = change.recorded && undo == UndoOfIdentifier::Restores;
    ChangeIdentifier(edited, Core::Types::Uuid::CreateRandom(), recordsIdentifier);
    for (Node* copy : copies) {
        ChangeIdentifier(*copy, edited.Identifier, recordsIdentifier);
        copy->Synchronizing = true;
        follow(*copy);
        copy->Synchronizing = false;
    }
    return true;
}

}  // namespace Model::Base
