#pragma once

#include <utility>

#include "Communication/Base/MediaConduit.h"
#include "Communication/Base/MediaServer.h"
#include "Core/Concurrency/CriticalSection.h"
#include "Core/Types/Collections/PtrList.h"

namespace Communication::Base {

class MediaStream;

class MediaStreamConsumer {
public:
    // The stream is about to go and has forgotten the consumer. On any thread, with the list of
    // streams and the stream locked, so only a small lock may be taken.
    virtual void HandleMediaStreamClosed(MediaStream& stream) = 0;

protected:
    ~MediaStreamConsumer() = default;
};

// One output of a media server. Consumers find it through CommunicationManager::OpenMediaStream and
// take its frames from the conduit.
class MediaStream : public Core::ReferenceCounted {
public:
    struct Entry {
        Core::Types::String Name;  // for the user, below that of the server
        Core::Types::String Key;   // finds it again in the next run: "LasergraphDSP/0"
        Core::Types::Uuid Identifier = Core::Types::Uuid::CreateRandom();
    };

    MediaStream(MediaServer& server, Entry names) : Server(server), Names(std::move(names)) {}

    // Puts it into the manager's list, and out of it again before its owner lets go of it.
    void Register();
    void Unregister();
    // Its consumers stay. Those who wait for the new key hear that the list has changed.
    void Rename(Core::Types::String name, Core::Types::String key);

    MediaServer& Server;
    Entry Names;  // changed by Rename alone; others than its owner read them with the list locked
    const Core::Types::Ref<MediaConduit> Conduit = new MediaConduit;

private:
    friend class CommunicationManager;

    Core::Concurrency::CriticalSection lock;  // guards the handlers and calls to them
    Core::Types::Collections::PtrList<MediaStreamConsumer> handlers;
};

}  // namespace Communication::Base
