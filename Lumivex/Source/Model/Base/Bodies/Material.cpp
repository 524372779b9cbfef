#include "Model/Base/Bodies/Material.h"

#include <type_traits>

#include "Core/IO/BlockTree.h"
#include "Core/IO/StreamReader.h"
#include "Model/Base/Document/SynchronizeCopies.h"
#include "Model/Base/Media/TextureGenerator.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/FieldVisitor.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"

namespace Model::Base {

using Core::Types::Color;
using Core::Types::String;
using Core::Types::Uuid;

namespace {

constexpr uint32_t firstVersionWithLibraryLink = 220000021;
constexpr uint32_t firstVersionWithGenerator = 230000014;
constexpr uint32_t firstVersionWithSurfaceMaps = 2021000010;
constexpr uint32_t firstVersionWithSurfaceOptions = 2021000011;
constexpr uint32_t firstVersionWithRoughnessMap = 2021000017;
constexpr uint32_t firstVersionWithNormalFlip = 2021000018;
// Before, a surface that glowed did so with the texture of its base colour.
constexpr uint32_t firstVersionWithIndependentEmission = 2024000019;

constexpr uint32_t recognizedLibraryScheme = 1;
constexpr float selfIlluminatedLuminance = 3000;

// Calls the function with a pointer to each member that copies have in common, but the generator.
template <typename Function>
void ForEachValue(Function function) {
    using M = Material;
    [&](auto... members) {
        (function(members), ...);
    }(&M::Name, &M::Width, &M::Height, &M::BaseColor, &M::BaseColorTexture, &M::AlphaMode,
      &M::AlphaCutoff, &M::Metallic, &M::MetallicTexture, &M::Roughness, &M::RoughnessTexture,
      &M::NormalTexture, &M::NormalScale, &M::NormalYFlip, &M::OcclusionTexture,
      &M::OcclusionStrength, &M::Luminance, &M::EmissiveColor, &M::EmissiveTexture, &M::VideoStream,
      &M::Fluorescence, &M::FluorescenceTexture, &M::Transparency, &M::Backprojection, &M::Tint,
      &M::Frost, &M::DoubleSided, &M::Forwardise);
}

TextureGenerator* FindGenerator(const Project* project, const Uuid& identifier) {
    return project ? project->TextureGenerators.FindByIdentifier(identifier) : nullptr;
}

// All copies hear of an edit of their generator. One of them is enough to tell the others.
bool IsFirstCopyToHear(const Material& material, const DocumentNode& generator) {
    const DocumentNode* first = nullptr;
    generator.EnumerateReferrers([&](DocumentNode& referrer, uint32_t) {
        if (!first && referrer.Identifier == material.Identifier)
            first = &referrer;
    });
    return first == &material;
}

void EmitBaseTextureIfLuminous(Material& material) {
    if (material.Luminance > 0 && !material.EmissiveTexture.Get())
        material.EmissiveTexture.Edit() = material.BaseColorTexture;
}

// Older files hold the smoothness, its opposite.
void VisitSmoothness(FieldVisitor& fields, float& roughness) {
    const float before = 1 - roughness;
    float smoothness = before;
    fields.Visit(smoothness, U"Smoothness");
    if (smoothness != before)
        roughness = 1 - smoothness;
}

}  // namespace

Material::Material(Project* project) : ProjectItem(project, NodeType::Material) {}

void Material::Attach(DocumentNode* newParent, bool replayed, bool silent) {
    ProjectItem::Attach(newParent, replayed, silent);
    RefreshMediaStream();
}

void Material::Detach(bool replayed) {
    ProjectItem::Detach(replayed);
    RefreshMediaStream();
}

void Material::RefreshMediaStream() {
    const Project* project = GetProject();
    Broker.Follow(project && IsAttached() ? project->Network : nullptr, VideoStream);
}

void Material::NotifyPropertyChanged(PropertyChange change) {
    const bool isEdit =
        IsAttached() && change.id >= Name.GetId() && change.id <= Forwardise.GetId();
    if (isEdit)
        ShareEdit(change);
    if (change.id == VideoStream.GetId())
        RefreshMediaStream();
    ProjectItem::NotifyPropertyChanged(change);
    if (isEdit && change.id != Name.GetId())
        NotifyPropertyChanged(change.WithId(appearanceChanged));
}

void Material::NotifyReferencedNodeChanged(DocumentNode& node, PropertyChange change) {
    const Base::TextureGenerator* generator = TextureGenerator.Get();
    if (generator && change.id >= generator->Columns.GetId() &&
        change.id <= generator->PatchMode.GetId() && IsFirstCopyToHear(*this, node))
        ShareEdit(change);
    ProjectItem::NotifyReferencedNodeChanged(node, change);
}

void Material::ShareEdit(PropertyChange change) {
    const auto unlink = [&](Material& material) {
        if (material.Library.Get() != LibraryLink())
            material.Library.Set({}, change.recorded);
    };
    const auto follow = [&](Material& copy) {
        unlink(copy);
        if (change.id == TextureGenerator.GetId())
            copy.TextureGenerator.Set(TextureGenerator.Get(), change.recorded);
        ForEachValue([&](auto member) {
            if (change.id == (this->*member).GetId())
                (copy.*member).Set(this->*member, change.recorded);
        });
    };
    if (SynchronizeCopies(*this, change, follow, UndoOfIdentifier::Restores))
        unlink(*this);
}

std::unique_ptr<Material> Material::Clone(Project* target, bool renewIdentity) const {
    auto copy = std::make_unique<Material>(target);
    ImageStore* const store = target ? target->GetImageStore() : nullptr;
    ForEachValue([&](auto member) {
        auto& value = ((*copy).*member).Edit();
        value = this->*member;
        if constexpr (std::is_same_v<decltype(value), Texture&>)
            value = ImageStoredImageData::Create(value, store);
    });
    if (renewIdentity)
        return copy;
    copy->Identifier = Identifier;
    copy->Library.Edit() = Library;
    copy->LibrarySchemeRevisionRecognizedAtSave = LibrarySchemeRevisionRecognizedAtSave;
    if (Base::TextureGenerator* const generator = TextureGenerator.Get()) {
        const bool staysAtHome = target && target == GetProject();
        copy->TextureGenerator.Set(
            staysAtHome ? generator : FindGenerator(target, generator->Identifier), false);
    }
    return copy;
}

void Material::VisitLibraryLink(FieldVisitor& fields) {
    auto& [identifier, revision, schemeRevision] = Library.Edit();
    fields.VisitLibraryLink(identifier, revision, schemeRevision,
                            LibrarySchemeRevisionRecognizedAtSave, recognizedLibraryScheme);
}

// Of live pictures: the generator and the stream.
void Material::VisitSources(FieldVisitor& fields) {
    if (fields.GetVersion() >= firstVersionWithGenerator) {
        Uuid generator = TextureGenerator ? TextureGenerator->Identifier : Uuid();
        fields.Visit(generator);
        if (fields.IsReading())
            TextureGenerator.Set(FindGenerator(GetProject(), generator), false);
    }
    String noStream = U"";
    const bool writesNone = !fields.IsReading() && VideoStream->Name.IsEmpty();
    fields.Visit(writesNone ? noStream : VideoStream.Edit().Name);
}

void Material::VisitFields(FieldVisitor&& fields,
                           const std::function<void(Texture&)>& visitTexture) {
    const uint32_t version = fields.GetVersion();
    const auto visitSince = [&](uint32_t firstVersion, auto& property) {
        if (version < firstVersion)
            return;
        if constexpr (std::is_same_v<decltype(property.Edit()), Texture&>)
            visitTexture(property.Edit());
        else
            fields.Visit(property);
    };
    // Older programs find what glows in the place of the base colour's texture.
    const bool swapsTextures = version < firstVersionWithIndependentEmission &&
                               !fields.IsReading() && Luminance > 0 && !BaseColorTexture.Get();

    if (version >= firstVersionWithLibraryLink)
        VisitLibraryLink(fields);
    fields.Visit(Name);
    BaseColor.Edit().VisitFields(fields);
    visitTexture((swapsTextures ? EmissiveTexture : BaseColorTexture).Edit());
    VisitSources(fields);
    visitSince(firstVersionWithSurfaceOptions, AlphaMode);
    visitSince(firstVersionWithSurfaceOptions, AlphaCutoff);
    fields.Visit(Width);
    fields.Visit(Height);
    if (version >= firstVersionWithSurfaceMaps)
        fields.Visit(Roughness);
    else
        VisitSmoothness(fields, Roughness.Edit());
    visitSince(firstVersionWithRoughnessMap, RoughnessTexture);
    fields.Visit(Metallic);
    visitSince(firstVersionWithSurfaceMaps, MetallicTexture);
    visitSince(firstVersionWithSurfaceMaps, NormalTexture);
    visitSince(firstVersionWithSurfaceOptions, NormalScale);
    visitSince(firstVersionWithNormalFlip, NormalYFlip);
    visitSince(firstVersionWithSurfaceMaps, OcclusionTexture);
    visitSince(firstVersionWithSurfaceOptions, OcclusionStrength);
    fields.Visit(Luminance);
    if (version >= firstVersionWithSurfaceMaps) {
        EmissiveColor.Edit().VisitFields(fields);
        visitTexture((swapsTextures ? BaseColorTexture : EmissiveTexture).Edit());
    }
    visitSince(firstVersionWithSurfaceOptions, Fluorescence);
    visitSince(firstVersionWithSurfaceOptions, FluorescenceTexture);
    fields.Visit(Transparency);
    visitSince(firstVersionWithSurfaceOptions, Backprojection);
    fields.Visit(Tint);
    fields.Visit(Frost);
    visitSince(firstVersionWithSurfaceOptions, DoubleSided);
    visitSince(firstVersionWithSurfaceOptions, Forwardise);
}

void Material::Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) {
    ProjectItem::Serialize(writer);
    VisitFields(FieldWriter(writer, context.Version), [&](const Texture& texture) {
        writer.WriteUInt8(bool(texture));
        if (texture)
            texture->Serialize(context, writer);
    });
}

std::unique_ptr<Material> Material::Deserialize(ProjectDeserializationContext& context,
                                                Core::IO::StreamReader& reader, Project* project) {
    auto material = std::make_unique<Material>(project);
    ImageStore* const store = project ? project->GetImageStore() : nullptr;
    material->ProjectItem::Deserialize(context, reader, {});
    material->VisitFields(FieldReader(reader, context.Version), [&](Texture& texture) {
        if (reader.ReadUInt8() != 0)
            texture = ImageStoredImageData::Deserialize(context, reader, store);
    });
    if (material->AlphaMode > AlphaModes::Mask)
        material->AlphaMode.Edit() = AlphaModes::Opaque;
    if (context.Version < firstVersionWithSurfaceMaps)
        material->EmissiveColor.Edit() = material->BaseColor;
    if (context.Version < firstVersionWithRoughnessMap)
        material->RoughnessTexture.Edit() = material->MetallicTexture;
    if (context.Version < firstVersionWithIndependentEmission)
        EmitBaseTextureIfLuminous(*material);
    return context.HasFailedWith(reader) ? nullptr : std::move(material);
}

std::unique_ptr<Material> Material::DeserializeBlockTree(ProjectDeserializationContext& context,
                                                         const Core::IO::BlockTree& element,
                                                         Project* project) {
    if (element.GetName() != U"Material")
        return nullptr;
    auto material = std::make_unique<Material>(project);
    material->ProjectItem::DeserializeBlockTree(context, element, {});
    TaggedFieldReader fields(context, element);
    material->VisitLibraryLink(fields);
    bool isSelfIlluminated = false;
    fields.Visit(isSelfIlluminated, U"SelfIlluminated");
    if (isSelfIlluminated)
        material->Luminance.Edit() = selfIlluminatedLuminance;
    fields.Visit(material->Name, U"Name");
    // Red comes first, unlike in the colours of other elements.
    if (Color color; element.ReadData(context, U"BaseColor", &color, sizeof color))
        material->BaseColor.Edit() = MaterialColor::FromRgb(color);
    material->BaseColorTexture.Edit() = ImageStoredImageData::DeserializeBlockTree(
        context, element, U"Image", project ? project->GetImageStore() : nullptr);
    fields.Visit(material->VideoStream.Edit().Name, U"VideoStream");
    fields.Visit(material->Width, U"Width");
    fields.Visit(material->Height, U"Height");
    VisitSmoothness(fields, material->Roughness.Edit());
    fields.Visit(material->Metallic, U"Metallic");
    fields.Visit(material->Luminance, U"Luminance");
    fields.Visit(material->Transparency, U"Transparency");
    material->EmissiveColor.Edit() = material->BaseColor;
    EmitBaseTextureIfLuminous(*material);
    return context.HasFailed() ? nullptr : std::move(material);
}

}  // namespace Model::Base
