/*
 * Tests TCPSocket over the loopback address, mostly against ordinary blocking sockets that can be
 * slow, silent or gone. The sockets report to a Session through the event manager, while the test
 * runs on its own thread. The semaphores of the Session join the two: a test acquires one before
 * it touches what the callback has stored. Waits have no time limit, so a callback that never
 * comes hangs the test.
 */
#include "Core/Networking/TCPSocket.h"

#include <arpa/inet.h>
#include <fcntl.h>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/socket.h>
#include <unistd.h>

#include <atomic>
#include <cstring>
#include <memory>
#include <numeric>
#include <semaphore>
#include <string>
#include <thread>

namespace Core::Networking {

namespace {

constexpr uint32_t localhost = 0x7F000001;

// Keeps what arrives, up to `limit` bytes at a time, and the socket it accepted.
struct Session : TCPSocket::Handler {
    // The handler returned here serves the new connection; nullptr refuses it. acceptor is atomic
    // because a test changes it while connections may come in.
    TCPSocket::Handler* HandleAccept(TCPSocket*, TCPSocket* accepted) override {
        return accepted->GetPeerAddress() == localhost ? acceptor.load() : nullptr;
    }
    void HandleConnect(TCPSocket* socket, bool failed) override {
        EXPECT_FALSE(failed);
        // The Session owns the accepted socket from here on, and tests send through it or reset it
        // to close the connection.
        own.reset(socket);
        connected.release();
    }
    void HandleReceive(TCPSocket*, IO::Buffer& buffer) override {
        // What is not removed stays in the buffer. With a limit of 0 nothing is ever taken, as if
        // a message were still incomplete.
        const uint32_t taken = std::min<uint32_t>(buffer.length, limit);
        received.append(reinterpret_cast<const char*>(buffer.data), taken);
        buffer.RemoveFront(taken);
        arrived.release();
    }
    void HandleClose(TCPSocket*) override { closed.release(); }

    std::atomic<TCPSocket::Handler*> acceptor = this;
    std::atomic<uint32_t> limit = 0xFFFFFFFF;
    std::unique_ptr<TCPSocket> own;
    std::string received;
    std::counting_semaphore<> connected{0}, arrived{0}, closed{0};
};

class TCPSocketTests : public testing::Test {
protected:
    void SetUp() override { ASSERT_TRUE(listening.Listen(manager.get(), &server, 0)); }

    // A connection whose other end is an ordinary socket.
    Platform::Network::Socket ConnectPeer() {
        auto peer = Platform::Network::Connect({localhost, listening.GetLocalPort()}, 5000);
        fcntl(peer.Get(), F_SETFL, 0);  // blocks
        return peer;
    }

    // Declared first and so destroyed last, after the sockets that use it.
    std::unique_ptr<EventManager> manager = EventManager::Create(U"Test");
    Session server, client;
    TCPSocket listening;
};

TEST_F(TCPSocketTests, SendsEverythingToASlowPeer) {
    const auto peer = ConnectPeer();
    server.connected.acquire();
    std::string data(20'000'000, 0);
    // The bytes repeat every 256, so blocks of a million, which is 64 more than a multiple of 256,
    // start alike every fourth time. The 'x' replaces a 78 and breaks the pattern, so that a lost
    // or repeated stretch shows.
    std::iota(data.begin(), data.end(), 0);
    data[12'345'678] = 'x';
    for (size_t i = 0; i < 20; ++i)
        EXPECT_TRUE(server.own->Send(&data[i * 1'000'000], 1'000'000));

    std::string received;
    char part[50'000];
    while (received.size() < data.size()) {
        std::this_thread::yield();
        const ssize_t count = recv(peer.Get(), part, sizeof part, 0);
        ASSERT_GT(count, 0);
        received.append(part, static_cast<size_t>(count));
    }
    EXPECT_TRUE(received == data);
}

TEST_F(TCPSocketTests, HandsOverEverythingBeforeItReportsTheEnd) {
    auto peer = ConnectPeer();
    server.connected.acquire();
    const std::string data(5000, 'x');
    EXPECT_EQ(send(peer.Get(), data.data(), data.size(), 0), 5000);
    // Closes the peer right behind its data, so the end may be noticed while bytes are still
    // unread.
    peer = {};
    server.closed.acquire();
    EXPECT_EQ(server.received, data);
}

TEST_F(TCPSocketTests, StartsAfreshWhenItConnectsAgain) {
    TCPSocket socket;
    // The first text is left in the buffer when its connection ends. Had it survived into the
    // second round, received would begin with it.
    client.limit = 0;
    for (const char* text : {"half a message", "new"}) {
        ASSERT_TRUE(
            socket.Connect(manager.get(), &client, localhost, listening.GetLocalPort(), 5000));
        // A socket that is connected refuses to connect again and keeps its connection.
        EXPECT_FALSE(socket.Connect(manager.get(), &client, localhost, 1, 0));
        server.connected.acquire();
        EXPECT_TRUE(server.own->Send(text, static_cast<uint32_t>(strlen(text))));
        // Makes sure that the text is in the buffer before the server closes.
        client.arrived.acquire();
        server.own.reset();
        client.closed.acquire();
        // Raised only after the close was reported, so that nothing of the first text is taken.
        client.limit = 100;
        socket.Close();
        EXPECT_FALSE(socket.Send("x", 1));
    }
    EXPECT_EQ(client.received, "new");
}

TEST_F(TCPSocketTests, FailsWhenNobodyListensOrThePortIsTaken) {
    const uint16_t port = listening.GetLocalPort();
    TCPSocket second;
    EXPECT_FALSE(second.Listen(manager.get(), &client, port));
    listening.Close();
    EXPECT_FALSE(second.Connect(manager.get(), &client, localhost, port, 5000));
    // The same object must be usable after two failures, and the port free again once listening is
    // closed.
    EXPECT_TRUE(second.Listen(manager.get(), &client, port));
}

// Neither may leave the connection in the queue, where it would be reported without end.
TEST_F(TCPSocketTests, RefusesConnectionsThatNobodyWantsOrThatHaveNoDescriptor) {
    char byte;
    server.acceptor = nullptr;
    // 0 is an orderly end and -1 a reset; either shows that the connection was dropped.
    EXPECT_LE(recv(ConnectPeer().Get(), &byte, 1, 0), 0);

    server.acceptor = &server;
    std::vector<Platform::Network::Socket> sockets;
    sockets.emplace_back(socket(AF_INET, SOCK_STREAM, 0));
    rlimit usual;
    getrlimit(RLIMIT_NOFILE, &usual);
    // The limit is one more than the highest descriptor number allowed, so nothing new fits above
    // sockets[0]. Duplicates then fill any gaps below until dup fails. The hard limit stays, or
    // the usual one could not be restored.
    const rlimit few{static_cast<rlim_t>(sockets[0].Get()) + 1, usual.rlim_max};
    setrlimit(RLIMIT_NOFILE, &few);
    while (sockets.back())
        sockets.emplace_back(dup(0));
    const sockaddr_in address{.sin_family = AF_INET,
                              .sin_port = htons(listening.GetLocalPort()),
                              .sin_addr = {.s_addr = htonl(localhost)}};
    // Succeeds without the server, since the system completes the connection in the queue.
    EXPECT_EQ(
        connect(sockets[0].Get(), reinterpret_cast<const sockaddr*>(&address), sizeof address), 0);
    EXPECT_LE(recv(sockets[0].Get(), &byte, 1, 0), 0);
    setrlimit(RLIMIT_NOFILE, &usual);
}

TEST_F(TCPSocketTests, GivesUpOnAPeerThatNeverReads) {
    const auto peer = ConnectPeer();
    server.connected.acquire();
    const std::string data(1 << 20, 'x');
    // Send accepts data beyond what the system takes, but not without bound, and its refusal ends
    // this loop. The peer stays open throughout, so it cannot be the one that closes.
    while (server.own->Send(data.data(), 1 << 20)) {
    }
    server.closed.acquire();
    EXPECT_FALSE(server.own->Send("x", 1));
}

TEST_F(TCPSocketTests, GivesUpOnAMessageThatNeverEnds) {
    const auto peer = ConnectPeer();
    server.connected.acquire();
    server.limit = 0;
    const std::string data(1 << 20, 'x');
    // Ends when the socket gives up on its growing buffer and closes, which makes this blocking
    // send fail.
    while (send(peer.Get(), data.data(), data.size(), MSG_NOSIGNAL) > 0) {
    }
    server.closed.acquire();
}

}  // namespace

}  // namespace Core::Networking
