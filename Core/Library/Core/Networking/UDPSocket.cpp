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
    if (this->eventManager)
        return false;
    if (reception == Reception::Everything) {
        unicast = Platform::Network::OpenDatagramSocket(port);
        if (!unicast)
            return false;
        port = Platform::Network::GetLocalPort(unicast.Get());
    }
    this->eventManager = eventManager;
    this->handler = handler;
    this->port = port;
    receiveBuffer = std::make_shared<ReceiveBuffer>();
    if (unicast && !eventManager->AddSocket(this, unicast.Get())) {
        Close();
        return false;
    }
    return true;
}

void UDPSocket::Close() {
    if (!eventManager)
        return;
    const auto callbacks = eventManager->Lock();
    for (const Group& group : groups)
        eventManager->RemoveSocket(this, group.socket.Get());
    groups.clear();
    eventManager->RemoveSocket(this, unicast.Get());
    receiveBuffer->closed = true;
    receiveBuffer.reset();

    const std::scoped_lock queueGuard(queueLock);
    eventManager = nullptr;
    unicast = {};
    sendQueue.clear();
}

bool UDPSocket::JoinMulticastGroup(uint32_t interface, uint32_t group) {
    const auto isSame = [&](const Group& each) {
        return each.interface == interface && each.address == group;
    };
    if (!eventManager || std::ranges::any_of(groups, isSame))
        return false;
    auto socket = Platform::Network::OpenGroupSocket(interface, {group, port});
    if (!socket || !eventManager->AddSocket(this, socket.Get()))
        return false;
    groups.push_back({interface, group, std::move(socket)});
    return true;
}

void UDPSocket::LeaveMulticastGroup(uint32_t interface, uint32_t group) {
    std::erase_if(groups, [&](const Group& each) {
        if (each.interface != interface || each.address != group)
            return false;
        eventManager->RemoveSocket(this, each.socket.Get());
        return true;
    });
}

bool UDPSocket::SendTo(uint32_t address, uint16_t port, const void* data, uint32_t length) {
    if (length > Platform::Network::maxDatagramSize)
        return false;
    const auto* bytes = static_cast<const uint8_t*>(data);
    const std::scoped_lock queueGuard(queueLock);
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
    const std::scoped_lock queueGuard(queueLock);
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
