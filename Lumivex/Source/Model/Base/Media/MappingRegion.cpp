#include "Model/Base/Media/MappingRegion.h"

#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/FieldVisitor.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"

namespace Model::Base {

MappingRegion::MappingRegion(Project* project) : ProjectItem(project, NodeType::MappingRegion) {}

std::optional<MappingRegion::Rectangle> MappingRegion::GetNormalizedRectangle() const {
    const auto fits = [](int64_t offset, int64_t size, int64_t resolution) {
        return offset >= 0 && size > 0 && offset + size <= resolution;
    };
    if (!fits(XOffset, Width, ResolutionWidth) || !fits(YOffset, Height, ResolutionHeight))
        return std::nullopt;
    const float pixelWidth = 1.0f / float(ResolutionWidth);
    const float pixelHeight = 1.0f / float(ResolutionHeight);
    return Rectangle{float(XOffset) * pixelWidth, float(YOffset) * pixelHeight,
                     float(XOffset + Width) * pixelWidth, float(YOffset + Height) * pixelHeight};
}

void MappingRegion::VisitFields(FieldVisitor&& fields) {
    fields.Visit(Name);
    for (auto* number : {&ResolutionWidth, &ResolutionHeight, &XOffset, &YOffset, &Width, &Height})
        fields.Visit(*number);
}

void MappingRegion::Serialize(ProjectSerializationContext& context,
                              Core::IO::StreamWriter& writer) {
    ProjectItem::Serialize(writer);
    VisitFields(FieldWriter(writer, context.Version));
}

std::unique_ptr<MappingRegion> MappingRegion::Deserialize(ProjectDeserializationContext& context,
                                                          Core::IO::StreamReader& reader,
                                                          Project* project) {
    auto region = std::make_unique<MappingRegion>(project);
    region->ProjectItem::Deserialize(context, reader, {});
    region->VisitFields(FieldReader(reader, context.Version));
    return context.HasFailedWith(reader) ? nullptr : std::move(region);
}

}  // namespace Model::Base
