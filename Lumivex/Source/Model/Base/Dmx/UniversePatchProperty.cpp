/*
 * Ties a device to a universe and a first channel, and keeps the two consistent through edits,
 * undo and loading. Set makes the edits; TellUniverses passes the device's news on to the universe
 * it left and the one it joined. In the other direction, BringsLevels picks out the news of
 * levels, and GetLevels then copies the device's share. Both ways of loading end in Resolve, which
 * turns a stored identifier into a reference.
 */
#include "Model/Base/Dmx/UniversePatchProperty.h"

#include <algorithm>

#include "Core/IO/BlockTree.h"
#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Model/Base/Project/Project.h"

namespace Model::Base {

using Core::Types::Uuid;

void UniversePatchProperty::Set(DmxUniverse* universe, uint16_t channel, bool recordUndo) {
    const DocumentWriteTransactionLock lock(project);
    // The device must never read the new channel of the old universe, nor in undo the reverse.
    if (Get() && Get() != universe)
        DocumentNodeReferenceProperty::Set(nullptr, recordUndo);
    // Moving from A, channel 500, to B, channel 3, passes through no universe, then channel 3,
    // then B. Undo runs backwards: no universe, channel 500, then A.
    Channel.Set(universe ? channel : 0, recordUndo);
    DocumentNodeReferenceProperty::Set(universe, recordUndo);
}

void UniversePatchProperty::TellUniverses(PropertyChange change, bool leaving) {
    if (!GetOwner().IsAttached())
        return;
    DmxUniverse* const universe = leaving ? nullptr : Get();
    // By now the reference may already point elsewhere, so the universe informed last is
    // remembered in told. It hears once more when the device leaves it.
    if (told && told != universe)
        told->NotifyPropertyChanged(change.WithId(DmxUniverse::patchChanged));
    told = universe;
    // Told even if the universe is the same, since the channel may have changed.
    if (universe)
        universe->NotifyPropertyChanged(change.WithId(DmxUniverse::patchChanged));
}

bool UniversePatchProperty::BringsLevels(PropertyChange change) const {
    return GetOwner().IsAttached() && (change.id == DmxUniverse::programLevelsChanged ||
                                       change.id == DmxUniverse::networkLevelsChanged);
}

bool UniversePatchProperty::GetLevels(std::span<uint8_t> levels) const {
    if (!Get())
        return false;
    const DmxUniverse::Levels& all = Get()->GetEffectiveLevels();
    // For channel 510 and a span of four, first is 510 and count is 2: two levels are copied and
    // the other two bytes become 0. Clamping first keeps the subtraction below from wrapping
    // around.
    const size_t first = std::min<size_t>(Channel, all.size());
    const size_t count = std::min(levels.size(), all.size() - first);
    std::fill(std::copy_n(all.begin() + first, count, levels.begin()), levels.end(), 0);
    return true;
}

void UniversePatchProperty::Serialize(Core::IO::StreamWriter& writer) const {
    writer.WriteUInt16(Channel);
    writer.WriteUuid(Get() ? Get()->Identifier : Uuid());
}

void UniversePatchProperty::WriteUnpatched(Core::IO::StreamWriter& writer) {
    writer.WriteUInt16(0);
    writer.WriteUuid({});
}

void UniversePatchProperty::Deserialize(Core::IO::StreamReader& reader) {
    // Read into a variable first, because the order in which two arguments are evaluated is not
    // fixed and the channel comes first in the stream.
    const uint16_t channel = reader.ReadUInt16();
    Resolve(reader.ReadUuid(), channel);
}

void UniversePatchProperty::DeserializeBlockTree(Core::IO::StreamingContext& context,
                                                 const Core::IO::BlockTree& element) {
    uint16_t channel = 0;
    Uuid universe;
    // The second name is tried only if the first gives nothing.
    if (!element.ReadData(context, U"Channel", &channel, sizeof channel))
        element.ReadData(context, U"DMXPatchChannel", &channel, sizeof channel);
    if (!element.ReadUuid(context, U"Universe", universe))
        element.ReadUuid(context, U"DMXPatchUniverse", universe);
    Resolve(universe, channel);
}

void UniversePatchProperty::Resolve(const Uuid& universe, uint16_t channel) {
    if (channel >= DmxUniverse::channelCount)
        return;  // no channel that anything could read
    Channel.Edit() = channel;
    if (!project || universe.IsNil())
        return;
    // The project's universes have to be loaded before its devices; an identifier that is not
    // found leaves the device without a universe.
    DmxUniverse* const found = project->DmxUniverses.Find(
        [&](const DmxUniverse& candidate) { return candidate.Identifier == universe; });
    if (found)
        DocumentNodeReferenceProperty::Set(found, false);
}

}  // namespace Model::Base
