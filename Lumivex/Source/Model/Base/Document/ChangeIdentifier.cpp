/*
 * Replaces a node's identifier and, if asked and the node has a document, records an undo step
 * that holds the previous one.
 */
#include "Model/Base/Document/ChangeIdentifier.h"

#include <memory>
#include <utility>

#include "Model/Base/Document/Document.h"

namespace Model::Base {

using Core::Types::Uuid;

namespace {

class IdentifierStep final : public DocumentUndo::Step {
public:
    explicit IdentifierStep(DocumentNode& node) : node(node), other(node.Identifier) {
        Keep(&node);
    }
    ~IdentifierStep() override { Release(&node); }

    // Swapping leaves the replaced identifier in the step.
    void Undo() override { std::swap(node.Identifier, other); }
    void Repeat() override {}  // the repeated edit brings a new one

private:
    DocumentNode& node;
    Uuid other;
};

}  // namespace

void ChangeIdentifier(DocumentNode& node, const Uuid& identifier, bool recordUndo) {
    // The step copies the identifier on construction, so it must be made before the assignment.
    if (recordUndo && node.GetDocument())
        node.GetDocument()->GetUndo().AddStep(std::make_unique<IdentifierStep>(node));
    node.Identifier = identifier;
}

}  // namespace Model::Base
