#pragma once

#include <vector>

#include "Model/Base/Document/Document.h"

namespace Model::Base {

// Carries an edit to the other copies of a node: those of its class and identifier, wherever they
// are in the document. All get one new identifier, as they no longer are what the old one stood
// for; undo leaves that. `follow(copy)` makes the edit, with undo if `change.recorded`.
//
// Call it from the node's notification. The class has a `bool Synchronizing`, which keeps a copy
// that follows from leading in turn.
template <typename Node, typename Follow>
void SynchronizeCopies(Node& edited, PropertyChange change, Follow follow) {
    if (change.replayed || edited.Synchronizing || !edited.IsAttached() || !edited.GetDocument())
        return;
    std::vector<Node*> copies;
    edited.GetDocument()->FindNode([&](DocumentNode& node) {
        if (node.GetType() == edited.GetType() && node.Identifier == edited.Identifier &&
            &node != &edited)
            copies.push_back(static_cast<Node*>(&node));
        return false;
    });
    edited.Identifier = Core::Types::Uuid::CreateRandom();
    for (Node* copy : copies) {
        copy->Identifier = edited.Identifier;
        copy->Synchronizing = true;
        follow(*copy);
        copy->Synchronizing = false;
    }
}

}  // namespace Model::Base
