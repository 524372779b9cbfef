#pragma once

#include <cstdint>
#include <deque>
#include <memory>
#include <mutex>
#include <vector>

#include "Core/Destructable.h"
#include "Core/EventManager.h"
#include "Platform/Network/Socket.h"

namespace Core::Networking {

// Sends and receives datagrams on one local port. Other sockets and programs may use the same port.
//
//   unicast      one descriptor for what is sent to this computer or broadcast, and for sending
//   groups       one descriptor for each joined group, because the system hands the unicast of a
//                shared port to the descriptor that was opened last, and a group to all of them
//
// Addresses and ports are in host order. The owner closes or deletes the socket before its event
// manager; both may be done from inside HandleDatagram.
class UDPSocket : public Destructable, private EventManager::SocketHandler {
public:
    class Handler {
    public:
        // On the event manager's thread. The data is valid during the call only, and never empty.
        virtual void HandleDatagram(UDPSocket* socket, uint32_t address, uint16_t port,
                                    const uint8_t* data, uint32_t length) = 0;

    protected:
        ~Handler() = default;
    };

    enum class Reception {
        everything,
        groupsOnly,  // leaves the unicast of a shared port to others; cannot send
    };

    UDPSocket() = default;
    UDPSocket(const UDPSocket&) = delete;
    UDPSocket& operator=(const UDPSocket&) = delete;
    ~UDPSocket() override { Close(); }

    // False when it is open already or the port cannot be had. Port 0: any free one.
    bool Open(EventManager* eventManager, Handler* handler, uint16_t port,
              Reception reception = Reception::everything);
    void Close();
    uint16_t GetPort() const { return port; }

    // The interface is given by its index or by one of its addresses. False when the system refuses
    // or the group is joined there already. Joining may be done under any lock; leaving, moving and
    // closing wait for a running callback, as EventManager::RemoveSocket does.
    bool JoinMulticastGroup(uint32_t interface, uint32_t group);
    void LeaveMulticastGroup(uint32_t interface, uint32_t group);
    // Joins all groups again, now on this interface. The old one may have been unplugged.
    void MoveGroups(uint32_t interface);

    // Queues a copy; from any thread. False when the datagram is too long or the socket closed.
    bool SendTo(uint32_t address, uint16_t port, const void* data, uint32_t length);

private:
    struct Group {
        uint32_t interface;
        uint32_t address;
        Platform::Network::Socket socket;
    };
    struct Message {
        Platform::Network::Endpoint destination;
        std::vector<uint8_t> data;
    };
    struct ReceiveBuffer;

    Platform::Network::Socket OpenGroup(uint32_t interface, uint32_t group);
    std::vector<Group>::iterator FindGroup(uint32_t interface, uint32_t group);
    void OnReadable(int descriptor) override;
    bool OnWritable(int descriptor) override;

    Handler* handler = nullptr;
    std::shared_ptr<ReceiveBuffer> receiveBuffer;

    std::mutex lock;                       // guards what follows
    EventManager* eventManager = nullptr;  // null while closed
    uint16_t port = 0;
    Platform::Network::Socket unicast;
    std::vector<Group> groups;
    std::deque<Message> sendQueue;
};

}  // namespace Core::Networking
