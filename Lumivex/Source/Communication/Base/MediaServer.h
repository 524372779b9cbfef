#pragma once

#include <utility>

#include "Core/Destructable.h"
#include "Core/Types/String.h"
#include "Core/Types/Uuid.h"

namespace Communication::Base {

class CommunicationManager;

// A source of pictures or laser frames, which come in media streams.
class MediaServer : public Core::Destructable {
public:
    MediaServer(CommunicationManager& manager, Core::Types::String name,
                Core::Types::String location)
        : Manager(manager), Name(std::move(name)), Location(std::move(location)) {}
    MediaServer(const MediaServer&) = delete;
    MediaServer& operator=(const MediaServer&) = delete;

    // Puts it into the manager's list, and out of it again before it is deleted.
    void Register();
    void Unregister();

    CommunicationManager& Manager;
    const Core::Types::Uuid Identifier = Core::Types::Uuid::CreateRandom();
    const Core::Types::String Name;
    const Core::Types::String Location;  // for the user: an address or "(in-process)"
};

}  // namespace Communication::Base
