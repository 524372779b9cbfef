/*
 * Reads and writes the binary record of a fixture through one set of Visit methods, so that both
 * directions share a single order of fields. That order is the file format: a field that moves, or
 * that is added without a version check, puts all later reads out of step. Some values are needed
 * by what follows them, such as the connector location by the parts and the old colours by the
 * light sources. After reading, FinishReading checks the sizes and the chain of parts before the
 * fixture is completed; the reader of tagged files ends in the same method and shares several of
 * the Visit methods.
 */
#include <algorithm>

#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Model/Base/Fixtures/FixtureAnnotation.h"
#include "Model/Base/Lighting/AuxiliaryColors.h"
#include "Model/Base/Lighting/LightingFixture.h"
#include "Model/Base/Lighting/LightingFixturePart.h"
#include "Model/Base/Optics/LightingFixtureLightSource.h"
#include "Model/Base/Optics/LightingFixtureWheel.h"
#include "Model/Base/Records/FileVersions.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/RecordVisitor.h"

// What files hold of a lighting fixture.
namespace Model::Base {

using Core::IO::StreamReader;
using Core::IO::StreamWriter;
using Core::Types::String;

namespace {

// Versions are compared as plain integers, so a new constant has to be larger than those of all
// files already written. A field that joins the record needs such a constant and a check at its
// place in the order.
constexpr uint32_t firstVersionWithPhotometrySwitch = 220000008;
constexpr uint32_t firstVersionWithFlagColors = 230000015;
constexpr uint32_t firstVersionWithFilamentAngle = 230000021;
constexpr uint32_t firstVersionWithFixtureTexts = 240000002;
constexpr uint32_t firstVersionWithMediaSegments = 240000004;
constexpr uint32_t firstVersionWithGitter = 240000012;
constexpr uint32_t firstVersionWithIntensityScale = 2019001002;
constexpr uint32_t firstVersionWithLensShift = 2022000007;
constexpr uint32_t firstVersionWithFrostWeights = 2023000002;
constexpr uint32_t firstVersionWithShutterGeometry = 2023000009;
constexpr uint32_t firstVersionWithFrontLabels = 2023000013;

// Older files have no place for the label.
void VisitLabel(RecordVisitor& record, DocumentNodeProperty<FixtureAnnotation>& label,
                uint32_t firstVersion) {
    // When an older version is written, nothing is put out for the label. When one is read, its
    // plot placement is reset instead.
    if (record.Has(firstVersion))
        record.VisitPart(label);
    else if (record.SetsValues())
        label->ResetPlotTransformations(false);
}

void VisitAccessory(RecordVisitor& record, DocumentNodeProperty<LightingFixture>& accessory,
                    Project* project) {
    // When writing, the flag says whether an accessory follows. When reading, the start value is
    // overwritten by the one in the file, and a false flag leaves the property alone.
    bool isThere = bool(accessory);
    record.Visit(isThere);
    // The accessory is a whole fixture record with two such flags of its own, so this call can
    // nest.
    if (isThere && record.SetsValues())
        accessory.Set(
            record.GetReading().DeserializeObject<LightingFixture>(record.GetReader(), project),
            false);
    else if (isThere)
        accessory->Serialize(record.GetWriting(), record.GetWriter());
}

}  // namespace

// ReadTaggedType runs this on tagged files too, where the names find the values; in the binary
// record it is the order that counts.
void LightingFixture::VisitMechanics(RecordVisitor& record) {
    record.Visit(CellCount, U"CellCount");
    record.Visit(PanRange, U"PanRange");
    record.Visit(TiltRange, U"TiltRange");
    record.Visit(PitchRange, U"PitchRange");
    record.Visit(PanTrim, U"PanTrim");
    record.Visit(TiltTrim, U"TiltTrim");
    record.Visit(PanInverse, U"PanInverse");
    record.Visit(TiltInverse, U"TiltInverse");
    record.Visit(PitchInverse, U"PitchInverse");
    record.Visit(PanMinTime, U"PanMinTime");
    record.Visit(TiltMinTime, U"TiltMinTime");
    record.Visit(PitchMinTime, U"PitchMinTime");
    record.Visit(MinStrobeFrequency, U"MinStrobeFrequency");
    record.Visit(MaxStrobeFrequency, U"MaxStrobeFrequency");
    record.Visit(MinStrobeDuration, U"MinStrobeDuration");
    record.Visit(MaxStrobeDuration, U"MaxStrobeDuration");
    // The frost fields have to stay last here, because anything behind this return is skipped for
    // older versions.
    if (!record.Has(firstVersionWithFrostWeights))
        return;
    // No count is stored. The record holds as many pairs of name and weight as the arrays have
    // places, so changing their size changes the format.
    for (size_t i = 0; i < FrostNames.size(); ++i) {
        record.Visit(FrostNames[i]);
        record.Visit(FrostWeights[i]);
    }
}

void LightingFixture::VisitFittings(RecordVisitor& record) {
    // The tags go by the index of the colour, so FlagColors must not grow beyond these five
    // without a new tag.
    static const String flagTags[] = {U"CyanFlagColor", U"MagentaFlagColor", U"YellowFlagColor",
                                      U"WarmFlagColor", U"ColdFlagColor"};
    const uint32_t version = record.GetVersion();
    if (version >= firstVersionWithFlagColors) {
        for (size_t i = 0; i < FlagColors.size(); ++i) {
            record.Visit(FlagColors[i], flagTags[i]);
            // Colours are repaired just after they are read; writing leaves the fixture as it is.
            if (record.SetsValues())
                FlagColors[i].ResetIfInvalid();
        }
    }
    record.Visit(HasFilterSlot, U"HasFilterSlot");
    record.Visit(HasGoboSlot, U"HasGoboSlot");
    record.Visit(FramingShutters, U"FramingShutters");
    if (version >= firstVersionWithShutterGeometry) {
        record.Visit(FramingShutterPlaneAngle);
        record.Visit(FramingShutterArrangement);
        record.Visit(FramingShutterOverlap);
    }
    record.Visit(IsManuallyFocusable, U"IsManuallyFocusable");
    record.Visit(AcceptsFrontMount, U"AcceptsFrontMount");
    record.Visit(AcceptsYoke, U"AcceptsYoke");
    // VisitRecord hands this on to the list of parts, so it has to be read before them.
    record.Visit(PowerConnectorLocation, U"PowerConnectorLocation");
}

void LightingFixture::VisitSettings(RecordVisitor& record) {
    const uint32_t version = record.GetVersion();
    // From that version on the circuit is not at this place, and visiting it here would shift all
    // the settings behind it.
    if (version < firstVersionWithCircuitInAllFixtures)
        record.Visit(Circuit);
    // The text stands here in a limited span of versions, from 240000002 up to but not including
    // firstVersionWithInheritedText.
    if (version >= firstVersionWithFixtureTexts && version < firstVersionWithInheritedText)
        record.Visit(InheritedText);
    record.Visit(InvertPan, U"InvertPan");
    record.Visit(LimitPanStart, U"LimitPanStart");
    record.Visit(LimitPanEnd, U"LimitPanEnd");
    record.Visit(InvertTilt, U"InvertTilt");
    record.Visit(LimitTiltStart, U"LimitTiltStart");
    record.Visit(LimitTiltEnd, U"LimitTiltEnd");
    record.Visit(InvertPitch, U"InvertPitch");
    if (version >= firstVersionWithIntensityScale) {
        record.Visit(IntensityScale);
        record.Visit(InvertZoom);
        record.Visit(InvertIris);
    }
    record.Visit(InvertColorMix, U"InvertColorMix");
    record.Visit(SimulateFocus, U"SimulateFocus");
    record.Visit(InternalAccessory, U"InternalAccessory");
    AccessoryTypes unknown = AccessoryTypes::No;
    // Versions before 240000012 do not know this accessory. They get No from the local variable,
    // while the property of the fixture keeps its value.
    const bool isUnknown =
        ExternalAccessory == AccessoryTypes::Gitter && version < firstVersionWithGitter;
    record.Visit(isUnknown ? unknown : ExternalAccessory.Edit(), U"ExternalAccessory");
    // The tag differs from the older PlotSymbolSnap, which holds an angle and is converted in
    // ReadTaggedSettings.
    record.Visit(PlotSymbolSnap, U"PlotSymbolSnap_v2");
    record.Visit(PlotSymbolUse, U"PlotSymbolUse");
    record.Visit(PlotSymbolColorByFilter, U"PlotSymbolColorByFilter");
    record.Visit(PlotSymbolFocus, U"PlotSymbolFocus");
    record.Visit(PlotSymbolShowOptics, U"PlotSymbolShowOptics");
    record.Visit(PlotSymbolShowWattage, U"PlotSymbolShowWattage");
    record.Visit(ThrowsLightOverride, U"ThrowsLightOverride");
    if (version >= firstVersionWithPhotometrySwitch)
        record.Visit(Photometry);
    VisitBinding(record, VideoStream, U"VideoStream");
    record.Visit(DisplayTestCard);
}

// Tagged files come through here as well, and ReadTaggedSettings rescales the shutter depths
// afterwards.
void LightingFixture::VisitManualSettings(RecordVisitor& record) {
    const uint32_t version = record.GetVersion();
    record.Visit(SlotFramesAngle, U"SlotFramesAngle");
    if (version >= firstVersionWithFilamentAngle)
        record.Visit(FilamentAngle);
    record.Visit(Zoom, U"Zoom");
    record.Visit(Iris, U"Iris");
    record.Visit(Focus, U"Focus");
    if (version >= firstVersionWithMediaSegments) {
        record.Visit(MediaSegment1);
        record.Visit(MediaSegment2);
    }
    record.Visit(XScale, U"XScale");
    record.Visit(YScale, U"YScale");
    record.Visit(XKeystone, U"XKeystone");
    record.Visit(YKeystone, U"YKeystone");
    if (version >= firstVersionWithLensShift) {
        record.Visit(XShift);
        record.Visit(YShift);
    }
    record.VisitNumbers(FramingShutterDepths, U"FramingShutterDepths");
    record.VisitNumbers(FramingShutterAngles, U"FramingShutterAngles");
    record.Visit(FramingShuttersAngle, U"FramingShuttersAngle");
}

// Before lamps had measured colours, the file has one set of them for all.
AuxiliaryColors LightingFixture::VisitOldColors(RecordVisitor& record) {
    // An empty result tells VisitRecord that there are no shared colours to hand to the light
    // sources.
    if (record.Has(firstVersionWithMeasuredColors))
        return {};
    // VisitRecord passes this one set to the list of light sources that it reads later.
    if (record.SetsValues())
        return ReadSrgbColors(record.GetReading(), record.GetReader());
    // An old file has room for one set, so the first light source speaks for all; without any, a
    // default set is written to keep the place filled.
    WriteSrgbColors(record.GetWriter(),
                    LightSources.IsEmpty() ? AuxiliaryColors() : LightSources[0]->AuxiliaryColors);
    return {};
}

// The base class comes first. The colours stay in a local variable until the light sources are
// visited, and the span over them is valid for that call.
void LightingFixture::VisitRecord(RecordVisitor& record) {
    Fixture::VisitRecord(record);
    VisitMechanics(record);
    const AuxiliaryColors colors = VisitOldColors(record);
    VisitFittings(record);
    record.VisitList(Parts, RecordVisitor::unlimited, PowerConnectorLocation);
    record.VisitList(LightSources, RecordVisitor::unlimited,
                     std::span(colors.GetData(), colors.GetCount()));
    record.VisitList(Wheels);
    // The frames are not a list property, so the two directions part here. If none can be read,
    // the fixture keeps the frames that it has.
    if (record.IsWriting())
        SlotFrames->Serialize(record.GetWriting(), record.GetWriter());
    else if (auto frames = FrameList::Deserialize(record.GetReading(), record.GetReader(),
                                                  GetProject(), true))
        SetSlotFrames(std::move(frames));
    VisitSettings(record);
    VisitManualSettings(record);
    VisitLabel(record, FirstAnnotation, firstVersionWithFrontLabels);
    VisitLabel(record, SecondAnnotation, firstVersionWithCentreLabels);
    record.VisitPart(PlotBlock);
    VisitAccessory(record, FrontMount, GetProject());
    VisitAccessory(record, Yoke, GetProject());
}

// Writes the kind and the type ahead of the shared fields. Deserialize begins with the type, so
// its caller has to have read the byte with the kind.
void LightingFixture::SerializeRecord(ProjectSerializationContext& context, StreamWriter& writer) {
    writer.WriteUInt8(uint8_t(FixtureKind));
    writer.WriteUInt32(uint32_t(Type));
    RecordVisitor record(context, writer);
    VisitRecord(record);
}

std::unique_ptr<LightingFixture> LightingFixture::Deserialize(
    ProjectDeserializationContext& context, StreamReader& reader, Project* project) {
    // The type goes into the constructor and therefore has to be read before the visitor starts.
    auto fixture = std::make_unique<LightingFixture>(project, Types(reader.ReadUInt32()));
    RecordVisitor record(context, reader);
    fixture->VisitRecord(record);
    // The order of the tests matters: a record that failed is not ordered or completed. In both
    // cases of failure the half-read fixture is destroyed and the caller gets null.
    return !record.HasFailed() && fixture->FinishReading(context) ? std::move(fixture) : nullptr;
}

// The second test relies on the first. An iris accessory on a fixture that takes none becomes No,
// and an Iris value of 0.4 then falls back to 0.
void LightingFixture::NormaliseAccessories() {
    if (InternalAccessory == AccessoryTypes::Iris && !AcceptsAccessories())
        InternalAccessory.Edit() = AccessoryTypes::No;
    if (Iris > 0 && InternalAccessory != AccessoryTypes::Iris)
        Iris = 0;
}

bool LightingFixture::FinishReading(ProjectDeserializationContext& context) {
    // These numbers size the simulated state.
    const bool isTooLarge =
        CellCount > maxCellCount || Parts.Find([](const LightingFixturePart& part) {
            // The comparison is signed, so 0 and negative indices pass; GetPartRotation gives
            // those a default Motion.
            return part.HostAxisIndex > int32_t(maxCellCount);
        });
    // OrderParts runs here because the pose updates need its list, and it also refuses parts that
    // carry each other in a circle.
    if (isTooLarge || !OrderParts())
        context.SetError();
    // Also catches errors that were set in the context earlier, while the fields were read.
    if (context.HasFailed())
        return false;
    NormaliseAccessories();
    Complete();
    return true;
}

}  // namespace Model::Base
