/*
 * Finds the devices patched to a universe among the nodes that refer to it, and puts those with
 * the same channel and mode into one group. The groups hold identifiers, and each call that needs
 * the objects looks them up again under its own lock. Collect counts the selection at its end.
 * Select changes the objects but not SelectedCount, so CountSelection has to run afterwards to
 * bring the groups up to date.
 */
#include "UI/Windows/Universes/PatchableGroup.h"

#include <algorithm>
#include <map>
#include <set>

#include "Core/Types/StringFormatter.h"
#include "Model/Base/Bodies/Material.h"
#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Fixtures/FixtureController.h"
#include "Model/Base/Media/MediaPlayer.h"
#include "Model/Base/Objects/As.h"
#include "Model/Base/Objects/Selection.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Views/Camera.h"

namespace UI::Windows {

using namespace Model::Base;
using Core::Types::String;
using Core::Types::Uuid;

namespace {

// Deleted devices still refer to their universe while undo can bring them back.
void ForEachDevice(const DmxUniverse& universe,
                   const std::function<void(DocumentNode&, UniversePatchable&)>& function) {
    universe.EnumerateReferrers([&](DocumentNode& node, uint32_t) {
        auto* device = As<UniversePatchable>(node);
        if (device && node.IsAttached())
            function(node, *device);
    });
}

// By identifier. Players and generators have nothing that could be selected.
std::map<Uuid, Object*> GetPatchedObjects(const DmxUniverse& universe) {
    // The pointers hold only under the caller's lock, so they must not outlive it. If several
    // controllers share an identifier, emplace keeps the first entry.
    std::map<Uuid, Object*> objects;
    ForEachDevice(universe, [&](DocumentNode& node, UniversePatchable& device) {
        auto* controller = As<FixtureController>(node);
        // For a controller the selectable object is its owner; any other device counts only if it
        // is an object itself.
        if (Object* object = controller ? &controller->Owner : As<Object>(node))
            objects.emplace(device.GetFixtureIdentifier(), object);
    });
    return objects;
}

// What the user knows the device by.
String GetDeviceName(const DocumentNode& node, const UniversePatchable& device) {
    if (As<FixtureController>(node))
        return String::FormatWithString(U"{0} {1}", device.GetMake())
            .AddArgument(device.GetName())
            .ToString();
    String name;
    if (const auto* camera = As<Camera>(node)) {
        name = camera->ViewName;
    } else if (const auto* player = As<MediaPlayer>(node)) {
        name = player->Name;
    } else if (!As<Object>(node)) {
        // A device that is no object is named after a material that refers to it. The first
        // attached one with a name decides.
        node.EnumerateReferrers([&](DocumentNode& referrer, uint32_t) {
            const auto* material = As<Material>(referrer);
            if (material && material->IsAttached() && name.IsEmpty())
                name = material->Name;
        });
    }
    return name.IsEmpty() ? device.GetName() : name;
}

}  // namespace

std::vector<PatchableGroup> PatchableGroup::Collect(const DmxUniverse& universe) {
    const DocumentReadTransactionLock lock(universe.GetDocument());
    // The map gives the order of the result: by channel, and by mode among equal channels.
    std::map<std::pair<uint16_t, Uuid>, PatchableGroup> sorted;
    ForEachDevice(universe, [&](DocumentNode& node, UniversePatchable& device) {
        const uint16_t channel = device.GetPatchProperty().Channel;
        const Uuid mode = device.GetModeIdentifier();
        PatchableGroup& group = sorted[{channel, mode}];
        // Only a group just created has no members. The assignment replaces the whole group, so it
        // must come before the member is added.
        if (group.Members.empty()) {
            group = {.Channel = channel, .Name = GetDeviceName(node, device), .Mode = mode};
            device.GetChannels(group.Channels);
        }
        group.Members.push_back(device.GetFixtureIdentifier());
    });
    std::vector<PatchableGroup> groups;
    for (auto& [place, group] : sorted) {
        if (!group.Channels.empty())
            groups.push_back(std::move(group));
    }
    CountSelection(universe, groups);
    return groups;
}

void PatchableGroup::CountSelection(const DmxUniverse& universe, std::span<PatchableGroup> groups) {
    const DocumentReadTransactionLock lock(universe.GetDocument());
    const std::map<Uuid, Object*> objects = GetPatchedObjects(universe);
    const auto isSelected = [&](const Uuid& member) {
        const auto found = objects.find(member);
        return found != objects.end() && found->second->Selected;
    };
    for (PatchableGroup& group : groups) {
        // The set drops repeated identifiers, so a fixture with two controllers in the group
        // counts once. Members that are gone are not found and do not count.
        const std::set<Uuid> members(group.Members.begin(), group.Members.end());
        group.SelectedCount = std::ranges::count_if(members, isSelected);
    }
}

void PatchableGroup::Select(const DmxUniverse& universe, bool toggle) const {
    if (!toggle && SelectedCount >= Members.size())
        return;
    Project& project = *universe.GetProject();
    // Held over both steps, so that no reader sees the selection empty in between.
    const DocumentWriteTransactionLock lock(&project);
    if (!toggle)
        Selection::DeselectAll(project);
    std::map<Uuid, Object*> objects = GetPatchedObjects(universe);
    for (const Uuid& member : Members) {
        // Extracting takes the object out of the map, so a member listed twice is changed once;
        // with `toggle` a second change would undo the first. A member that is gone gives an empty
        // entry and is skipped.
        if (const auto entry = objects.extract(member))
            entry.mapped()->SetSelected(!toggle || !entry.mapped()->Selected, false);
    }
}

}  // namespace UI::Windows
