/*
 * Keeps the copies of a material alike and moves materials to and from files. An edit of an
 * attached material passes from NotifyPropertyChanged to ShareEdit, which hands the new value to
 * the copies and ends their library links. Clone makes such copies, or independent materials.
 * VisitRecord describes the record once for both reading and writing, with the version deciding
 * which fields take part; CompleteOlder then fills in what older records lack. Tagged elements
 * take a path of their own, ReadTagged.
 */
#include "Model/Base/Bodies/Material.h"

#include <type_traits>

#include "Core/IO/BlockTree.h"
#include "Model/Base/Document/SynchronizeCopies.h"
#include "Model/Base/Media/TextureGenerator.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/RecordVisitor.h"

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
    // The members differ in type, so they travel as a parameter pack, and the fold calls the
    // function for one after the other. A new property missing from this list would be neither
    // cloned nor shared with copies. The generator stays out because it is a node of a project,
    // which Clone has to look up in the target.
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
    // The copies are told apart by address, since their identifiers are equal. The others find a
    // different first referrer and stay quiet, so one edit of the generator is shared once.
    const DocumentNode* first = nullptr;
    generator.EnumerateReferrers([&](DocumentNode& referrer, uint32_t) {
        if (!first && referrer.Identifier == material.Identifier)
            first = &referrer;
    });
    return first == &material;
}

// A texture that already glows is kept. Needs the luminance and both textures to have been read.
void EmitBaseTextureIfLuminous(Material& material) {
    if (material.Luminance > 0 && !material.EmissiveTexture.Get())
        material.EmissiveTexture.Edit() = material.BaseColorTexture;
}

// Older files hold the smoothness, its opposite.
void VisitSmoothness(RecordVisitor& fields, float& roughness) {
    // The roughness changes just when the visit has changed the smoothness, because 1 - (1 - r)
    // may miss r by rounding: 0.1 would come back as about 0.10000002. Writing, or reading an
    // element without the field, thus leaves it exact.
    const float before = 1 - roughness;
    float smoothness = before;
    fields.Visit(smoothness, U"Smoothness");
    if (smoothness != before)
        roughness = 1 - smoothness;
}

}  // namespace

Material::Material(Project* project) : RecordedItem(project, NodeType::Material) {}

// The base class goes first, here and in Detach, as RefreshMediaStream asks whether the material
// is attached.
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
    // Without a project or while detached, the broker gets null instead of a network.
    Broker.Follow(project && IsAttached() ? project->Network : nullptr, VideoStream);
}

void Material::NotifyPropertyChanged(PropertyChange change) {
    // The library link is in neither test, so that ending it is not taken for another edit to
    // share.
    bool isOfCopies = change.IsOneOf(TextureGenerator);
    ForEachValue([&](auto member) { isOfCopies |= change.IsOneOf(this->*member); });
    const bool isEdit = IsAttached() && isOfCopies;
    if (isEdit)
        ShareEdit(change);
    // Also for a detached material, unlike the sharing above.
    if (change.id == VideoStream.GetId())
        RefreshMediaStream();
    ProjectItem::NotifyPropertyChanged(change);
    // Calls itself once more with an id that belongs to no property, so the second call shares
    // nothing and goes no deeper. A new name does not alter the look and is left out.
    if (isEdit && change.id != Name.GetId())
        NotifyPropertyChanged(change.WithId(appearanceChanged));
}

void Material::NotifyReferencedNodeChanged(DocumentNode& node, PropertyChange change) {
    const Base::TextureGenerator* generator = TextureGenerator.Get();
    // These are the generator's properties that count as an edit of the material. The copies refer
    // to the generator itself, so there is no value to hand over; ShareEdit is called for the rest
    // of its work, such as ending the library links.
    if (generator &&
        change.IsOneOf(generator->Columns, generator->Rows, generator->Width, generator->Height,
                       generator->LEDDiameter, generator->LEDCount, generator->CellCount,
                       generator->Patch, generator->PatchMode) &&
        IsFirstCopyToHear(*this, node))
        ShareEdit(change);
    ProjectItem::NotifyReferencedNodeChanged(node, change);
}

// Passes on change.recorded, so that what happens to the copies is recorded just when the edit
// itself is.
void Material::ShareEdit(PropertyChange change) {
    const auto unlink = [&](Material& material) {
        // Without the test, a material that has no link would still get a change for every edit.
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
    // This material holds the new value already and has just its link to lose, provided that
    // SynchronizeCopies reports success.
    if (SynchronizeCopies(*this, change, follow, UndoOfIdentifier::Restores))
        unlink(*this);
}

// Without a target the copy belongs to no project, its textures are created without a store, and
// it has no generator.
std::unique_ptr<Material> Material::Clone(Project* target, bool renewIdentity) const {
    auto copy = std::make_unique<Material>(target);
    ImageStore* const store = target ? target->GetImageStore() : nullptr;
    ForEachValue([&](auto member) {
        auto& value = ((*copy).*member).Edit();
        value = this->*member;
        // Textures are the one type that is bound to a store, so they are created anew for that of
        // the target.
        if constexpr (std::is_same_v<decltype(value), Texture&>)
            value = ImageStoredImageData::Create(value, store);
    });
    if (renewIdentity)
        return copy;
    copy->Identifier = Identifier;
    copy->Library.Edit() = Library;
    copy->LibrarySchemeRevisionRecognizedAtSave = LibrarySchemeRevisionRecognizedAtSave;
    if (Base::TextureGenerator* const generator = TextureGenerator.Get()) {
        // Within one project the generator is the same node. Elsewhere the one with the same
        // identifier takes its place, or none if the target lacks it.
        const bool staysAtHome = target && target == GetProject();
        copy->TextureGenerator.Set(
            staysAtHome ? generator : FindGenerator(target, generator->Identifier), false);
    }
    return copy;
}

void Material::VisitLibraryLink(RecordVisitor& record) {
    // The names refer to the fields of the link itself, so reading fills it in place.
    auto& [identifier, revision, schemeRevision] = Library.Edit();
    record.VisitLibraryLink(identifier, revision, schemeRevision,
                            LibrarySchemeRevisionRecognizedAtSave, recognizedLibraryScheme);
}

// Of live pictures: the generator and the stream.
void Material::VisitSources(RecordVisitor& record) {
    // The record holds the generator's identifier, nil for none. Reading looks it up at once, so
    // the project must already list its generators, or the reference ends up null.
    if (record.Has(firstVersionWithGenerator)) {
        Uuid generator = TextureGenerator ? TextureGenerator->Identifier : Uuid();
        record.Visit(generator);
        if (record.SetsValues())
            TextureGenerator.Set(FindGenerator(GetProject(), generator), false);
    }
    String noStream = U"";
    const bool writesNone = record.IsWriting() && VideoStream->Name.IsEmpty();
    record.Visit(writesNone ? noStream : VideoStream.Edit().Name);
}

// The order of the visits is the layout of the record. A new field needs a version constant and a
// test for it, or older records would be read out of step.
void Material::VisitRecord(RecordVisitor& record) {
    record.VisitItem(*this);
    if (record.IsTagged())
        return ReadTagged(record);
    // A field that the record's version lacks is skipped and keeps its value, on reading a new
    // material the default.
    const auto visitSince = [&](uint32_t firstVersion, auto& property) {
        if (!record.Has(firstVersion))
            return;
        if constexpr (std::is_same_v<decltype(property.Edit()), Texture&>)
            record.VisitImage(property);
        else
            record.Visit(property);
    };
    // Older programs find what glows in the place of the base colour's texture.
    const bool swapsTextures = !record.Has(firstVersionWithIndependentEmission) &&
                               record.IsWriting() && Luminance > 0 && !BaseColorTexture.Get();

    if (record.Has(firstVersionWithLibraryLink))
        VisitLibraryLink(record);
    record.Visit(Name);
    BaseColor.Edit().VisitFields(record);
    // A glowing material with just an emissive texture writes that one here and the empty base
    // texture in the emissive place further down. When such a record is read,
    // EmitBaseTextureIfLuminous lets the texture glow again.
    record.VisitImage(swapsTextures ? EmissiveTexture : BaseColorTexture);
    VisitSources(record);
    visitSince(firstVersionWithSurfaceOptions, AlphaMode);
    visitSince(firstVersionWithSurfaceOptions, AlphaCutoff);
    record.Visit(Width);
    record.Visit(Height);
    // Both forms take the same place in the record; the version tells which one it holds.
    if (record.Has(firstVersionWithSurfaceMaps))
        record.Visit(Roughness);
    else
        VisitSmoothness(record, Roughness.Edit());
    visitSince(firstVersionWithRoughnessMap, RoughnessTexture);
    record.Visit(Metallic);
    visitSince(firstVersionWithSurfaceMaps, MetallicTexture);
    visitSince(firstVersionWithSurfaceMaps, NormalTexture);
    visitSince(firstVersionWithSurfaceOptions, NormalScale);
    visitSince(firstVersionWithNormalFlip, NormalYFlip);
    visitSince(firstVersionWithSurfaceMaps, OcclusionTexture);
    visitSince(firstVersionWithSurfaceOptions, OcclusionStrength);
    record.Visit(Luminance);
    if (record.Has(firstVersionWithSurfaceMaps)) {
        EmissiveColor.Edit().VisitFields(record);
        record.VisitImage(swapsTextures ? BaseColorTexture : EmissiveTexture);
    }
    visitSince(firstVersionWithSurfaceOptions, Fluorescence);
    visitSince(firstVersionWithSurfaceOptions, FluorescenceTexture);
    record.Visit(Transparency);
    visitSince(firstVersionWithSurfaceOptions, Backprojection);
    record.Visit(Tint);
    record.Visit(Frost);
    visitSince(firstVersionWithSurfaceOptions, DoubleSided);
    visitSince(firstVersionWithSurfaceOptions, Forwardise);
    if (record.SetsValues())
        CompleteOlder(record);
}

// Runs after all fields have been read, since it derives some from others.
void Material::CompleteOlder(const RecordVisitor& record) {
    // The number comes from the file and may lie beyond the enumeration.
    if (AlphaMode > AlphaModes::Mask)
        AlphaMode.Edit() = AlphaModes::Opaque;
    if (!record.Has(firstVersionWithSurfaceMaps))
        EmissiveColor.Edit() = BaseColor;
    // Such records have no roughness texture of their own, so the metallic one serves for both.
    if (!record.Has(firstVersionWithRoughnessMap))
        RoughnessTexture.Edit() = MetallicTexture;
    if (!record.Has(firstVersionWithIndependentEmission))
        EmitBaseTextureIfLuminous(*this);
}

// Reads by name, so an element may lack fields. The order still matters where one value builds on
// another.
void Material::ReadTagged(RecordVisitor& record) {
    VisitLibraryLink(record);
    bool isSelfIlluminated = false;
    record.Visit(isSelfIlluminated, U"SelfIlluminated");
    // Set before the luminance is visited, so that a value given there replaces it.
    if (isSelfIlluminated)
        Luminance.Edit() = selfIlluminatedLuminance;
    record.Visit(Name, U"Name");
    // Red comes first, unlike in the colours of other elements.
    if (Color color;
        record.GetElement().ReadData(record.GetReading(), U"BaseColor", &color, sizeof color))
        BaseColor.Edit() = MaterialColor::FromRgb(color);
    record.VisitImage(BaseColorTexture, U"Image");
    record.Visit(VideoStream.Edit().Name, U"VideoStream");
    record.Visit(Width, U"Width");
    record.Visit(Height, U"Height");
    VisitSmoothness(record, Roughness.Edit());
    record.Visit(Metallic, U"Metallic");
    record.Visit(Luminance, U"Luminance");
    record.Visit(Transparency, U"Transparency");
    // These elements are not visited for an emissive colour or texture, so both derive from the
    // base colour, once that, its image and the luminance are known.
    EmissiveColor.Edit() = BaseColor;
    EmitBaseTextureIfLuminous(*this);
}

}  // namespace Model::Base
