#include "Communication/Base/MediaStream.h"

#include "Communication/Base/CommunicationManager.h"

namespace Communication::Base {

void MediaStream::Register() {
    Server.Manager.mediaStreams.Add(*this);
}

void MediaStream::Unregister() {
    Server.Manager.mediaStreams.Remove(*this, &MediaStreamConsumer::HandleMediaStreamClosed);
}

}  // namespace Communication::Base
