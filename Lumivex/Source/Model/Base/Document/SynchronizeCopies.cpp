/*
 * Sets a node's identifier and, on request, adds an undo step that swaps the old one back.
 */
#include "Model/Base/Document/SynchronizeCopies.h"

#include <memory>
#include <utility>

namespace Model::Base {

using Core::Types::Uuid;

namespace {

class IdentifierStep final : public DocumentUndo::Step {
public:
    explicit IdentifierStep(DocumentNode& node) : node(node), other(node.Identifier) {
        Keep(&node);
    }
    ~IdentifierStep() override { Release(&node); }

    // The swap leaves the replaced identifier in the step, so the inherited Redo can call this
    // too.
    void Undo() override { std::swap(node.Identifier, other); }
    void Repeat() override {}  // the repeated edit brings an identifier of its own

private:
    DocumentNode& node;
    Uuid other;
};

}  // namespace

void SetIdentifier(DocumentNode& node, const Uuid& identifier, bool recordUndo) {
    // The step comes before the assignment because its constructor copies the present identifier.
    if (recordUndo && node.GetDocument())
        node.GetDocument()->GetUndo().AddStep(std::make_unique<IdentifierStep>(node));
    node.Identifier = identifier;
}

}  // namespace Model::Base
