#include "Communication/Base/MediaStream.h"

#include "Communication/Base/CommunicationManager.h"

namespace Communication::Base {

void MediaStream::Register() {
    Server.Manager.mediaStreams.Add(*this);
}

void MediaStream::Unregister() {
    Server.Manager.mediaStreams.Remove(*this, &MediaStreamConsumer::HandleMediaStreamClosed);
}

void MediaStream::Rename(Core::Types::String name, Core::Types::String key) {
    {
        const auto list = Server.Manager.LockMediaStreams();
        Names.Name = std::move(name);
        Names.Key = std::move(key);
    }
    Server.Manager.TellHandlers(&CommunicationManagerHandler::HandleMediaStreamsChanged);
}

}  // namespace Communication::Base
