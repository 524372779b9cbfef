#include "Core/Networking/TCPSocket.h"

#include <memory>
#include <utility>

namespace Core::Networking {

bool TCPSocket::Connect(EventManager* eventManager, Handler* handler, uint32_t address,
                        uint16_t port, uint32_t milliseconds) {
    if (this->eventManager)
        return false;
    peerAddress = address;
    return Start(eventManager, handler, Platform::Network::Connect({address, port}, milliseconds));
}

bool TCPSocket::Listen(EventManager* eventManager, Handler* handler, uint16_t port) {
    return !this->eventManager && Start(eventManager, handler, Platform::Network::Listen(port));
}

bool TCPSocket::Start(EventManager* eventManager, Handler* handler,
                      Platform::Network::Socket opened) {
    if (!opened)
        return false;
    const int descriptor = opened.Get();
    {
        const std::scoped_lock sendGuard(sendLock);
        this->eventManager = eventManager;
        this->handler = handler;
        socket = std::move(opened);
        // What is left of an earlier connection.
        receiveBuffer.length = sendBuffer.length = sent = 0;
        overflown = closeReported = false;
    }
    if (eventManager->AddSocket(this, descriptor))
        return true;
    Close();
    return false;
}

void TCPSocket::Close() {
    if (!eventManager)
        return;
    const auto callbacks = eventManager->Lock();
    eventManager->RemoveSocket(this, socket.Get());
    const std::scoped_lock sendGuard(sendLock);
    eventManager = nullptr;
    socket = {};
}

bool TCPSocket::Send(const void* data, uint32_t length) {
    const std::scoped_lock sendGuard(sendLock);
    if (!socket || overflown)
        return false;
    overflown =
        length > maxWaiting - (sendBuffer.length - sent) || !sendBuffer.Append(data, length);
    eventManager->TriggerSocket(this, socket.Get());
    return !overflown;
}

void TCPSocket::OnAccept(int descriptor) {
    Platform::Network::Endpoint peer;
    auto connection = Platform::Network::Accept(descriptor, peer);
    if (!connection)
        return;
    auto accepted = std::make_unique<TCPSocket>();
    accepted->eventManager = eventManager;
    accepted->socket = std::move(connection);
    accepted->peerAddress = peer.address;
    accepted->handler = handler->HandleAccept(this, accepted.get());
    // The handler may have deleted this socket.
    Handler* newHandler = accepted->handler;
    if (!newHandler)
        return;
    if (accepted->eventManager->AddSocket(accepted.get(), accepted->socket.Get()))
        newHandler->HandleConnect(accepted.release(), false);
    else
        newHandler->HandleConnect(accepted.get(), true);
}

void TCPSocket::OnReadable(int descriptor) {
    constexpr uint32_t step = 2048;
    if (receiveBuffer.length > maxWaiting || !receiveBuffer.Reserve(step)) {
        End();
        return;
    }
    const size_t received =
        Platform::Network::Receive(descriptor, receiveBuffer.data + receiveBuffer.length, step);
    if (received == 0)
        return;
    receiveBuffer.length += static_cast<uint32_t>(received);
    handler->HandleReceive(this, receiveBuffer);
}

bool TCPSocket::OnWritable(int descriptor) {
    std::unique_lock sendGuard(sendLock);
    while (sent < sendBuffer.length && !overflown) {
        const int64_t taken =
            Platform::Network::Send(descriptor, sendBuffer.data + sent, sendBuffer.length - sent);
        if (taken == 0) {
            // Moving the smaller part only, each byte moves once at most.
            if (sent > sendBuffer.length / 2)
                sendBuffer.RemoveFront(std::exchange(sent, 0));
            return true;
        }
        sent = taken < 0 ? sendBuffer.length : sent + static_cast<uint32_t>(taken);
    }
    sendBuffer.length = sent = 0;
    if (overflown) {
        sendGuard.unlock();
        End();
    }
    return false;
}

void TCPSocket::OnClose(int) {
    if (!std::exchange(closeReported, true))
        handler->HandleClose(this);
}

void TCPSocket::End() {
    Close();
    OnClose(-1);
}

}  // namespace Core::Networking
