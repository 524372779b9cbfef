/*
 * Enters a media server in its manager's list or removes it; handlers hear of either afterwards.
 */
#include "Communication/Base/MediaServer.h"

#include "Communication/Base/CommunicationManager.h"

namespace Communication::Base {

void MediaServer::Register() {
    Manager.mediaServers.Add(*this);
}

void MediaServer::Unregister() {
    Manager.mediaServers.Remove(*this);
}

}  // namespace Communication::Base
