/*
 * Patches devices in three steps: it groups them into blocks that share an address, finds a place
 * for the blocks while asking the user about full universes, and only then writes the result under
 * one write transaction. Until that last step the places exist only in the blocks, so abandoning
 * leaves the patches untouched. The place after the last block is stored in the project as the
 * start of the next patch.
 */
#include "Model/Operations/PatchOperation.h"

#include <algorithm>
#include <optional>
#include <span>

#include "Model/Base/Dmx/DmxUniverse.h"
#include "Model/Base/Dmx/UniversePatchable.h"
#include "Model/Base/Project/Project.h"
#include "Model/Operations/SelectionQueries.h"

namespace Model::Operations {

using Base::DmxUniverse;
using Base::UniversePatchable;
using Overflow = PatchOperation::PromptHandler::Overflow;

namespace {

struct Place {
    DmxUniverse* universe = nullptr;
    uint32_t address = 0;  // may lie past its end
};

// The devices that share an address.
struct OverlappingFixturesBlock {
    std::span<UniversePatchable* const> devices;
    uint32_t footprint = 0;  // the most channels that one of them has
    Place place;             // without a universe until it has found room
};

std::vector<OverlappingFixturesBlock> FormBlocks(const PatchOperation& patch) {
    std::vector<OverlappingFixturesBlock> blocks;
    for (std::span rest = patch.Patchables; !rest.empty();) {
        OverlappingFixturesBlock& block = blocks.emplace_back();
        // At least 1 and at most what is left: 5 devices with 2 to an address form blocks of 2, 2
        // and 1. The spans point into Patchables, which must not change while the blocks are in
        // use.
        block.devices = rest.first(std::clamp<size_t>(patch.FixturesPerChannel, 1, rest.size()));
        for (const UniversePatchable* device : block.devices)
            block.footprint = std::max<uint32_t>(block.footprint, device->GetChannelCount());
        rest = rest.subspan(block.devices.size());
    }
    return blocks;
}

// An offset of 20 with a footprint of 16 leaves 4 channels free between blocks.
uint32_t GetStep(const PatchOperation& patch, const OverlappingFixturesBlock& block) {
    return patch.ChannelOffset != 0 ? patch.ChannelOffset : block.footprint;
}

// Null also when two have that number.
DmxUniverse* FindNextUniverse(const Base::Project& project, const DmxUniverse& universe) {
    const auto isNext = [&](const DmxUniverse* other) {
        // Widened so that adding 1 cannot overflow at the highest number.
        return other->PatchBase == int64_t{universe.PatchBase} + 1;
    };
    if (std::ranges::count_if(project.DmxUniverses, isNext) != 1)
        return nullptr;
    return *std::ranges::find_if(project.DmxUniverses, isNext);
}

// Returns where another block would go; none when the user abandons the patch.
std::optional<Place> PlaceBlocks(const PatchOperation& patch, PatchOperation::PromptHandler& prompt,
                                 std::span<OverlappingFixturesBlock> blocks) {
    Place place{patch.Universe, patch.Address};
    Overflow answer = Overflow::ContinueOnce;
    for (OverlappingFixturesBlock& block : blocks) {
        // A block must fit as a whole: with 512 channels, 16 at address 500 would end at 516, so
        // the block moves on. The minimum of 1 keeps a device without channels on an address that
        // exists.
        if (place.address + std::max(block.footprint, 1u) > DmxUniverse::channelCount) {
            DmxUniverse* const next = FindNextUniverse(patch.Project, *place.universe);
            // Only Continue spares later questions; after ContinueOnce, which is also the initial
            // value, the next overflow asks again.
            if (answer != Overflow::Continue || !next)
                answer = prompt.AskOverflow(patch, *place.universe, next);
            if (answer == Overflow::Abandon)
                return std::nullopt;
            // The blocks from here on keep a null universe, which unpatches their devices when
            // they are written.
            if (answer == Overflow::Stop || !next)
                break;
            place = {next, 0};
        }
        block.place = place;
        place.address += GetStep(patch, block);
    }
    return place;
}

void SetPatch(Base::UniversePatchProperty& property, const Place& place) {
    if (property.Get() != place.universe || property.Channel != place.address)
        property.Set(place.universe, static_cast<uint16_t>(place.address), true);
}

void Remember(const PatchOperation& patch, Place end) {
    // With 512 channels, an end at 512 becomes address 0 of the next universe, or 511 of the same
    // one if there is no next.
    if (end.address >= DmxUniverse::channelCount) {
        DmxUniverse* const next = FindNextUniverse(patch.Project, *end.universe);
        end = next ? Place{next, 0} : Place{end.universe, DmxUniverse::channelCount - 1u};
    }
    SetPatch(patch.Project.PatchStartAddress, end);
    patch.Project.PatchFixtureOverlap.Set(patch.FixturesPerChannel, true);
    patch.Project.PatchNumber.Set(patch.ChannelOffset, true);
}

}  // namespace

PatchOperation::PatchOperation(Base::Project& project)
    : Project(project),
      Patchables(GetSelectionUniversePatchablesOperation::Execute(project)),
      Universe(project.PatchStartAddress.Get()),
      Address(project.PatchStartAddress.Channel),
      FixturesPerChannel(project.PatchFixtureOverlap),
      ChannelOffset(static_cast<uint16_t>(project.PatchNumber)) {}

void PatchOperation::Execute(PromptHandler& prompt, DmxUniverse* universe, uint16_t address) {
    if (universe) {
        Universe = universe;
        Address = address;
    }
    const bool needsConfirmation = !universe || Patchables.size() > 1;
    // Universe is tested after Confirm, which may have chosen one. The blocks are formed later
    // still, since Confirm may also change the devices and settings.
    if ((needsConfirmation && !prompt.Confirm(*this)) || !Universe)
        return;
    std::vector<OverlappingFixturesBlock> blocks = FormBlocks(*this);
    const std::optional<Place> end = PlaceBlocks(*this, prompt, blocks);
    if (!end)
        return;

    const Base::DocumentWriteTransactionLock lock(&Project);
    for (const OverlappingFixturesBlock& block : blocks) {
        for (UniversePatchable* device : block.devices)
            SetPatch(device->GetPatchProperty(), block.place);
    }
    Remember(*this, *end);
}

uint32_t PatchOperation::GetRequiredChannelCount() const {
    const std::vector<OverlappingFixturesBlock> blocks = FormBlocks(*this);
    uint32_t count = 0;
    // The last block needs just its footprint: three blocks of 16 with an offset of 20 take 20 +
    // 20 + 16 = 56. Without devices the count is 0.
    for (const OverlappingFixturesBlock& block : blocks)
        count += &block == &blocks.back() ? block.footprint : GetStep(*this, block);
    return count;
}

void UnpatchSelection(Base::Project& project) {
    const Base::DocumentWriteTransactionLock lock(&project);
    for (UniversePatchable* device :
         GetSelectionUniversePatchablesOperation::Execute(project, true))
        SetPatch(device->GetPatchProperty(), {});
}

}  // namespace Model::Operations
