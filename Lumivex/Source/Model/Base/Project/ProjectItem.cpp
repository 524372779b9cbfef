#include "Model/Base/Project/ProjectItem.h"

#include <algorithm>
#include <memory>
#include <utility>

#include "Core/IO/BlockTree.h"
#include "Core/IO/ReadBuffer.h"
#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Model/Base/Project/Project.h"

namespace Model::Base {

Project* ProjectItem::GetProject() const {
    return static_cast<Project*>(GetDocument());
}

void ProjectItem::Serialize(Core::IO::StreamWriter& writer) const {
    writer.WriteUuid(Identifier);
    uint32_t left = std::min<uint32_t>(CustomProperties.GetCount(), 0xFFFF);
    writer.WriteUInt16(static_cast<uint16_t>(left));
    for (const auto* pair : CustomProperties) {
        if (left-- == 0)
            break;
        writer.WriteUuid(pair->key);
        writer.WriteUInt32(pair->value->GetCount());
        if (!pair->value->IsEmpty())
            writer.Write(pair->value->GetData(), pair->value->GetCount());
    }
}

void ProjectItem::Deserialize(Core::IO::StreamingContext& context, Core::IO::StreamReader& reader,
                              const IdentifierPolicy& policy) {
    TakeIdentifier(reader.ReadUuid(), policy);
    for (uint32_t left = reader.ReadUInt16(); left > 0 && !reader.HasFailed(); --left) {
        const Core::Types::Uuid key = reader.ReadUuid();
        auto data = std::make_unique<CustomProperty>();
        Core::IO::ReadBuffer(context, reader, *data);
        CustomProperties.Add(key, std::move(data));
    }
}

void ProjectItem::DeserializeBlockTree(Core::IO::StreamingContext& context,
                                       const Core::IO::BlockTree& element,
                                       const IdentifierPolicy& policy) {
    Core::Types::Uuid stored;
    element.ReadUuid(context, U"Identifier", stored);
    TakeIdentifier(stored, policy);
    element.ForEachChildNamed(U"CustomProperty", [&](const Core::IO::BlockTree& child) {
        Core::Types::Uuid key;
        child.ReadUuid(context, U"Key", key);
        auto data = std::make_unique<CustomProperty>();
        if (child.ReadArray(U"Data", *data) && !data->IsEmpty())
            CustomProperties.Add(key, std::move(data));
        return true;
    });
}

void ProjectItem::TakeIdentifier(Core::Types::Uuid stored, const IdentifierPolicy& policy) {
    if (!stored.IsNil() && (!policy || policy(stored)))
        Identifier = stored;
}

}  // namespace Model::Base
