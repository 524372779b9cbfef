#pragma once

#include <cstdint>
#include <semaphore>
#include <string_view>

#include "Core/IO/StreamWriter.h"
#include "Core/Networking/TCPSocket.h"
#include "Core/Types/String.h"

namespace Core::Networking {

class HttpClient;

// Called on the event manager's thread.
class HttpClientHandler {
public:
    virtual void OnProgress(HttpClient* /*client*/, uint32_t /*received*/,
                            uint32_t /*contentLength*/) {}
    virtual void OnResponse(HttpClient* client, uint16_t status) = 0;
    virtual void OnFailed(HttpClient* client) = 0;  // the response is incomplete

protected:
    ~HttpClientHandler() = default;
};

// Gets one document over plain HTTP: Connect, then Get, then one call of OnResponse or OnFailed.
// A body needs a Content-Length.
class HttpClient : private TCPSocket::Handler {
public:
    HttpClient(EventManager* eventManager, IO::StreamWriter* bodyWriter, HttpClientHandler* handler)
        : eventManager(eventManager), bodyWriter(bodyWriter), handler(handler) {}

    bool Connect(const Types::String& host, uint16_t port = 80);  // waits up to 1.5 s
    bool Get(const Types::String& path);

private:
    void HandleReceive(TCPSocket* socket, IO::Buffer& receiveBuffer) override;
    void HandleClose(TCPSocket* socket) override;
    void ReadHeadLine(std::string_view line);
    void Finish(bool complete);

    EventManager* eventManager;
    IO::StreamWriter* bodyWriter;
    HttpClientHandler* handler;
    Types::String host;
    enum { idle, connected, requested } connectionState = idle;

    enum { readingHead, readingBody, finished } responseState = readingHead;
    uint16_t status = 0;
    uint32_t contentLength = 0;
    uint32_t received = 0;
    bool encoded = false;  // the body comes in a form that is not understood
    TCPSocket socket;      // last, so that it is closed before anything else goes
};

// Waits for the response, up to 3 s. Not for the event manager's own thread.
class HttpBlockingClient : private HttpClientHandler {
public:
    HttpBlockingClient(EventManager* eventManager, IO::StreamWriter* bodyWriter)
        : client(eventManager, bodyWriter, this) {}

    bool Connect(const Types::String& host, uint16_t port = 80) {
        return client.Connect(host, port);
    }
    bool Get(const Types::String& path);
    uint16_t GetStatus() const { return status; }  // once Get has returned true

private:
    void OnResponse(HttpClient* client, uint16_t status) override;
    void OnFailed(HttpClient* client) override;

    std::binary_semaphore completed{0};
    bool succeeded = false;
    uint16_t status = 0;
    HttpClient client;  // last, as above
};

}  // namespace Core::Networking
