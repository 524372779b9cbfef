/*
 * Keeps an item that has only a position, some texts and figures, and a patch. The universes hear
 * of it when it is attached or detached and when its patch, channel count or name changes. The
 * channel count, held within what a universe has, decides both the nameless channels it offers and
 * the identifier of its mode. One visiting method serves reading and writing, with version tests
 * around the fields that came later.
 */
#include "Model/Base/Scenery/ReportItem.h"

#include <algorithm>

#include "Core/Types/Hash.h"
#include "Model/Base/Objects/ProjectVisitor.h"
#include "Model/Base/Records/FileVersions.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/RecordVisitor.h"

namespace Model::Base {

using Core::Types::Uuid;

// Versions compare as plain numbers, so 240000015, with nine digits, is older than 2023000007,
// with ten.
constexpr uint32_t firstVersionWithReportItems = 240000002;
constexpr uint32_t firstVersionWithMultiplier = 240000015;
constexpr uint32_t firstVersionWithPatchedItems = 2023000007;  // and with sections 2 and 3
constexpr uint32_t firstVersionWithItemCircuits = 2024000017;

ReportItem::ReportItem(Project* project)
    : RecordedObject(project, ObjectKind::ReportItem, true, NodeType::ReportItem),
      Patch(this, 0x480004, project) {}

void ReportItem::Detach(bool replayed) {
    // The universes are told before the base class detaches the item.
    Patch.TellUniverses({.id = 0, .replayed = replayed}, true);
    Object::Detach(replayed);
}

void ReportItem::NotifyPropertyChanged(PropertyChange change) {
    if (change.IsOneOf(Patch, ChannelCount, Name) || change.id == contentAttached)
        Patch.TellUniverses(change);
    Object::NotifyPropertyChanged(change);
}

void ReportItem::Accept(ProjectVisitor& visitor) {
    if (!visitor.VisitReportItem(*this))
        Object::Accept(visitor);
}

Core::Types::BoundingBox ReportItem::GetExtent(const ExtentQuery& query) const {
    Core::Types::BoundingBox extent;
    extent.IncludePoint(query.ViewMatrix.TransformPoint(GetSceneTransformation().GetTranslation()));
    return extent;
}

Uuid ReportItem::GetModeIdentifier() const {
    uint32_t hash = Core::Types::Hash::contentSeed;
    // The count is the only input, so two items with 4 channels share one mode and an item with 5
    // has another.
    Core::Types::Hash::AddWord(hash, uint32_t(ChannelCount.Get()));
    return Uuid::CreateNameBased(Uuid::FromString(U"72B24C44-E11D-4EBE-9EDA-E79A373A4C41"), hash);
}

uint16_t ReportItem::GetChannelCount() const {
    // Clamped before the cast: a negative count gives 0 instead of wrapping round to a large
    // number.
    return uint16_t(std::clamp<int32_t>(ChannelCount, 0, DmxUniverse::channelCount));
}

void ReportItem::GetChannels(std::vector<PatchChannel>& channels) const {
    channels.insert(channels.end(), GetChannelCount(), {.Name = U""});
}

void ReportItem::VisitRecord(RecordVisitor& record) {
    record.VisitObject(*this);
    // Older files know no sections 2 and 3. An item of section 3 is written there as 1, from a
    // local variable, so that saving to an old version leaves the property alone.
    const bool isUnknownThere = record.IsWriting() && !record.Has(firstVersionWithPatchedItems) &&
                                (Section == 2 || Section == 3);
    int32_t substitute = 1;
    record.Visit(isUnknownThere ? substitute : Section.Edit());
    record.Visit(ItemText);
    record.Visit(Name);
    // Reading an older file skips both, which leaves a new item with its default of one channel.
    if (record.Has(firstVersionWithPatchedItems)) {
        record.VisitPatch(Patch);
        record.Visit(ChannelCount);
    }
    if (IsInheritedTextInClassRecords(record.GetVersion()))
        record.Visit(InheritedText);
    if (record.Has(firstVersionWithMultiplier))
        record.Visit(Multiplier);
    record.Visit(Rating);
    record.Visit(Weight);
    if (record.Has(firstVersionWithItemCircuits))
        record.Visit(ExtraText);
}

bool ReportItem::CanSerialize(const ProjectSerializationContext& context) const {
    return context.Version >= firstVersionWithReportItems;
}

}  // namespace Model::Base
