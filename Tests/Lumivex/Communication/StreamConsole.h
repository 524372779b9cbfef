/*
 * Plays the console's side of a TCP connection on the loopback address. The constructor already
 * listens, so a client can connect to port before Accept is called; Accept has to come before Send
 * and Receive. Waiting is limited to 20 seconds, so that a failing test ends instead of hanging.
 */
#pragma once

#include <gtest/gtest.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <string>
#include <utility>

// A console that accepts a connection on a free port.
class StreamConsole {
public:
    StreamConsole() {
        const timeval patience{.tv_sec = 20};
        setsockopt(listening, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
        sockaddr_in address{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
        socklen_t size = sizeof address;
        EXPECT_EQ(bind(listening, reinterpret_cast<sockaddr*>(&address), size), 0);
        EXPECT_EQ(listen(listening, 1), 0);
        // Binding to port 0 lets the system choose a free one, which is read back here.
        getsockname(listening, reinterpret_cast<sockaddr*>(&address), &size);
        port = ntohs(address.sin_port);
    }
    StreamConsole(const StreamConsole&) = delete;
    ~StreamConsole() {
        Disconnect();
        close(listening);
    }

    void Accept() {
        connection = accept(listening, nullptr, nullptr);
        const timeval patience{.tv_sec = 20};
        setsockopt(connection, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
    }
    void Disconnect() {
        if (connection >= 0)
            close(std::exchange(connection, -1));
    }
    void Send(const std::string& bytes) const {
        // Without the flag, a peer that has closed would end the whole test process by a signal.
        EXPECT_EQ(send(connection, bytes.data(), bytes.size(), MSG_NOSIGNAL), bytes.size());
    }
    // What has arrived, at least one byte. Empty at the end.
    std::string Receive() const {
        // At most 100 bytes come at once; longer data takes several calls.
        std::string bytes(100, 0);
        const ssize_t count = recv(connection, bytes.data(), bytes.size(), 0);
        return bytes.substr(0, count > 0 ? size_t(count) : 0);
    }

    uint16_t port;

private:
    const int listening = socket(AF_INET, SOCK_STREAM, 0);
    int connection = -1;
};
