#include "Model/Base/Optics/Filter.h"

#include "Core/IO/BlockTree.h"
#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Model/Base/Records/FieldVisitor.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"

namespace Model::Base {

namespace {

// Before these, the colour is four bytes of sRGB. Unlike all other colours in files, red is first.
constexpr uint32_t firstVersionWithXyyFilters = 230000006;
constexpr int32_t firstSchemeWithXyyFilters = 2;

constexpr int32_t newestScheme = 2;

FilterColor ReadTaggedColor(ProjectDeserializationContext& context,
                            const Core::IO::BlockTree& element, int32_t scheme) {
    FilterColor color;
    if (scheme >= firstSchemeWithXyyFilters) {
        element.ReadFloatTriple<Core::Types::XyyColor>(context, U"XyyColor", color);
        TaggedFieldReader(context, element).Visit(color.ReferenceTemperature, U"XyyColorRefTemp");
        color.ResetIfInvalid();
    } else if (Core::Types::Color srgb; element.ReadData(context, U"Color", &srgb, sizeof srgb)) {
        color = FilterColor::FromSrgb(srgb);
    }
    return color;
}

}  // namespace

Filter::Filter(Project* project) : CatalogItem(project, NodeType::Filter, 0x100006) {}

void Filter::VisitFrost(FieldVisitor& fields) {
    fields.Visit(HorizontalFrost, U"HorizontalFrost");
    fields.Visit(VerticalFrost, U"VerticalFrost");
}

std::unique_ptr<Filter> Filter::Clone(Project* target) const {
    auto copy = std::make_unique<Filter>(target);
    const Core::Types::Uuid fresh = copy->Identifier;
    FieldCopier fields(*copy, *this);
    copy->VisitCatalogFields(fields, newestScheme);
    copy->Identifier = fresh;
    copy->Color.Edit() = Color;
    copy->VisitFrost(fields);
    return copy;
}

void Filter::Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) {
    FieldWriter fields(writer, context.Version);
    VisitCatalogFields(fields, newestScheme);
    if (context.Version >= firstVersionWithXyyFilters) {
        Color->Serialize(writer);
    } else {
        const Core::Types::Color srgb = Color->ToSrgb();
        writer.Write(&srgb, sizeof srgb);
    }
    VisitFrost(fields);
}

std::unique_ptr<Filter> Filter::Deserialize(ProjectDeserializationContext& context,
                                            Core::IO::StreamReader& reader, Project* project) {
    auto filter = std::make_unique<Filter>(project);
    FieldReader fields(reader, context.Version);
    filter->VisitCatalogFields(fields, newestScheme);
    if (context.Version >= firstVersionWithXyyFilters) {
        filter->Color.Edit() = FilterColor::Deserialize(reader);
    } else {
        Core::Types::Color srgb;
        reader.Read(&srgb, sizeof srgb);
        filter->Color.Edit() = FilterColor::FromSrgb(srgb);
    }
    filter->VisitFrost(fields);
    return context.HasFailedWith(reader) ? nullptr : std::move(filter);
}

std::unique_ptr<Filter> Filter::DeserializeBlockTree(ProjectDeserializationContext& context,
                                                     const Core::IO::BlockTree& element,
                                                     Project* project) {
    if (element.GetName() != U"Filter")
        return nullptr;
    auto filter = std::make_unique<Filter>(project);
    TaggedFieldReader fields(context, element);
    filter->VisitCatalogFields(fields, newestScheme);
    filter->Color.Edit() = ReadTaggedColor(context, element, filter->LibrarySchemeRevision);
    filter->VisitFrost(fields);
    return context.HasFailed() ? nullptr : std::move(filter);
}

bool Filter::Equals(const Filter& other) const {
    const auto isSame = [&](auto member) { return (this->*member).Get() == (other.*member).Get(); };
    const Core::Types::XyyColor &color = Color.Get(), &otherColor = other.Color.Get();
    return isSame(&Filter::Make) && isSame(&Filter::Code) && isSame(&Filter::Name) &&
           isSame(&Filter::PartNo) && isSame(&Filter::Origin) && color == otherColor &&
           isSame(&Filter::HorizontalFrost) && isSame(&Filter::VerticalFrost);
}

}  // namespace Model::Base
