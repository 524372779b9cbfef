#include "Model/Base/Optics/LightingFixtureLightSource.h"

#include <cmath>
#include <map>

#include "Core/IO/BlockTree.h"
#include "Core/IO/ReadBuffer.h"
#include "Core/IO/WriteBuffer.h"
#include "Core/Types/Color.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/FieldVisitor.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"

namespace Model::Base {

using Core::Types::XyyColor;

namespace {

constexpr uint32_t firstVersionWithEmitterColors = 230000009;  // before, a temperature alone
constexpr uint32_t firstVersionWithRgbModeModel = 230000010;
constexpr uint32_t firstVersionWithVideoResolution = 230000015;
constexpr uint32_t firstVersionWithBeamAperture = 230000024;
constexpr uint32_t firstVersionWithLightRanges = 2022000004;
constexpr uint32_t firstVersionWithCellOption = 2022000018;

constexpr float defaultTemperature = 6500;
constexpr uint32_t maxListCount = 0xFFFF;  // of apertures, as cells count in 16 bits, and optics

void VisitAperture(FieldVisitor&& fields, Aperture& aperture) {
    fields.Visit(aperture.Cell, U"Cell");
    fields.VisitNumbers(aperture.Center, U"Center");
    fields.Visit(aperture.DimA, U"DimA");
    fields.Visit(aperture.DimB, U"DimB");
    fields.Visit(aperture.DimC, U"DimC");
    fields.Visit(aperture.DimD, U"DimD");
}

XyyColor ReadWhiteAsTemperature(FieldVisitor&& fields) {
    float kelvin = defaultTemperature;
    fields.Visit(kelvin, U"ColorTemperature");
    return XyyColor::FromTemperature(kelvin);
}

uint32_t ReadCount(ProjectDeserializationContext& context, Core::IO::StreamReader& reader) {
    const uint32_t count = reader.ReadUInt32();
    if (count > maxListCount)
        context.SetError();
    return count;
}

}  // namespace

LightingFixtureLightSource::LightingFixtureLightSource(Project* project)
    : ProjectItem(project, NodeType::LightingFixtureLightSource) {}

void LightingFixtureLightSource::VisitPlacement(FieldVisitor&& fields) {
    Base::ApertureType olderType = Base::ApertureType::Profile;
    const bool isTooNew = !fields.IsReading() && ApertureType == Base::ApertureType::Beam &&
                          fields.GetVersion() < firstVersionWithBeamAperture;
    fields.Visit(isTooNew ? olderType : ApertureType, U"ApertureType");
    fields.Visit(Kind, U"Kind");
    fields.Visit(HostPartIndex, U"HostPartIndex");
    fields.Visit(Location, U"Location");
    fields.VisitNumbers(CustomLocationCenter, U"CustomLocationCenter");
    fields.VisitNumbers(CustomLocationDirection, U"CustomLocationDirection");
    fields.VisitNumbers(CustomLocationNormal, U"CustomLocationNormal");
    if (fields.GetVersion() >= firstVersionWithVideoResolution) {
        fields.Visit(VideoResolutionWidth, U"VideoResolutionWidth");
        fields.Visit(VideoResolutionHeight, U"VideoResolutionHeight");
    }
    if (fields.GetVersion() >= firstVersionWithCellOption)
        fields.Visit(CellOption);
}

void LightingFixtureLightSource::VisitColors(FieldVisitor&& fields) {
    fields.VisitNumbers(WhiteColor, U"WhiteColor");
    fields.VisitNumbers(RedColor, U"RedColor");
    fields.VisitNumbers(GreenColor, U"GreenColor");
    fields.VisitNumbers(BlueColor, U"BlueColor");
}

void LightingFixtureLightSource::VisitColorModel(FieldVisitor&& fields) {
    if (fields.GetVersion() >= firstVersionWithRgbModeModel)
        fields.Visit(RgbModeModel, U"RgbModeModel");
    if (fields.GetVersion() >= firstVersionWithLightRanges)
        fields.VisitNumbers(LightRanges);
    fields.Visit(LampTechnology, U"LampTechnology");
}

// One that is no number keeps its channel, and stays dark.
void LightingFixtureLightSource::SetAuxiliaryColors(std::span<const XyyColor> colors) {
    AuxiliaryColors.SetCount(0);
    for (const XyyColor& color : colors) {
        const bool isFinite = Vector3f{color.x, color.y, color.Y}.IsFinite();
        AuxiliaryColors.Append(isFinite ? color : XyyColor{{}, 0});
    }
}

std::unique_ptr<LightingFixtureLightSource> LightingFixtureLightSource::Clone(
    Project* target) const {
    auto copy = std::make_unique<LightingFixtureLightSource>(target);
    copy->VisitPlacement(FieldCopier(*copy, *this));
    copy->VisitColors(FieldCopier(*copy, *this));
    copy->VisitColorModel(FieldCopier(*copy, *this));
    copy->Apertures = Apertures;
    copy->AuxiliaryColors = AuxiliaryColors;
    for (const LightingFixtureOptics* optics : Optics)
        copy->Optics.AddWithoutUndo(optics->Clone(target));
    copy->InitializeActiveOptics(ActiveOptics);
    return copy;
}

void LightingFixtureLightSource::Serialize(ProjectSerializationContext& context,
                                           Core::IO::StreamWriter& writer) {
    VisitPlacement(FieldWriter(writer, context.Version));
    if (context.Version >= firstVersionWithEmitterColors) {
        VisitColors(FieldWriter(writer, context.Version));
        Core::IO::WriteBuffer(writer, AuxiliaryColors);
    } else {
        // The way there and back is off by a kelvin or two, which must not add up from save to
        // save.
        const auto found = Core::Types::Color::TemperatureFromXyz(WhiteColor.ToXyz());
        const float kelvin = std::round(found.value_or(defaultTemperature) / 10) * 10;
        writer.Write(&kelvin, sizeof kelvin);
    }
    VisitColorModel(FieldWriter(writer, context.Version));
    writer.WriteUInt32(Apertures.GetCount());
    for (Aperture& aperture : Apertures)
        VisitAperture(FieldWriter(writer, context.Version), aperture);
    writer.WriteUInt32(Optics.GetCount());
    for (LightingFixtureOptics* optics : Optics)
        optics->Serialize(context, writer);
    writer.WriteUInt32(ActiveOptics);
}

std::unique_ptr<LightingFixtureLightSource> LightingFixtureLightSource::Deserialize(
    ProjectDeserializationContext& context, Core::IO::StreamReader& reader, Project* project,
    std::span<const XyyColor> defaultAuxiliaryColors) {
    auto source = std::make_unique<LightingFixtureLightSource>(project);
    source->VisitPlacement(FieldReader(reader, context.Version));
    if (context.Version >= firstVersionWithEmitterColors) {
        source->VisitColors(FieldReader(reader, context.Version));
        Core::Types::Collections::ValBuffer<XyyColor> colors;
        Core::IO::ReadBuffer(context, reader, colors);
        source->SetAuxiliaryColors(colors);
    } else {
        source->WhiteColor = ReadWhiteAsTemperature(FieldReader(reader, context.Version));
        source->SetAuxiliaryColors(defaultAuxiliaryColors);
    }
    source->VisitColorModel(FieldReader(reader, context.Version));
    source->ReadLists(context, reader);
    source->UpdateOpticsNameFlags();
    source->InitializeActiveOptics(reader.ReadValue<int32_t>());
    return context.HasFailedWith(reader) ? nullptr : std::move(source);
}

void LightingFixtureLightSource::ReadLists(ProjectDeserializationContext& context,
                                           Core::IO::StreamReader& reader) {
    uint32_t left = ReadCount(context, reader);
    for (; left > 0 && !context.HasFailedWith(reader); --left)
        VisitAperture(FieldReader(reader, context.Version), Apertures.Append({}));
    left = ReadCount(context, reader);
    for (; left > 0 && !context.HasFailedWith(reader); --left) {
        if (auto optics = LightingFixtureOptics::Deserialize(context, reader, GetProject()))
            Optics.AddWithoutUndo(std::move(optics));
    }
}

std::unique_ptr<LightingFixtureLightSource> LightingFixtureLightSource::DeserializeBlockTree(
    ProjectDeserializationContext& context, const Core::IO::BlockTree& element, Project* project,
    int32_t defaultHostPartIndex, std::span<const XyyColor> defaultAuxiliaryColors) {
    if (element.GetName() != U"LightSource")
        return nullptr;
    auto source = std::make_unique<LightingFixtureLightSource>(project);
    source->HostPartIndex = defaultHostPartIndex;
    source->VisitPlacement(TaggedFieldReader(context, element));
    source->WhiteColor = ReadWhiteAsTemperature(TaggedFieldReader(context, element));
    source->VisitColors(TaggedFieldReader(context, element));
    Core::Types::Collections::ValBuffer<XyyColor> colors;
    source->SetAuxiliaryColors(element.ReadArray(U"AuxiliaryColors", colors)
                                   ? std::span<const XyyColor>(colors)
                                   : defaultAuxiliaryColors);
    source->VisitColorModel(TaggedFieldReader(context, element));

    for (const auto& child : element.GetChildren()) {
        if (child->GetName() == U"Aperture")
            VisitAperture(TaggedFieldReader(context, *child), source->Apertures.Append({}));
        else if (auto optics =
                     LightingFixtureOptics::DeserializeBlockTree(context, *child, project))
            source->Optics.AddWithoutUndo(std::move(optics));
    }
    if (source->Apertures.GetCount() > maxListCount || source->Optics.GetCount() > maxListCount)
        context.SetError();  // it could be saved, but not opened again
    source->UpdateOpticsNameFlags();
    int32_t active = -1;
    element.ReadData(context, U"ActiveOptics", &active, sizeof active);
    source->InitializeActiveOptics(active);
    return context.HasFailed() ? nullptr : std::move(source);
}

LightingFixtureOptics* LightingFixtureLightSource::GetActiveOptics() const {
    const auto index = static_cast<uint32_t>(ActiveOptics.Get());
    return index < Optics.GetCount() ? Optics[index] : nullptr;
}

void LightingFixtureLightSource::InitializeActiveOptics(int32_t index) {
    if (static_cast<uint32_t>(index) >= Optics.GetCount())
        index = Optics.IsEmpty() ? -1 : 0;
    ActiveOptics.SetWithoutUndo(index);
}

void LightingFixtureLightSource::UpdateOpticsNameFlags() {
    const auto isBefore = [](const Core::Types::String& a, const Core::Types::String& b) {
        return a.Compare(b) < 0;
    };
    std::map<Core::Types::String, uint32_t, decltype(isBefore)> uses;
    for (const LightingFixtureOptics* optics : Optics)
        ++uses[optics->Name];
    for (LightingFixtureOptics* optics : Optics)
        optics->HasDistinctName = Optics.GetCount() > 1 && uses[optics->Name] == 1;
}

}  // namespace Model::Base
