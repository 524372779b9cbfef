#include "Model/Base/Views/CameraPositionCatalog.h"

#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"

namespace Model::Base {

CameraPositionCatalog::CameraPositionCatalog(Project* project)
    : ProjectItem(project, NodeType::CameraPositionCatalog) {}

void CameraPositionCatalog::Serialize(ProjectSerializationContext& context,
                                      Core::IO::StreamWriter& writer) {
    ProjectItem::Serialize(writer);
    writer.WriteString(Name);
    writer.WriteUInt32(uint32_t(DMXControlSlot.Get()));
    writer.WriteUInt32(Positions.GetCount());
    for (CameraPosition* position : Positions)
        position->Serialize(context, writer);
}

std::unique_ptr<CameraPositionCatalog> CameraPositionCatalog::Deserialize(
    ProjectDeserializationContext& context, Core::IO::StreamReader& reader, Project* project) {
    auto catalog = std::make_unique<CameraPositionCatalog>(project);
    catalog->ProjectItem::Deserialize(context, reader, {});
    catalog->Name.Edit() = reader.ReadString();
    catalog->DMXControlSlot.Edit() = int32_t(reader.ReadUInt32());
    for (uint32_t left = reader.ReadUInt32(); left > 0 && !context.HasFailedWith(reader); --left) {
        if (auto position = CameraPosition::Deserialize(context, reader, project))
            catalog->Positions.AddWithoutUndo(std::move(position));
    }
    return context.HasFailedWith(reader) ? nullptr : std::move(catalog);
}

}  // namespace Model::Base
