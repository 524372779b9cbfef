#pragma once

#include <cstdint>
#include <mutex>

#include "Core/Destructable.h"
#include "Core/EventManager.h"
#include "Core/IO/Buffer.h"
#include "Platform/Network/Socket.h"

namespace Core::Networking {

// A connection to a peer, or a socket that accepts connections. Addresses and ports are in host
// order. The owner closes or deletes it before its event manager, also from inside any call.
class TCPSocket : public Destructable, private EventManager::SocketHandler {
public:
    // Called on the event manager's thread.
    class Handler {
    public:
        // Somebody connects to a listening socket. Returns who is to own and serve the new socket,
        // or null to refuse.
        virtual Handler* HandleAccept(TCPSocket* /*listening*/, TCPSocket* /*accepted*/) {
            return nullptr;
        }
        // The accepted socket is ready and belongs to this handler from now on, unless it has
        // failed: then it is deleted after the call.
        virtual void HandleConnect(TCPSocket* /*socket*/, bool /*failed*/) {}
        // Bytes were appended. Those taken are removed from the front; the rest stays for the next
        // call.
        virtual void HandleReceive(TCPSocket* socket, IO::Buffer& receiveBuffer) = 0;
        // The connection has ended and all that the peer sent has been handed over. Called once.
        virtual void HandleClose(TCPSocket* socket) = 0;

    protected:
        ~Handler() = default;
    };

    // A peer that never reads, or never completes a message, ends the connection when so many
    // bytes wait.
    static constexpr uint32_t maxWaiting = 64 << 20;

    TCPSocket() = default;
    TCPSocket(const TCPSocket&) = delete;
    TCPSocket& operator=(const TCPSocket&) = delete;
    ~TCPSocket() override { Close(); }

    // Waits at most the given time for the connection. Both are false when the socket is open
    // already.
    bool Connect(EventManager* eventManager, Handler* handler, uint32_t address, uint16_t port,
                 uint32_t milliseconds);
    bool Listen(EventManager* eventManager, Handler* handler, uint16_t port);  // 0: any free port
    void Close();

    uint16_t GetLocalPort() const { return Platform::Network::GetLocalPort(socket.Get()); }
    uint32_t GetPeerAddress() const { return peerAddress; }

    // Queues a copy; from any thread. False when the socket is closed or the peer does not read.
    bool Send(const void* data, uint32_t length);

private:
    bool Start(EventManager* eventManager, Handler* handler, Platform::Network::Socket opened);
    void End();

    void OnAccept(int descriptor) override;
    void OnReadable(int descriptor) override;
    bool OnWritable(int descriptor) override;
    void OnClose(int descriptor) override;

    EventManager* eventManager = nullptr;  // null while closed
    Handler* handler = nullptr;
    Platform::Network::Socket socket;
    uint32_t peerAddress = 0;
    bool closeReported = false;
    IO::Buffer receiveBuffer;

    std::mutex sendLock;
    IO::Buffer sendBuffer;
    uint32_t sent = 0;  // bytes at the front of the buffer that are on their way
    bool overflown = false;
};

}  // namespace Core::Networking
