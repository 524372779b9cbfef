/*
 * Runs HttpBlockingClient against a small server on a local socket and compares success, status,
 * body and the request as it was sent. Get in the fixture carries out one whole exchange, and the
 * tests give it a path and the raw bytes of the response.
 */
#include "Core/Networking/HttpClient.h"

#include <gtest/gtest.h>
#include <poll.h>
#include <sys/socket.h>

#include <initializer_list>
#include <memory>
#include <string>
#include <thread>

#include "Core/IO/MemoryStreamWriter.h"

namespace Core::Networking {

namespace {

struct Outcome {
    bool succeeded;
    uint16_t status;
    std::string body;
    bool operator==(const Outcome&) const = default;
};

// GoogleTest finds this by the argument type and uses it to show an Outcome when a comparison
// fails.
void PrintTo(const Outcome& outcome, std::ostream* out) {
    *out << outcome.succeeded << " " << outcome.status << " " << outcome.body;
}

class HttpClientTests : public testing::Test {
protected:
    // The server answers one request and closes its side.
    Outcome Get(const Types::String& path, const std::string& response) {
        const auto listening = Platform::Network::Listen(0);
        IO::Buffer body;
        IO::MemoryStreamWriter writer(body);
        auto client = std::make_unique<HttpBlockingClient>(manager.get(), &writer);
        // The system completes the connection in the queue of the listening socket, so Accept can
        // follow on the same thread.
        EXPECT_TRUE(
            client->Connect(U"localhost", Platform::Network::GetLocalPort(listening.Get())));
        Platform::Network::Endpoint peer;
        const auto connection = Platform::Network::Accept(listening.Get(), peer);
        std::thread server([&] {
            pollfd arrival{connection.Get(), POLLIN, 0};
            // Wakes for the request or for the end of the connection. If the client refused the
            // path, nothing arrives and request becomes empty.
            poll(&arrival, 1, -1);
            char bytes[1000];
            request.assign(bytes,
                           Platform::Network::Receive(connection.Get(), bytes, sizeof bytes));
            // Without MSG_NOSIGNAL, a client that has already gone could end the process with
            // SIGPIPE.
            send(connection.Get(), response.data(), response.size(), MSG_NOSIGNAL);
            shutdown(connection.Get(), SHUT_WR);
        });

        const bool succeeded = client->Get(path);
        const uint16_t status = succeeded ? client->GetStatus() : 0;
        // Must come before join: if no request was sent, only closing the connection wakes the
        // thread from poll. The status has to be read before this.
        client.reset();
        server.join();
        return {succeeded, status, {reinterpret_cast<char*>(body.data), body.length}};
    }

    std::unique_ptr<EventManager> manager = EventManager::Create(U"Test");
    std::string request;
};

TEST_F(HttpClientTests, ReadsTheBodyByItsLength) {
    EXPECT_EQ(Get(U"/a\u00E9", "HTTP/1.1  200 OK\r\nServer: x\r\nContent-Length: 5\n\r\nhello"),
              (Outcome{true, 200, "hello"}));
    EXPECT_EQ(request, "GET /a  HTTP/1.1\r\nUser-Agent: Application\r\nHost: localhost\r\n\r\n");
    // A 404 is still a success, as the exchange itself worked. Header names match in any case,
    // with or without a space after the colon.
    EXPECT_EQ(Get(U"/", "HTTP/1.1 404 Not Found\r\ncontent-length:5\r\n\r\nhello"),
              (Outcome{true, 404, "hello"}));
}

TEST_F(HttpClientTests, FailsWhenTheBodyIsIncompleteOrEncoded) {
    // Six bytes are announced, but the server closes after five.
    EXPECT_FALSE(Get(U"/", "HTTP/1.1 200 OK\r\nContent-Length: 6\r\n\r\nhello").succeeded);
    EXPECT_FALSE(
        Get(U"/", "HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\n\r\n0\r\n\r\n").succeeded);
    // The empty line that ends the headers is missing.
    EXPECT_FALSE(Get(U"/", "HTTP/1.1 200 OK\r\n").succeeded);
}

TEST_F(HttpClientTests, SendsNoPathThatWouldAddToTheRequest) {
    // A space would end the path early, and a line break would start another header.
    for (const Types::String& path :
         std::initializer_list<Types::String>{U"/ HTTP/1.1", U"/\r\nCookie:x", U""})
        EXPECT_FALSE(Get(path, "HTTP/1.1 200 OK\r\n\r\n").succeeded);
    EXPECT_EQ(request, "");
}

}  // namespace

}  // namespace Core::Networking
