/*
 * Stores the rendering settings in the project's binary record and reads them back. Serialize and
 * Deserialize walk the same sequence under the same version checks, so a field added or moved in
 * one must change in the other too, or what follows is read from the wrong place. Settings of the
 * past keep their place through a table that both use. Priority, adaptive quality and resolution
 * limit are taken over only if the record carries this computer's volume serial number.
 */
#include "Model/Base/Views/RenderingSettings.h"

#include <algorithm>
#include <bit>

#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Core/Process.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/FileVersions.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/RecordVisitor.h"

namespace Model::Base {

namespace {

constexpr uint32_t always = 0;
constexpr uint32_t firstVersionWithFormerFactor = 220000004;
constexpr uint32_t firstVersionWithThreeFormerSwitches = 230000002;
constexpr uint32_t firstVersionWithFourFormerSwitches = 230000011;
constexpr uint32_t firstVersionWithFormerMode = 230000019;
constexpr uint32_t firstVersionWithFormerNumber = 240000017;
constexpr uint32_t firstVersionWithMachineNumber = 2020000007;
constexpr uint32_t firstVersionWithPerformanceInformation = 2020000021;
constexpr uint32_t firstVersionWithQualityPriority = 2023000008;

// Settings that no longer exist stand in the record with the values that older programs expect.
struct FormerSetting {
    uint32_t firstVersion;
    uint32_t size;
    uint32_t value;
};
// The order is that of the record, not of the versions. For version 230000005 the entries come to
// 24 bytes: 18 that are always there, 5 for the former factor and 1 for the three switches.
constexpr FormerSetting formerSettings[] = {
    {always, 4, 1},
    {firstVersionWithFormerFactor, 1, 0},
    {firstVersionWithFormerFactor, 4, std::bit_cast<uint32_t>(1.0f)},
    {firstVersionWithFormerNumber, 4, 900},
    {always, 4, 1},
    {always, 4, 3},
    {always, 4, 128},
    {always, 1, 1},
    {always, 1, 1},
    {firstVersionWithThreeFormerSwitches, 1, 1},
    {firstVersionWithFourFormerSwitches, 1, 1},
    {firstVersionWithFormerMode, 4, 2},
};

void WriteFloat(Core::IO::StreamWriter& writer, float value) {
    writer.WriteUInt32(std::bit_cast<uint32_t>(value));
}

}  // namespace

RenderingSettings::RenderingSettings(Project* project)
    : ProjectItem(project, NodeType::RenderingSettings) {}

void RenderingSettings::Serialize(ProjectSerializationContext& context,
                                  Core::IO::StreamWriter& writer) const {
    const uint32_t version = context.Version;
    for (const FormerSetting& former : formerSettings) {
        // Only the first bytes of the value are written, so an entry of size 1 relies on the low
        // byte coming first in memory.
        if (version >= former.firstVersion)
            writer.Write(&former.value, former.size);
    }
    WriteFloat(writer, EffectRate);
    if (version >= firstVersionWithMachineNumber) {
        writer.WriteUInt32(Core::Process::GetSystemVolumeSerialNumber());
        // Deserialize reads this number and drops it, but it holds the place of the fields behind
        // it.
        writer.WriteUInt32(2);
    }
    if (version >= firstVersionWithQualityPriority) {
        writer.WriteUInt32(uint32_t(Priority.Get()));
        writer.WriteUInt8(AdaptiveQuality);
        writer.WriteUInt32(uint32_t(ResolutionLimit.Get()));
    }
    if (version >= firstVersionWithPerformanceInformation)
        writer.WriteUInt8(ShowPerformanceInformation);
    if (version >= firstVersionWithFocusPlanes) {
        WriteFloat(writer, HeatmapMin);
        WriteFloat(writer, HeatmapMax);
    }
}

void RenderingSettings::Deserialize(ProjectDeserializationContext& context,
                                    Core::IO::StreamReader& reader) {
    const uint32_t version = context.Version;
    for (const FormerSetting& former : formerSettings) {
        if (version >= former.firstVersion)
            reader.Read(nullptr, former.size);
    }
    // The visitor shares the reader with the direct reads below, so both must keep to the order of
    // the record.
    RecordVisitor fields(context, reader);
    fields.Visit(EffectRate);
    uint32_t machine = 0;
    if (version >= firstVersionWithMachineNumber) {
        machine = reader.ReadUInt32();
        reader.ReadUInt32();
    }
    if (version >= firstVersionWithQualityPriority) {
        // All three are read before the computers are compared, since the reader has to get past
        // them either way.
        const int32_t priority = int32_t(reader.ReadUInt32());
        const bool adaptiveQuality = reader.ReadUInt8() != 0;
        const int32_t resolutionLimit = int32_t(reader.ReadUInt32());
        // A number of 0 does not count as a match, even if this computer reports 0 as well.
        if (machine != 0 && machine == Core::Process::GetSystemVolumeSerialNumber()) {
            // A stored 7 becomes 4 and -1 becomes 0.
            Priority.Edit() = std::clamp(priority, 0, highestPriority);
            AdaptiveQuality.Edit() = adaptiveQuality;
            ResolutionLimit.Edit() = std::max(resolutionLimit, 0);
        }
    }
    if (version >= firstVersionWithPerformanceInformation)
        ShowPerformanceInformation.Edit() = reader.ReadUInt8() != 0;
    if (version >= firstVersionWithFocusPlanes) {
        fields.Visit(HeatmapMin);
        fields.Visit(HeatmapMax);
    }
}

}  // namespace Model::Base
