#include "Core/Networking/UDPSocket.h"

#include <algorithm>

#include "Platform/Network/Datagrams.h"

namespace Core::Networking {

struct UDPSocket::ReceiveBuffer {
    Platform::Network::DatagramReader reader;
    bool closed = false;
};

bool UDPSocket::Open(EventManager* eventManager, Handler* handler, uint16_t port,
                     Reception reception) {
    const std::scoped_lock guard(lock);
    if (this->eventManager)
        return false;
    this->handler = handler;
    receiveBuffer = std::make_shared<ReceiveBuffer>();
    if (reception == Reception::everything) {
        auto socket = Platform::Network::OpenDatagramSocket(port);
        if (!socket)
            return false;
        port = Platform::Network::GetLocalPort(socket.Get());
        // The first datagram may come at once, and its handler may close this socket.
        this->eventManager = eventManager;
        if (!eventManager->AddSocket(this, socket.Get())) {
            this->eventManager = nullptr;
            return false;
        }
        unicast = std::move(socket);
    }
    this->eventManager = eventManager;
    this->port = port;
    return true;
}

void UDPSocket::Close() {
    if (!eventManager)
        return;
    const auto callbacks = eventManager->Lock();
    const std::scoped_lock guard(lock);
    for (const Group& group : groups)
        eventManager->RemoveSocket(this, group.socket.Get());
    groups.clear();
    eventManager->RemoveSocket(this, unicast.Get());
    unicast = {};
    sendQueue.clear();
    eventManager = nullptr;
    receiveBuffer->closed = true;
    receiveBuffer.reset();
}

bool UDPSocket::JoinMulticastGroup(uint32_t interface, uint32_t group) {
    const std::scoped_lock guard(lock);
    if (!eventManager || FindGroup(interface, group) != groups.end())
        return false;
    auto socket = OpenGroup(interface, group);
    if (!socket)
        return false;
    groups.push_back({interface, group, std::move(socket)});
    return true;
}

void UDPSocket::LeaveMulticastGroup(uint32_t interface, uint32_t group) {
    if (!eventManager)
        return;
    const auto callbacks = eventManager->Lock();
    const std::scoped_lock guard(lock);
    const auto found = FindGroup(interface, group);
    if (found == groups.end())
        return;
    eventManager->RemoveSocket(this, found->socket.Get());
    groups.erase(found);
}

void UDPSocket::MoveGroups(uint32_t interface) {
    if (!eventManager)
        return;
    const auto callbacks = eventManager->Lock();
    const std::scoped_lock guard(lock);
    for (Group& group : groups) {
        eventManager->RemoveSocket(this, group.socket.Get());
        group.interface = interface;
        group.socket = {};  // first, or the system sees no change and does not tell the switch
        group.socket = OpenGroup(interface, group.address);
    }
}

Platform::Network::Socket UDPSocket::OpenGroup(uint32_t interface, uint32_t group) {
    auto socket = Platform::Network::OpenGroupSocket(interface, {group, port});
    if (socket && !eventManager->AddSocket(this, socket.Get()))
        return {};
    return socket;
}

std::vector<UDPSocket::Group>::iterator UDPSocket::FindGroup(uint32_t interface, uint32_t group) {
    return std::ranges::find_if(groups, [&](const Group& each) {
        return each.interface == interface && each.address == group;
    });
}

bool UDPSocket::SendTo(uint32_t address, uint16_t port, const void* data, uint32_t length) {
    if (length > Platform::Network::maxDatagramSize)
        return false;
    const auto* bytes = static_cast<const uint8_t*>(data);
    const std::scoped_lock guard(lock);
    if (!unicast)
        return false;
    sendQueue.push_back({{address, port}, {bytes, bytes + length}});
    eventManager->TriggerSocket(this, unicast.Get());
    return true;
}

void UDPSocket::OnReadable(int descriptor) {
    const auto buffer = receiveBuffer;  // the handler may close or delete this socket
    for (const auto& datagram : buffer->reader.Receive(descriptor)) {
        if (datagram.length == 0)
            continue;
        handler->HandleDatagram(this, datagram.sender.address, datagram.sender.port, datagram.data,
                                datagram.length);
        if (buffer->closed)
            return;
    }
}

bool UDPSocket::OnWritable(int descriptor) {
    const std::scoped_lock guard(lock);
    if (descriptor != unicast.Get())
        return false;
    while (!sendQueue.empty()) {
        const Message& message = sendQueue.front();
        if (!Platform::Network::SendDatagram(descriptor, message.destination, message.data.data(),
                                             message.data.size()))
            return true;
        sendQueue.pop_front();
    }
    return false;
}

}  // namespace Core::Networking
