#pragma once

#include <cstdint>
#include <functional>

#include "Core/Types/Collections/ValBuffer.h"
#include "Core/Types/Collections/ValPtrMap.h"
#include "Core/Types/Uuid.h"
#include "Model/Base/Document/DocumentNode.h"

namespace Core::IO {
class BlockTree;
class StreamReader;
class StreamWriter;
class StreamingContext;
}  // namespace Core::IO

namespace Model::Base {

class Project;

// Decides about the identifier that a file gives a node: it may change it, and the node takes it
// when the result is true. An empty function takes all as they are.
using IdentifierPolicy = std::function<bool(Core::Types::Uuid& identifier)>;

// Base of the nodes of a project. Its custom properties are blocks of bytes that others have left
// in the project's files; they travel along unseen.
class ProjectItem : public DocumentNode {
public:
    using DocumentNode::DocumentNode;

    Project* GetProject() const;  // null for items of the library

    void Serialize(Core::IO::StreamWriter& writer) const;
    void Deserialize(Core::IO::StreamingContext& context, Core::IO::StreamReader& reader,
                     const IdentifierPolicy& policy);
    void DeserializeBlockTree(Core::IO::StreamingContext& context,
                              const Core::IO::BlockTree& element, const IdentifierPolicy& policy);

    using CustomProperty = Core::Types::Collections::DestructableValBuffer<uint8_t>;
    Core::Types::Collections::ValPtrMap<Core::Types::Uuid, CustomProperty> CustomProperties;

private:
    void TakeIdentifier(Core::Types::Uuid stored, const IdentifierPolicy& policy);
};

}  // namespace Model::Base
