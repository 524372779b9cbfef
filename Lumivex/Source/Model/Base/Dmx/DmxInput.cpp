/*
 * Carries levels from network universes to those of the project, once a frame. Update first renews
 * the connections if either side has changed, then empties the inboxes into the connections, and
 * last hands levels and overrides to the universes under a write lock that it tries but does not
 * wait for. What cannot be delivered stays pending in the connection or in the project's flag
 * until a later frame.
 */
#include "Model/Base/Dmx/DmxInput.h"

#include <utility>
#include <vector>

#include "Core/Types/String.h"
#include "Model/Base/Dmx/DmxUniverse.h"
#include "Model/Base/Document/DocumentTryWriteLock.h"
#include "Model/Base/Project/Project.h"

namespace Model::Base {

using Communication::Base::Universe;
using Core::Types::String;
using Core::Types::Uuid;

DmxInput::DmxInput(Project& project, Communication::Base::CommunicationManager& manager)
    : project(project), manager(manager) {
    manager.AddHandler(*this);
    // Makes the first Update connect, even if nothing changes before it.
    project.DmxBindingsOutdated = true;
}

DmxInput::~DmxInput() {
    // Stops the notices first, then withdraws the wishes, so that the manager no longer looks for
    // universes on behalf of this project.
    manager.RemoveHandler(*this);
    manager.SetWantedUniverses({}, {});
}

// Copies the wishes under a read lock and lets go of it before talking to the manager. Then it
// matches them with the former connections, binds the inboxes, and tells the handlers last, when
// GetSource already answers with the new state.
void DmxInput::Connect() {
    struct Wish {
        Uuid universe;
        int32_t number;  // in the network, from 0; counts unless there is a key
        String key;
        bool byNumber;
    };
    std::vector<Wish> wishes;
    {
        const DocumentReadTransactionLock lock(&project);
        // PatchBase counts from 1 and the network from 0: a PatchBase of 1 asks for number 0,
        // while 0 gives -1, which asks for nothing.
        for (const DmxUniverse* universe : project.DmxUniverses)
            wishes.push_back({universe->Identifier, universe->PatchBase - 1,
                              universe->GetExternalUniverseKey(), !universe->BlockAutoConnection});
    }

    std::map<Uuid, Connection> former = std::exchange(connections, {});
    std::vector<int32_t> wantedNumbers;
    std::vector<String> wantedKeys;
    for (const Wish& wish : wishes) {
        // Moving the node keeps the inbox in place with its binding and its undelivered changes.
        // Connections left in `former` belong to universes that are gone, and end with this
        // function.
        auto node = former.extract(wish.universe);
        Connection& connection =
            node ? connections.insert(std::move(node)).position->second
                 : connections.try_emplace(wish.universe, manager).first->second;
        Uuid source;
        if (wish.byNumber && wish.number >= 0) {
            source = manager.FindUniverseByNumber(wish.number);
            // Listed even when nothing was found, so that the manager knows what is still wanted.
            wantedNumbers.push_back(wish.number);
        } else if (!wish.byNumber && !wish.key.IsEmpty()) {
            source = manager.FindUniverseByKey(wish.key);
            wantedKeys.push_back(wish.key);
        }
        // An unchanged source keeps its binding undisturbed.
        if (source == connection.inbox.GetUniverse())
            continue;
        if (source.IsNil())
            connection.inbox.Unbind();
        else
            connection.inbox.Bind(source);
    }
    manager.SetWantedUniverses(std::move(wantedNumbers), std::move(wantedKeys));
    NameSources();
    for (DmxInputHandler* handler : Handlers)
        handler->HandleSourcesChanged();
}

// Stores copies of the entries, so the pointers from GetSource do not depend on the manager's
// list.
void DmxInput::NameSources() {
    std::map<Uuid, Universe::Entry> entries;
    for (const Universe::Entry& entry : manager.GetUniverseEntries())
        entries.emplace(entry.Identifier, entry);
    for (auto& [universe, connection] : connections) {
        const auto found = entries.find(connection.inbox.GetUniverse());
        connection.source = found == entries.end() ? std::nullopt : std::optional(found->second);
    }
}

const Universe::Entry* DmxInput::GetSource(const DmxUniverse& universe) const {
    const auto found = connections.find(universe.Identifier);
    return found != connections.end() && found->second.source ? &*found->second.source : nullptr;
}

void DmxInput::Update() {
    // Both flags are cleared before Connect, so a change that arrives during it sets them again
    // for the next frame. Reading this one separately keeps the `||` below from skipping it.
    const bool changedHere = project.DmxBindingsOutdated.exchange(false);
    if (networkChanged.exchange(false) || changedHere)
        Connect();

    const bool hasOverrides = project.DmxOverridesChanged.exchange(false);
    bool hasNews = hasOverrides;
    for (auto& [universe, connection] : connections) {
        // Adds to the bits of earlier frames, which may still wait because the document was
        // locked.
        connection.changes |= connection.inbox.TakeChanges(connection.levels);
        hasNews |= connection.changes != 0;
    }
    if (!hasNews)
        return;
    const DocumentTryWriteLock lock(&project);
    if (!lock) {
        if (hasOverrides)
            project.DmxOverridesChanged = true;  // for the next frame
        return;
    }
    for (DmxUniverse* universe : project.DmxUniverses) {
        if (hasOverrides)
            universe->ApplyOverrides();
        const auto found = connections.find(universe->Identifier);
        // The exchange marks the changes as delivered while passing them on.
        if (found != connections.end() && found->second.changes != 0)
            universe->ReceiveLevels(found->second.levels, std::exchange(found->second.changes, 0));
    }
}

}  // namespace Model::Base
