#include <algorithm>

#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Model/Base/Fixtures/FixtureAnnotation.h"
#include "Model/Base/Lighting/AuxiliaryColors.h"
#include "Model/Base/Lighting/LightingFixture.h"
#include "Model/Base/Lighting/LightingFixturePart.h"
#include "Model/Base/Optics/LightingFixtureLightSource.h"
#include "Model/Base/Optics/LightingFixtureWheel.h"
#include "Model/Base/Records/FieldVisitor.h"
#include "Model/Base/Records/FileVersions.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"

// What files hold of a lighting fixture.
namespace Model::Base {

using Core::IO::StreamReader;
using Core::IO::StreamWriter;
using Core::Types::String;

namespace {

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

template <typename Node>
void WriteList(ProjectSerializationContext& context, StreamWriter& writer,
               const DocumentNodeList<Node>& list) {
    writer.WriteUInt32(list.GetCount());
    for (Node* node : list)
        node->Serialize(context, writer);
}

template <typename Node, typename... Arguments>
void ReadList(ProjectDeserializationContext& context, StreamReader& reader,
              DocumentNodeList<Node>& list, const Arguments&... arguments) {
    for (uint32_t left = reader.ReadUInt32(); left > 0 && !context.HasFailedWith(reader); --left) {
        if (auto node = Node::Deserialize(context, reader, arguments...))
            list.AddWithoutUndo(std::move(node));
        else
            context.SetError();
    }
}

void ReadLabel(ProjectDeserializationContext& context, StreamReader& reader,
               FixtureAnnotation& label, uint32_t firstVersion) {
    if (context.Version >= firstVersion)
        label.Deserialize(context, reader);
    else
        label.ResetPlotTransformations(false);
}

void ReadAccessory(ProjectDeserializationContext& context, StreamReader& reader, Project* project,
                   DocumentNodeProperty<LightingFixture>& property) {
    if (reader.ReadUInt8() == 0)
        return;
    std::unique_ptr<Object> object = context.DeserializeObject(reader, project);
    if (!object || object->GetType() != NodeType::LightingFixture) {
        context.SetError();
        return;
    }
    property.Set(std::unique_ptr<LightingFixture>(static_cast<LightingFixture*>(object.release())),
                 false);
}

}  // namespace

void LightingFixture::VisitMechanics(FieldVisitor&& fields) {
    fields.Visit(CellCount, U"CellCount");
    fields.Visit(PanRange, U"PanRange");
    fields.Visit(TiltRange, U"TiltRange");
    fields.Visit(PitchRange, U"PitchRange");
    fields.Visit(PanTrim, U"PanTrim");
    fields.Visit(TiltTrim, U"TiltTrim");
    fields.Visit(PanInverse, U"PanInverse");
    fields.Visit(TiltInverse, U"TiltInverse");
    fields.Visit(PitchInverse, U"PitchInverse");
    fields.Visit(PanMinTime, U"PanMinTime");
    fields.Visit(TiltMinTime, U"TiltMinTime");
    fields.Visit(PitchMinTime, U"PitchMinTime");
    fields.Visit(MinStrobeFrequency, U"MinStrobeFrequency");
    fields.Visit(MaxStrobeFrequency, U"MaxStrobeFrequency");
    fields.Visit(MinStrobeDuration, U"MinStrobeDuration");
    fields.Visit(MaxStrobeDuration, U"MaxStrobeDuration");
    if (fields.GetVersion() < firstVersionWithFrostWeights)
        return;
    for (size_t i = 0; i < FrostNames.size(); ++i) {
        fields.Visit(FrostNames[i]);
        fields.Visit(FrostWeights[i]);
    }
}

void LightingFixture::VisitFittings(FieldVisitor&& fields) {
    static const String flagTags[] = {U"CyanFlagColor", U"MagentaFlagColor", U"YellowFlagColor",
                                      U"WarmFlagColor", U"ColdFlagColor"};
    const uint32_t version = fields.GetVersion();
    if (version >= firstVersionWithFlagColors || version < firstVersionWithStream) {
        for (size_t i = 0; i < FlagColors.size(); ++i) {
            fields.Visit(FlagColors[i], flagTags[i]);
            if (fields.IsReading())
                FlagColors[i].ResetIfInvalid();
        }
    }
    fields.Visit(HasFilterSlot, U"HasFilterSlot");
    fields.Visit(HasGoboSlot, U"HasGoboSlot");
    fields.Visit(FramingShutters, U"FramingShutters");
    if (version >= firstVersionWithShutterGeometry) {
        fields.Visit(FramingShutterPlaneAngle);
        fields.Visit(FramingShutterArrangement);
        fields.Visit(FramingShutterOverlap);
    }
    fields.Visit(IsManuallyFocusable, U"IsManuallyFocusable");
    fields.Visit(AcceptsFrontMount, U"AcceptsFrontMount");
    fields.Visit(AcceptsYoke, U"AcceptsYoke");
    fields.Visit(PowerConnectorLocation, U"PowerConnectorLocation");
}

void LightingFixture::VisitSettings(FieldVisitor&& fields) {
    const uint32_t version = fields.GetVersion();
    if (version < firstVersionWithCircuitInAllFixtures)
        fields.Visit(Circuit);
    if (version >= firstVersionWithFixtureTexts && version < firstVersionWithInheritedText)
        fields.Visit(InheritedText);
    fields.Visit(InvertPan, U"InvertPan");
    fields.Visit(LimitPanStart, U"LimitPanStart");
    fields.Visit(LimitPanEnd, U"LimitPanEnd");
    fields.Visit(InvertTilt, U"InvertTilt");
    fields.Visit(LimitTiltStart, U"LimitTiltStart");
    fields.Visit(LimitTiltEnd, U"LimitTiltEnd");
    fields.Visit(InvertPitch, U"InvertPitch");
    if (version >= firstVersionWithIntensityScale) {
        fields.Visit(IntensityScale);
        fields.Visit(InvertZoom);
        fields.Visit(InvertIris);
    }
    fields.Visit(InvertColorMix, U"InvertColorMix");
    fields.Visit(SimulateFocus, U"SimulateFocus");
    fields.Visit(InternalAccessory, U"InternalAccessory");
    AccessoryTypes unknown = AccessoryTypes::No;
    const bool isUnknown =
        ExternalAccessory == AccessoryTypes::Gitter && version < firstVersionWithGitter;
    fields.Visit(isUnknown ? unknown : ExternalAccessory.Edit(), U"ExternalAccessory");
    fields.Visit(PlotSymbolSnap, U"PlotSymbolSnap_v2");
    fields.Visit(PlotSymbolUse, U"PlotSymbolUse");
    fields.Visit(PlotSymbolColorByFilter, U"PlotSymbolColorByFilter");
    fields.Visit(PlotSymbolFocus, U"PlotSymbolFocus");
    fields.Visit(PlotSymbolShowOptics, U"PlotSymbolShowOptics");
    fields.Visit(PlotSymbolShowWattage, U"PlotSymbolShowWattage");
    fields.Visit(ThrowsLightOverride, U"ThrowsLightOverride");
    if (version >= firstVersionWithPhotometrySwitch)
        fields.Visit(Photometry);
    VisitBinding(fields, VideoStream, U"VideoStream");
    fields.Visit(DisplayTestCard);
}

void LightingFixture::VisitManualSettings(FieldVisitor&& fields) {
    const uint32_t version = fields.GetVersion();
    fields.Visit(SlotFramesAngle, U"SlotFramesAngle");
    if (version >= firstVersionWithFilamentAngle)
        fields.Visit(FilamentAngle);
    fields.Visit(Zoom, U"Zoom");
    fields.Visit(Iris, U"Iris");
    fields.Visit(Focus, U"Focus");
    if (version >= firstVersionWithMediaSegments) {
        fields.Visit(MediaSegment1);
        fields.Visit(MediaSegment2);
    }
    fields.Visit(XScale, U"XScale");
    fields.Visit(YScale, U"YScale");
    fields.Visit(XKeystone, U"XKeystone");
    fields.Visit(YKeystone, U"YKeystone");
    if (version >= firstVersionWithLensShift) {
        fields.Visit(XShift);
        fields.Visit(YShift);
    }
    fields.VisitNumbers(FramingShutterDepths, U"FramingShutterDepths");
    fields.VisitNumbers(FramingShutterAngles, U"FramingShutterAngles");
    fields.Visit(FramingShuttersAngle, U"FramingShuttersAngle");
}

void LightingFixture::SerializeRecord(ProjectSerializationContext& context, StreamWriter& writer) {
    const uint32_t version = context.Version;
    writer.WriteUInt8(uint8_t(FixtureKind));
    writer.WriteUInt32(uint32_t(Type));
    SerializeBase(context, writer);
    VisitMechanics(FieldWriter(writer, version));
    if (version < firstVersionWithMeasuredColors)
        WriteSrgbColors(
            writer, LightSources.IsEmpty() ? AuxiliaryColors() : LightSources[0]->AuxiliaryColors);
    VisitFittings(FieldWriter(writer, version));
    WriteList(context, writer, Parts);
    WriteList(context, writer, LightSources);
    WriteList(context, writer, Wheels);
    SlotFrames->Serialize(context, writer);
    VisitSettings(FieldWriter(writer, version));
    VisitManualSettings(FieldWriter(writer, version));

    if (version >= firstVersionWithFrontLabels)
        FirstAnnotation->SerializeRecord(context, writer);
    if (version >= firstVersionWithCentreLabels)
        SecondAnnotation->SerializeRecord(context, writer);
    PlotBlock->SerializeRecord(context, writer);
    for (LightingFixture* accessory : GetAccessories()) {
        writer.WriteUInt8(accessory != nullptr);
        if (accessory)
            accessory->Serialize(context, writer);
    }
}

std::unique_ptr<LightingFixture> LightingFixture::Deserialize(
    ProjectDeserializationContext& context, StreamReader& reader, Project* project) {
    auto fixture = std::make_unique<LightingFixture>(project, Types(reader.ReadUInt32()));
    fixture->ReadRecord(context, reader);
    context.HasFailedWith(reader);
    return fixture->FinishReading(context) ? std::move(fixture) : nullptr;
}

void LightingFixture::ReadRecord(ProjectDeserializationContext& context, StreamReader& reader) {
    const uint32_t version = context.Version;
    Project* const project = GetProject();
    DeserializeBase(context, reader);
    VisitMechanics(FieldReader(reader, version));
    const AuxiliaryColors colors = version < firstVersionWithMeasuredColors
                                       ? ReadSrgbColors(context, reader)
                                       : AuxiliaryColors();
    VisitFittings(FieldReader(reader, version));
    ReadList(context, reader, Parts, project, PowerConnectorLocation);
    ReadList(context, reader, LightSources, project,
             std::span(colors.GetData(), colors.GetCount()));
    ReadList(context, reader, Wheels, project);
    if (auto frames = FrameList::Deserialize(context, reader, project, true))
        SetSlotFrames(std::move(frames));
    VisitSettings(FieldReader(reader, version));
    VisitManualSettings(FieldReader(reader, version));

    ReadLabel(context, reader, *FirstAnnotation.Get(), firstVersionWithFrontLabels);
    ReadLabel(context, reader, *SecondAnnotation.Get(), firstVersionWithCentreLabels);
    PlotBlock->Deserialize(context, reader);
    ReadAccessory(context, reader, project, FrontMount);
    ReadAccessory(context, reader, project, Yoke);
}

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
            return part.HostAxisIndex > int32_t(maxCellCount);
        });
    if (isTooLarge || !OrderParts())
        context.SetError();
    if (context.HasFailed())
        return false;
    NormaliseAccessories();
    Complete();
    return true;
}

}  // namespace Model::Base
