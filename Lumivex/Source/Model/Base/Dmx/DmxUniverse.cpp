/*
 * Works out the levels that a universe shows, and translates between patch addresses and text.
 * Levels from the network, the program and feedback go into the live or blind set;
 * UpdateEffectiveLevels picks one set, lays the overrides on top and notifies. Overrides take a
 * detour: setters fill a pending copy under a mutex and raise the project's flag, and
 * ApplyOverrides later takes that copy over. Addresses are either absolute numbers across
 * universes or a universe with a channel, counted from 1 in text and from 0 in code.
 */
#include "Model/Base/Dmx/DmxUniverse.h"

#include <algorithm>
#include <charconv>

#include "Application/Settings/Translator.h"
#include "Core/Clock.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Project/Project.h"

namespace Model::Base {

using Application::Translator;
using Communication::Base::Universe;
using Core::Types::String;

namespace {

constexpr int64_t blindLevelsLast = 1500;  // milliseconds after the last packet
constexpr uint32_t firstVersionWithPatchStyle = 240000003;

// Files from before the patch style imply it by their number: one without a number is addressed by
// name.
DmxUniverse::PatchStyles GetFormerPatchStyle(int32_t patchBase) {
    return patchBase != 0 ? DmxUniverse::PatchStyles::Contiguous
                          : DmxUniverse::PatchStyles::Indexed;
}

// What a text begins with, clamped to 32 bits; 0 without digits.
int32_t ParseLeadingNumber(const String& text) {
    // Owns the characters that the view and pointers below refer to. "12 Stage" gives 12, and
    // 99999999999 gives INT32_MAX, since `from_chars` reports the overflow but leaves the number
    // at 0.
    const auto ascii = text.ToAscii();
    const std::string_view digits = ascii.get();
    const char* start = digits.data() + std::min(digits.find_first_not_of(" \t"), digits.size());
    int32_t number = 0;
    if (std::from_chars(start, digits.data() + digits.size(), number).ec ==
        std::errc::result_out_of_range)
        number = *start == '-' ? INT32_MIN : INT32_MAX;
    return number;
}

}  // namespace

DmxUniverse::DmxUniverse(Project* project) : RecordedItem(project, NodeType::DmxUniverse) {}

void DmxUniverse::NotifyPropertyChanged(PropertyChange change) {
    // The levels follow the new mode before the base class passes the change on, so listeners
    // already find them up to date.
    if (IsAttached() && change.id == BlindLevelsMode.GetId())
        UpdateEffectiveLevels(false);
    ProjectItem::NotifyPropertyChanged(change);
}

// In the default case the answer depends on the clock: blind levels count up to 1499 ms after
// their packet and no longer at 1500. `inputActive` keeps the answer that the effective levels
// were last made with.
bool DmxUniverse::IsInputActive() const {
    switch (BlindLevelsMode.Get()) {
        case BlindModes::Never:
            return false;
        case BlindModes::Only:
            return true;
        default:
            return Core::Clock::GetMilliseconds() - levels.blindTime < blindLevelsLast;
    }
}

void DmxUniverse::ReceiveLevels(const Universe::Levels& received, uint8_t changes) {
    levels.Take(received, changes);
    // Most packets bring nothing new, and then nobody needs to hear of them.
    const bool active = IsInputActive();
    // An update is due when the other set takes over, or when the set on show has changed. New
    // live levels are stored but not announced while the blind ones are shown.
    if (active != inputActive ||
        (changes & (active ? Universe::blindChanged : Universe::liveChanged)) != 0)
        UpdateEffectiveLevels(true);
}

// Writes to the live set, so the value shows only while neither blind levels nor an override cover
// it.
void DmxUniverse::SetLevel(uint16_t channel, uint8_t level) {
    if (channel >= channelCount)
        return;
    levels.live[channel] = level;
    UpdateEffectiveLevels(false);
}

// Takes over just the marked channels, and notifies once for the whole batch rather than for each
// of them.
void DmxUniverse::ApplyFeedbackLevels(const Levels& newLevels,
                                      const std::bitset<channelCount>& changed) {
    for (uint16_t channel = 0; channel < channelCount; ++channel) {
        if (changed[channel])
            levels.live[channel] = newLevels[channel];
    }
    UpdateEffectiveLevels(false);
}

void DmxUniverse::UpdateEffectiveLevels(bool fromNetwork) {
    inputActive = IsInputActive();
    // Starts again from the chosen set each time, so a channel whose override has gone returns to
    // its own level.
    effectiveLevels = inputActive ? levels.blind : levels.live;
    if (overridden.any()) {
        for (uint16_t channel = 0; channel < channelCount; ++channel) {
            if (overridden[channel])
                effectiveLevels[channel] = overrides[channel];
        }
    }
    const DocumentWriteTransactionLock lock(GetDocument());
    // The two ids let listeners tell levels that came in from the network from those set here.
    NotifyPropertyChanged({fromNetwork ? networkLevelsChanged : programLevelsChanged});
}

// Adds to the overrides already pending or in force; channels outside the span keep theirs. Levels
// past the last channel are dropped: with 512 channels, four levels from 510 on set 510 and 511.
void DmxUniverse::SetOverrides(uint16_t firstChannel, std::span<const uint8_t> newLevels) {
    {
        const std::scoped_lock guard(overrideLock);
        for (size_t channel = firstChannel; const uint8_t level : newLevels) {
            if (channel >= channelCount)
                break;
            nextOverrides[channel] = level;
            nextOverridden.set(channel++);
        }
        hasNextOverrides = true;
    }
    // Raised after the pending data is complete, so whoever sees the flag finds the levels.
    TellOverrides();
}

void DmxUniverse::ClearOverrides() {
    {
        const std::scoped_lock guard(overrideLock);
        // Clearing the marks is enough, because a level without its mark is not read.
        nextOverridden.reset();
        hasNextOverrides = true;
    }
    TellOverrides();
}

void DmxUniverse::TellOverrides() {
    if (Project* project = GetProject())
        project->DmxOverridesChanged = true;
}

// Returns false if nothing has been set or cleared since the last call. The pending copy is kept,
// as later calls of SetOverrides build on it.
bool DmxUniverse::ApplyOverrides() {
    {
        const std::scoped_lock guard(overrideLock);
        if (!std::exchange(hasNextOverrides, false))
            return false;
        overrides = nextOverrides;
        overridden = nextOverridden;
    }
    // Outside the mutex, so that listeners do not run while it is held.
    UpdateEffectiveLevels(false);
    return true;
}

// The order of the visits is part of the format.
void DmxUniverse::VisitRecord(RecordVisitor& record) {
    record.VisitItem(*this);
    record.Visit(Name, U"Name");
    record.Visit(PatchBase, U"PatchBase");
    if (record.Has(firstVersionWithPatchStyle))
        record.Visit(PatchStyle);
    // Needs the PatchBase read above.
    if (record.IsReadingBefore(firstVersionWithPatchStyle))
        PatchStyle.Edit() = GetFormerPatchStyle(PatchBase);
    record.Visit(BlockAutoConnection, U"BlockAutoConnection");
    record.Visit(ShowLevelsInDMX, U"ShowLevelsInDMX");
    record.Visit(externalUniverseKey, U"EDCUniverseRecreationData");
    record.Visit(levels.live, U"LiveLevels");
    // Without a notification; blind levels and overrides join in with the next update.
    if (record.SetsValues())
        effectiveLevels = levels.live;
}

// Number 3 reads "3.1-512" when indexed and "1025-1536" when contiguous. The product is taken in
// 64 bits, since a large number times the channels would overflow 32.
String DmxUniverse::FormatPatchBase(int32_t number, PatchStyles style) {
    if (style == PatchStyles::Indexed)
        return String::FormatWithUnsigned(U"{0}.1-512", uint32_t(number)).ToString();
    const int64_t last = int64_t{number} * channelCount;
    return String::Formatter(U"{0}-{1}")
        .AddPrintfArgument("%lld", static_cast<long long>(last - channelCount + 1))
        .AddPrintfArgument("%lld", static_cast<long long>(last))
        .ToString();
}

String DmxUniverse::FormatPatchAddress(const DmxUniverse* universe, uint16_t channel) {
    if (!universe)
        return Translator::Translate(U"Fixture", U"Unpatched");
    if (universe->PatchStyle == PatchStyles::Contiguous) {
        // Channel 0 of the universe with PatchBase 2 gives 513.
        const int64_t address = (int64_t{universe->PatchBase} - 1) * channelCount + channel + 1;
        return String::Formatter(U"{0}")
            .AddPrintfArgument("%lld", static_cast<long long>(address))
            .ToString();
    }
    return String::FormatWithString(U"{0}.{1}", universe->Name).AppendInt(channel + 1).ToString();
}

// Reads what FormatPatchAddress writes for a patched channel. Empty text succeeds with an empty
// address, which means unpatched. After a failure the address may hold a channel, but no universe.
bool DmxUniverse::ParsePatchAddress(const String& text, const Project& project,
                                    PatchAddress& address) {
    address = {};
    if (text.IsEmpty())
        return true;
    constexpr std::u32string_view separators = U":.,/-";
    const std::u32string_view view = text.View();
    const size_t end = view.find_last_not_of(separators);
    // The last separator before the final part splits the text, so names may contain separators:
    // "Stage-2.5" is channel 5 of "Stage-2". With nothing but separators in front, the number is
    // absolute.
    const size_t separator = end == view.npos ? view.npos : view.find_last_of(separators, end);
    const bool isAbsolute =
        separator == view.npos || view.find_first_not_of(separators) > separator;

    const String number = isAbsolute ? text : String::FromUtf32(view.substr(separator + 1));
    if (!number.ParseUnsigned())
        return false;
    const uint64_t value = std::strtoull(number.ToAscii().get(), nullptr, 10);
    if (value == 0)
        return false;
    if (isAbsolute) {
        // 513 gives universe 2 and, further down, channel 0; 1024 gives universe 2 and channel
        // 511. Working from `value - 1` keeps the last channel in its own universe.
        const int64_t universe = int64_t((value - 1) / channelCount + 1);
        address.Universe = project.DmxUniverses.Find(
            [&](const DmxUniverse& candidate) { return candidate.PatchBase == universe; });
    } else if (value <= channelCount) {
        address.Universe = FindByText(String::FromUtf32(view.substr(0, separator)), project);
    }
    address.Channel = uint16_t((value - 1) % channelCount);
    return address.Universe != nullptr;
}

// Tries the exact name, then the name in any case, then the number at its start. A universe named
// "2" thus goes before the one with PatchBase 2.
DmxUniverse* DmxUniverse::FindByText(const String& text, const Project& project) {
    for (const bool caseSensitive : {true, false}) {
        if (DmxUniverse* found = project.DmxUniverses.Find([&](const DmxUniverse& candidate) {
                return candidate.Name->Compare(text, caseSensitive) == 0;
            }))
            return found;
    }
    const int32_t number = ParseLeadingNumber(text);
    if (number == 0)
        return nullptr;  // a name that no universe has, not the universes without a number
    return project.DmxUniverses.Find(
        [&](const DmxUniverse& candidate) { return candidate.PatchBase == number; });
}

// Natural order puts "Universe 2" before "Universe 10".
bool IsUniverseBefore(const DmxUniverse& a, const DmxUniverse& b) {
    return a.Name->CompareNatural(b.Name) < 0;
}

}  // namespace Model::Base
