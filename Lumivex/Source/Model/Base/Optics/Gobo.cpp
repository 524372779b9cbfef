#include "Model/Base/Optics/Gobo.h"

#include <initializer_list>
#include <numbers>

#include "Core/IO/BlockTree.h"
#include "Core/IO/ReadBuffer.h"
#include "Core/IO/WriteBuffer.h"
#include "Model/Base/Document/SynchronizeCopies.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/FieldVisitor.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"

namespace Model::Base {

using Core::Types::Ref;
using Table = GoboSegments::Table;

namespace {

constexpr uint32_t firstVersionWithSegments = 2022000005;
constexpr uint32_t firstVersionWithImageFactor = 2022000006;

constexpr int32_t newestScheme = 1;

Table MakeRing(int count, float offset, bool withCentre) {
    Table table;
    if (withCentre)
        table.Append({});
    for (int index = 0; index < count; ++index)
        table.Append({offset, static_cast<float>(2 * std::numbers::pi * index / count)});
    return table;
}

// Facets on one side of the axis, then those on the other.
Table MakeLine(std::initializer_list<float> forwards, std::initializer_list<float> backwards) {
    Table table;
    for (float offset : forwards)
        table.Append({offset, 0});
    for (float offset : backwards)
        table.Append({offset, std::numbers::pi_v<float>});
    return table;
}

Table MakeBuiltInTable(Gobo::Types type) {
    using enum Gobo::Types;
    // clang-format off
    switch (type) {
        case TwoFacets:            return MakeRing(2, 0.35f, false);
        case ThreeFacets:          return MakeRing(3, 0.25f, false);
        case FourFacets:           return MakeRing(4, 0.32f, false);
        case FourFacetsAndCentre:  return MakeRing(4, 0.33f, true);
        case FiveFacetsAndCentre:  return MakeRing(5, 0.3f, true);
        case SixFacets:            return MakeRing(6, 0.45f, false);
        case SixFacetsAndCentre:   return MakeRing(6, 0.3f, true);
        case EightFacets:          return MakeRing(8, 0.55f, false);
        case EightFacetsAndCentre: return MakeRing(8, 0.3f, true);
        case FiveFacetTrail:       return MakeLine({}, {0, 0.5f, 1, 1.5f, 2});
        case FiveFacetsInLine:     return MakeLine({1.4f, 0.7f, 0}, {0.7f, 1.4f});
        case SixFacetsInLine:      return MakeLine({1.75f, 1.05f, 0.35f}, {0.35f, 1.05f, 1.75f});
        default:                   return MakeLine({0.35f}, {});
    }
    // clang-format on
}

Ref<const GoboSegments> ReadSegments(ProjectDeserializationContext& context,
                                     Core::IO::StreamReader& reader) {
    Table table;
    Core::IO::ReadBuffer(context, reader, table);
    for (GoboSegment& segment : table) {
        if (!Core::Types::Composite::Vector3f{segment.Offset, segment.Angle, segment.Scale}
                 .IsFinite())
            segment = {};
    }
    return table.IsEmpty() ? nullptr : new GoboSegments(std::move(table));
}

ImageStore* GetImageStore(Project* project) {
    return project ? project->GetImageStore() : nullptr;
}

}  // namespace

Ref<const GoboSegments> Gobo::CreateBuiltInSegments(Types type) {
    return IsPrism(type) ? new GoboSegments(MakeBuiltInTable(type)) : nullptr;
}

Gobo::Gobo(Project* project) : CatalogItem(project, NodeType::Gobo, 0x110005) {}

void Gobo::NotifyPropertyChanged(PropertyChange change) {
    const auto share = [&](auto property) {
        if (change.id != (this->*property).GetId())
            return;
        SynchronizeCopies(*this, change, [&](Gobo& copy) {
            (copy.*property).Set(this->*property, change.recorded);
        });
    };
    share(&Gobo::Make);
    share(&Gobo::Name);
    share(&Gobo::Type);
    share(&Gobo::Image);
    share(&Gobo::ImageFactor);
    CatalogItem::NotifyPropertyChanged(change);
}

void Gobo::VisitHead(FieldVisitor&& fields) {
    VisitCatalogFields(fields, newestScheme);
    fields.Visit(Type, U"Type");
}

void Gobo::VisitTail(FieldVisitor&& fields) {
    if (fields.GetVersion() >= firstVersionWithImageFactor)
        fields.Visit(ImageFactor);
    fields.Visit(Tags, U"Tags");
}

std::unique_ptr<Gobo> Gobo::Clone(Project* target) const {
    auto copy = std::make_unique<Gobo>(target);
    copy->VisitHead(FieldCopier(*copy, *this));
    copy->VisitTail(FieldCopier(*copy, *this));
    copy->Segments.Edit() = Segments;
    if (Image.Get())
        copy->Image.Edit() = ImageStoredImage::Create(Image.Get(), GetImageStore(target));
    return copy;
}

void Gobo::Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) {
    VisitHead(FieldWriter(writer, context.Version));
    if (context.Version >= firstVersionWithSegments)
        Core::IO::WriteBuffer(writer, Segments.Get() ? Segments.Get()->Entries : Table());
    writer.WriteUInt8(bool(Image.Get()));
    if (Image.Get())
        Image.Get()->Serialize(context, writer);
    VisitTail(FieldWriter(writer, context.Version));
}

std::unique_ptr<Gobo> Gobo::Deserialize(ProjectDeserializationContext& context,
                                        Core::IO::StreamReader& reader, Project* project) {
    auto gobo = std::make_unique<Gobo>(project);
    gobo->VisitHead(FieldReader(reader, context.Version));
    gobo->Segments.Edit() = context.Version >= firstVersionWithSegments
                                ? ReadSegments(context, reader)
                                : CreateBuiltInSegments(gobo->Type);
    if (!context.HasFailed() && reader.ReadUInt8() != 0)
        gobo->Image.Edit() = ImageStoredImage::Deserialize(context, reader, GetImageStore(project));
    gobo->VisitTail(FieldReader(reader, context.Version));
    return context.HasFailedWith(reader) ? nullptr : std::move(gobo);
}

std::unique_ptr<Gobo> Gobo::DeserializeBlockTree(ProjectDeserializationContext& context,
                                                 const Core::IO::BlockTree& element,
                                                 Project* project) {
    if (element.GetName() != U"Gobo")
        return nullptr;
    auto gobo = std::make_unique<Gobo>(project);
    gobo->VisitHead(TaggedFieldReader(context, element));
    gobo->Segments.Edit() = CreateBuiltInSegments(gobo->Type);
    gobo->Image.Edit() =
        ImageStoredImage::DeserializeBlockTree(context, element, U"Image", GetImageStore(project));
    gobo->VisitTail(TaggedFieldReader(context, element));
    return context.HasFailed() ? nullptr : std::move(gobo);
}

}  // namespace Model::Base
