/*
 * Reads, writes and copies one light source through a single path, VisitRecord, in which the
 * record's form and version decide which fields take part. The two Deserialize functions fill in
 * the given defaults first and then run that path, so a version without such a field leaves them
 * in place. The optics come last, since the active index and the name flags are worked out from
 * the filled list.
 */
#include "Model/Base/Optics/LightingFixtureLightSource.h"

#include <cmath>
#include <map>

#include "Core/IO/BlockTree.h"
#include "Core/Types/Color.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/RecordVisitor.h"

namespace Model::Base {

using Core::Types::XyyColor;

namespace {

// The values rise from line to line, also where the scheme changes from 230000024 to 2022000004,
// so they order correctly as plain integers.
constexpr uint32_t firstVersionWithEmitterColors = 230000009;  // before, a temperature alone
constexpr uint32_t firstVersionWithRgbModeModel = 230000010;
constexpr uint32_t firstVersionWithVideoResolution = 230000015;
constexpr uint32_t firstVersionWithBeamAperture = 230000024;
constexpr uint32_t firstVersionWithLightRanges = 2022000004;
constexpr uint32_t firstVersionWithCellOption = 2022000018;

constexpr float defaultTemperature = 6500;
constexpr uint32_t maxListCount = 0xFFFF;  // of apertures, as cells count in 16 bits, and optics

// The order of the calls is the layout of an aperture in the untagged form; the names are for the
// tagged one.
void VisitAperture(RecordVisitor& record, Aperture& aperture) {
    record.Visit(aperture.Cell, U"Cell");
    record.VisitNumbers(aperture.Center, U"Center");
    record.Visit(aperture.DimA, U"DimA");
    record.Visit(aperture.DimB, U"DimB");
    record.Visit(aperture.DimC, U"DimC");
    record.Visit(aperture.DimD, U"DimD");
}

}  // namespace

LightingFixtureLightSource::LightingFixtureLightSource(Project* project)
    : RecordedItem(project, NodeType::LightingFixtureLightSource) {}

void LightingFixtureLightSource::VisitRecord(RecordVisitor& record) {
    VisitPlacement(record);
    VisitColors(record);
    if (record.Has(firstVersionWithRgbModeModel))
        record.Visit(RgbModeModel, U"RgbModeModel");
    if (record.Has(firstVersionWithLightRanges))
        record.VisitNumbers(LightRanges);
    record.Visit(LampTechnology, U"LampTechnology");
    VisitApertures(record);
    record.VisitList(Optics, maxListCount);
    // The index passes through a local, since the property is to get it only after
    // InitializeActiveOptics has checked it against the list.
    int32_t active = record.IsCopying() ? record.GetSource(ActiveOptics) : ActiveOptics;
    // Outside any list, so where this stays, InitializeActiveOptics takes the first optics.
    if (record.IsTagged())
        active = -1;
    if (!record.IsCopying())
        record.Visit(active, U"ActiveOptics");
    if (record.SetsValues()) {
        if (!record.IsCopying())  // copies have them from the original
            UpdateOpticsNameFlags();
        InitializeActiveOptics(active);
    }
}

void LightingFixtureLightSource::VisitPlacement(RecordVisitor& record) {
    Base::ApertureType olderType = Base::ApertureType::Profile;
    // An older version has no Beam, so Profile is written in its place from the local. The member
    // keeps Beam, and reading always goes to the member.
    const bool isTooNew = record.IsWriting() && ApertureType == Base::ApertureType::Beam &&
                          !record.Has(firstVersionWithBeamAperture);
    record.Visit(isTooNew ? olderType : ApertureType, U"ApertureType");
    record.Visit(Kind, U"Kind");
    record.Visit(HostPartIndex, U"HostPartIndex");
    record.Visit(Location, U"Location");
    record.VisitNumbers(CustomLocationCenter, U"CustomLocationCenter");
    record.VisitNumbers(CustomLocationDirection, U"CustomLocationDirection");
    record.VisitNumbers(CustomLocationNormal, U"CustomLocationNormal");
    if (record.Has(firstVersionWithVideoResolution)) {
        record.Visit(VideoResolutionWidth, U"VideoResolutionWidth");
        record.Visit(VideoResolutionHeight, U"VideoResolutionHeight");
    }
    if (record.Has(firstVersionWithCellOption))
        record.Visit(CellOption);
}

void LightingFixtureLightSource::VisitTemperature(RecordVisitor& record) {
    float kelvin = defaultTemperature;
    if (record.IsWriting()) {
        // The way there and back is off by a kelvin or two, which must not add up from save to
        // save.
        const auto found = Core::Types::Color::TemperatureFromXyz(WhiteColor.ToXyz());
        // Steps of ten absorb that: 6502 gives 650.2, then 650, and 6500 is written. A white
        // without a temperature is written as 6500 too.
        kelvin = std::round(found.value_or(defaultTemperature) / 10) * 10;
    }
    record.Visit(kelvin, U"ColorTemperature");
    if (record.SetsValues())
        WhiteColor = XyyColor::FromTemperature(kelvin);
}

void LightingFixtureLightSource::VisitColors(RecordVisitor& record) {
    // Runs before the colours, so that a WhiteColor from the record replaces the one made from the
    // temperature. An older untagged record stops after this, and the other colours keep their
    // values.
    if (record.IsTagged() || !record.Has(firstVersionWithEmitterColors))
        VisitTemperature(record);
    if (!record.Has(firstVersionWithEmitterColors))
        return;
    record.VisitNumbers(WhiteColor, U"WhiteColor");
    record.VisitNumbers(RedColor, U"RedColor");
    record.VisitNumbers(GreenColor, U"GreenColor");
    record.VisitNumbers(BlueColor, U"BlueColor");
    record.VisitBuffer(AuxiliaryColors, U"AuxiliaryColors");
    if (record.IsWriting())
        return;
    // One that is no number keeps its channel, and stays dark.
    for (XyyColor& color : AuxiliaryColors) {
        // A single infinite or NaN component resets all three.
        if (!Vector3f{color.x, color.y, color.Y}.IsFinite())
            color = {{}, 0};
    }
}

void LightingFixtureLightSource::VisitApertures(RecordVisitor& record) {
    if (record.IsCopying()) {
        Apertures = record.GetSource(Apertures);
        return;
    }
    if (record.IsTagged()) {
        // Takes one more than the limit before it stops: the 65,535th aperture still returns true,
        // the 65,536th returns false and is what the test below finds.
        record.GetElement().ForEachChildNamed(U"Aperture", [&](const Core::IO::BlockTree& child) {
            RecordVisitor aperture(record.GetReading(), child);
            VisitAperture(aperture, Apertures.Append({}));
            return Apertures.GetCount() <= maxListCount;
        });
        if (Apertures.GetCount() > maxListCount)
            record.GetReading().SetError();
        return;
    }
    uint32_t count = Apertures.GetCount();
    record.Visit(count);
    if (record.SetsValues() && count > maxListCount)
        record.GetReading().SetError();
    // Reading appends to the list, writing walks it. The loop asks for a failure before each
    // aperture, so a damaged record ends it early, whatever its count says.
    for (uint32_t index = 0; index < count && !record.HasFailed(); ++index)
        VisitAperture(record, record.SetsValues() ? Apertures.Append({}) : Apertures[index]);
}

std::unique_ptr<LightingFixtureLightSource> LightingFixtureLightSource::Deserialize(
    ProjectDeserializationContext& context, Core::IO::StreamReader& reader, Project* project,
    std::span<const XyyColor> defaultAuxiliaryColors) {
    auto source = std::make_unique<LightingFixtureLightSource>(project);
    source->AuxiliaryColors.AppendRange(defaultAuxiliaryColors.data(),
                                        uint32_t(defaultAuxiliaryColors.size()));
    RecordVisitor record(context, reader);
    source->VisitRecord(record);
    return record.HasFailed() ? nullptr : std::move(source);
}

std::unique_ptr<LightingFixtureLightSource> LightingFixtureLightSource::DeserializeBlockTree(
    ProjectDeserializationContext& context, const Core::IO::BlockTree& element, Project* project,
    int32_t defaultHostPartIndex, std::span<const XyyColor> defaultAuxiliaryColors) {
    // Leaves the context without an error, so the caller can tell an element of another name from
    // a damaged one.
    if (element.GetName() != U"LightSource")
        return nullptr;
    auto source = std::make_unique<LightingFixtureLightSource>(project);
    source->HostPartIndex = defaultHostPartIndex;
    source->AuxiliaryColors.AppendRange(defaultAuxiliaryColors.data(),
                                        uint32_t(defaultAuxiliaryColors.size()));
    RecordVisitor record(context, element);
    source->VisitRecord(record);
    return record.HasFailed() ? nullptr : std::move(source);
}

LightingFixtureOptics* LightingFixtureLightSource::GetActiveOptics() const {
    // As an unsigned number -1 becomes 4294967295, so the one comparison turns away negative
    // indexes too.
    const auto index = static_cast<uint32_t>(ActiveOptics.Get());
    return index < Optics.GetCount() ? Optics[index] : nullptr;
}

void LightingFixtureLightSource::InitializeActiveOptics(int32_t index) {
    // With three optics an index of 5 or -1 becomes 0; with none it becomes -1.
    if (static_cast<uint32_t>(index) >= Optics.GetCount())
        index = Optics.IsEmpty() ? -1 : 0;
    ActiveOptics.SetWithoutUndo(index);
}

// Counts the names first and marks in a second pass, as a later optics can repeat an earlier name.
// Of A, A and B only B is marked. A lone optics is not, so LightingFixtureOptics::Describe still
// adds its angles.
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
