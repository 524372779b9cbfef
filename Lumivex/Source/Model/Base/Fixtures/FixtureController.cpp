/*
 * Ties a fixture to the DMX universe that it is patched to, and turns levels into changes of the
 * fixture through the active mode. Attaching, a new patch or mode, and new levels in the universe
 * all end in decoding; the way back, from a function value to levels, goes through
 * EncodeChannelFunction. Both ways depend on the index of the active mode and on the patch, and do
 * nothing when either is missing. The rest stores the modes, and finds the closest mode and
 * universe when settings are copied from another controller.
 */
#include "Model/Base/Fixtures/FixtureController.h"

#include <algorithm>
#include <utility>

#include "Core/IO/BlockTree.h"
#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"

namespace Model::Base {

using Core::Types::String;
using Core::Types::Uuid;
using Mode = FixtureControllerMode;

namespace {

// Serialize and Deserialize must test the same version, or all that follows the name would be read
// from the wrong place.
constexpr uint32_t firstVersionWithControllerNames = 2021000027;

// Gives the index of the first match, or -1.
template <typename Predicate>
int32_t FindMode(const std::vector<Mode>& modes, Predicate predicate) {
    const auto found = std::ranges::find_if(modes, predicate);
    return found != modes.end() ? int32_t(found - modes.begin()) : -1;
}

int32_t FindModeByChannelCount(const std::vector<Mode>& modes, size_t count) {
    return FindMode(modes, [&](const Mode& mode) { return mode.Parameters.size() == count; });
}

// The universe of the project that stands for one of another project.
DmxUniverse* FindOrAddUniverse(Project& project, const DmxUniverse& foreign) {
    // A number other than 0 decides alone: a foreign universe 3 matches the project's universe 3
    // whatever its name. With number 0 the names must be equal too.
    const int32_t number = foreign.PatchBase;
    DmxUniverse* const found = project.DmxUniverses.Find([&](const DmxUniverse& universe) {
        return universe.PatchBase == number &&
               (number != 0 || universe.Name.Get() == foreign.Name.Get());
    });
    if (found)
        return found;

    // Number and name are set before the universe joins the project, so it is never listed half
    // filled. A numbered one takes its number as its name, not the foreign name.
    auto universe = std::make_unique<DmxUniverse>(&project);
    universe->PatchBase.Edit() = number;
    universe->Name.Edit() =
        number != 0 ? String::FormatWithInt(U"{0}", number).ToString() : foreign.Name.Get();
    const DocumentWriteTransactionLock lock(&project);
    DmxUniverse* const added = project.DmxUniverses.Add(std::move(universe));
    FilterSet::IncludeInFlaggedSets(project.LayerSets, *added);
    return added;
}

}  // namespace

FixtureController::FixtureController(Fixture& owner)
    : ProjectItem(owner.GetDocument(), NodeType::FixtureController), Owner(owner) {}

// The base comes first, so that the controller is part of the document when the universes hear of
// it. A silent attach neither tells them nor decodes.
void FixtureController::Attach(DocumentNode* newParent, bool replayed, bool silent) {
    ProjectItem::Attach(newParent, replayed, silent);
    if (silent)
        return;
    Patch.TellUniverses({.id = Patch.GetId(), .replayed = replayed});
    DecodeDmx();
}

// The universes are told before the base takes the controller out of the document.
void FixtureController::Detach(bool replayed) {
    Patch.TellUniverses({.id = Patch.GetId(), .replayed = replayed}, true);
    ProjectItem::Detach(replayed);
}

// The order matters: the reset puts the whole fixture at rest, so the levels must be applied after
// it. This goes through the owner, since values that came from its other controllers are lost as
// well.
void FixtureController::NotifyPropertyChanged(PropertyChange change) {
    if (IsAttached() && change.IsOneOf(Patch, ActiveMode)) {
        Owner.ResetRealTimeState();
        Owner.RedecodeDmx();
        Patch.TellUniverses(change);
    }
    ProjectItem::NotifyPropertyChanged(change);
    // The text follows from the patch, so it is announced after it. The nested call carries
    // another id and so ends there.
    if (IsAttached() && change.id == Patch.GetId())
        NotifyPropertyChanged(change.WithId(patchTextChanged));
}

void FixtureController::NotifyReferencedNodeChanged(DocumentNode& node, PropertyChange change) {
    ProjectItem::NotifyReferencedNodeChanged(node, change);
    // Without a patch the pointer is null and equals no node, so the code below can rely on Patch.
    if (!IsAttached() || &node != Patch.Get())
        return;
    if (change.id == DmxUniverse::networkLevelsChanged ||
        change.id == DmxUniverse::programLevelsChanged)
        DecodeDmx();
    else if (change.IsOneOf(Patch->Name, Patch->PatchBase, Patch->PatchStyle))
        NotifyPropertyChanged(change.WithId(patchTextChanged));
}

Uuid FixtureController::GetFixtureIdentifier() const {
    return Owner.Identifier;
}

String FixtureController::GetMake() const {
    return Owner.Make;
}

// The name of the fixture, not the Name of this controller.
String FixtureController::GetName() const {
    return Owner.Name;
}

Uuid FixtureController::GetModeIdentifier() const {
    const Mode* mode = GetActiveMode();
    return mode ? mode->LibraryIdentifier : Uuid();
}

uint16_t FixtureController::GetChannelCount() const {
    const Mode* mode = GetActiveMode();
    return mode ? uint16_t(std::min<size_t>(mode->Parameters.size(), UINT16_MAX)) : 0;
}

// Appends to the list and leaves what the caller already has in it.
void FixtureController::GetChannels(std::vector<PatchChannel>& channels) const {
    if (const Mode* mode = GetActiveMode()) {
        for (const FixtureControllerParameter& each : mode->Parameters)
            channels.push_back({each.Name, each.Type, each.OSBPI, int32_t(each.Class)});
    }
}

// Deserialize must read in this same order. An ActiveMode of -1 is written as 0xFFFFFFFF and turns
// back into -1 on reading.
void FixtureController::Serialize(ProjectSerializationContext& context,
                                  Core::IO::StreamWriter& writer) const {
    if (context.Version >= firstVersionWithControllerNames)
        writer.WriteString(Name);
    Patch.Serialize(writer);
    writer.WriteUInt32(uint32_t(Modes.size()));
    for (const Mode& mode : Modes)
        mode.Serialize(context.Version, writer);
    writer.WriteUInt32(uint32_t(ActiveMode));
}

void FixtureController::Deserialize(ProjectDeserializationContext& context,
                                    Core::IO::StreamReader& reader) {
    if (context.Version >= firstVersionWithControllerNames)
        Name = reader.ReadString();
    Patch.Deserialize(reader);
    // The failure test on each round keeps a damaged count from driving the loop on past the end
    // of the data.
    for (uint32_t left = reader.ReadUInt32(); left > 0 && !context.HasFailedWith(reader); --left)
        AddMode(Mode::Deserialize(context, reader));
    // AddMode has already made the first mode active, so a stored -1 leaves index 0 when there are
    // modes. An index beyond the list is kept, and GetActiveMode then gives null.
    if (const auto active = int32_t(reader.ReadUInt32()); active != -1)
        ActiveMode.Edit() = active;
    // Called for its effect on the context: it catches a failure in the last reads, which the loop
    // did not test.
    context.HasFailedWith(reader);
}

void FixtureController::DeserializeBlockTree(ProjectDeserializationContext& context,
                                             const Core::IO::BlockTree& element) {
    Patch.DeserializeBlockTree(context, element);
    element.ForEachChildNamed(U"Mode", [&](const Core::IO::BlockTree& child) {
        AddMode(Mode::DeserializeBlockTree(context, child));
        return true;
    });
    // The -1 marks an element without a value, which leaves the choice made by AddMode.
    int32_t active = -1;
    element.ReadData(context, U"ActiveMode", &active, sizeof active);
    if (active != -1)
        ActiveMode.Edit() = active;
}

// Adding may move the list in memory, so pointers from GetActiveMode do not outlast this call.
void FixtureController::AddMode(Mode mode) {
    Modes.emplace_back(std::move(mode)).Finalize();
    if (ActiveMode == -1)
        ActiveMode.Edit() = 0;
}

// The index may be -1 or lie beyond the modes, so callers must expect null.
const Mode* FixtureController::GetActiveMode() const {
    return ActiveMode >= 0 && size_t(ActiveMode) < Modes.size() ? &Modes[ActiveMode] : nullptr;
}

Mode* FixtureController::GetActiveMode() {
    return const_cast<Mode*>(std::as_const(*this).GetActiveMode());
}

bool FixtureController::SetModeByChannelCount(uint16_t count, bool recordUndo) {
    const int32_t index = FindModeByChannelCount(Modes, count);
    if (index >= 0)
        ActiveMode.Set(index, recordUndo);
    return index >= 0;
}

// Tries the library identifier, then the display name, then the number of channels, and settles
// for the first mode. Nil identifiers are skipped, or two unrelated modes without one would match.
// For a wanted mode with 16 parameters and no match by identifier or name, the first mode with 16
// is taken.
int32_t FixtureController::FindModeLike(const Mode& wanted) const {
    int32_t index = FindMode(Modes, [&](const Mode& mode) {
        return !mode.LibraryIdentifier.IsNil() &&
               mode.LibraryIdentifier == wanted.LibraryIdentifier;
    });
    if (index < 0) {
        index = FindMode(Modes, [&](const Mode& mode) {
            return mode.DisplayNameWithChannels == wanted.DisplayNameWithChannels;
        });
    }
    if (index < 0)
        index = FindModeByChannelCount(Modes, wanted.Parameters.size());
    return std::max(index, 0);
}

void FixtureController::AssignFrom(const FixtureController& source, bool sameFixtureType,
                                   bool copyPatch) {
    // Modes of another type of fixture have nothing in common with these, so the first mode is
    // taken instead.
    const Mode* wanted = sameFixtureType ? source.GetActiveMode() : nullptr;
    ActiveMode.SetWithoutUndo(wanted ? FindModeLike(*wanted) : 0);

    Project* const project = GetProject();
    // A source without a patch leaves the patch of this controller as it was.
    if (!copyPatch || !source.Patch || !project)
        return;
    DmxUniverse* const universe = project == source.GetProject()
                                      ? source.Patch.Get()
                                      : FindOrAddUniverse(*project, *source.Patch.Get());
    Patch.Set(universe, source.Patch.Channel, false);
}

void FixtureController::DecodeDmx() {
    Mode* const mode = GetActiveMode();
    // The span starts at the patched channel, so with Channel 10 the first level handed to the
    // mode is the one at index 10. The range test must come first, since a subspan that starts
    // beyond the end is undefined.
    if (mode && Patch && Patch.Channel < DmxUniverse::channelCount)
        mode->DecodeDmx(Owner, std::span(Patch->GetEffectiveLevels()).subspan(Patch.Channel));
}

// Forgetting the levels first makes each of them count as new, so values lost in a reset are
// applied again.
void FixtureController::RedecodeDmx() {
    if (Mode* const mode = GetActiveMode()) {
        for (FixtureControllerParameter& parameter : mode->Parameters)
            parameter.ForgetLevel();
    }
    DecodeDmx();
}

// An attribute of None and cells 0 to 0 in the request stand for any. Otherwise one command must
// hold the whole range: cells 1 to 4 carry a request for 2 to 3, but 1 to 2 and 3 to 4 together do
// not. Commands with Override do not count.
bool FixtureController::CarriesChannelFunction(const FixtureControllerCommand& request) const {
    const bool anyAttribute = request.Attribute == RealTime::FunctionAttribute::None;
    const bool anyCell = request.FirstCell == 0 && request.LastCell == 0;
    bool carries = false;
    if (const Mode* mode = GetActiveMode()) {
        mode->ForEachCommand([&](const FixtureControllerCommand& command) {
            const bool holdsCells =
                command.FirstCell <= request.FirstCell && command.LastCell >= request.LastCell;
            carries |= command.Function == request.Function && command.Emitter == request.Emitter &&
                       !command.Override && (anyCell || holdsCells) &&
                       (anyAttribute || command.Attribute == request.Attribute);
        });
    }
    return carries;
}

// With an active mode and a patch, the result is that of the mode, which may also be false.
bool FixtureController::EncodeChannelFunction(const FixtureControllerCommand& request, float value,
                                              DmxUniverseFeedbackBuffer* buffer) const {
    const Mode* mode = GetActiveMode();
    return mode && Patch &&
           mode->EncodeChannelFunction(*Patch.Get(), Patch.Channel, request, value, buffer);
}

}  // namespace Model::Base
