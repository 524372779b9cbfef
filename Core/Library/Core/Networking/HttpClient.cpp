#include "Core/Networking/HttpClient.h"

#include <algorithm>
#include <charconv>
#include <chrono>
#include <cstring>
#include <string>
#include <utility>

#include "Core/Types/StringFormatter.h"

namespace Core::Networking {

namespace {

// Blanks and line ends would add headers or further requests of their own.
bool IsOneWord(const Types::String& text) {
    return !text.IsEmpty() && std::ranges::none_of(text.View(), [](char32_t character) {
        return character <= ' ' || character == 0x7F;
    });
}

// 0 when there is no number, the largest one when it does not fit.
uint32_t ReadNumber(std::string_view text) {
    text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
    uint32_t value = 0;
    const auto result = std::from_chars(text.data(), text.data() + text.size(), value);
    return result.ec == std::errc::result_out_of_range ? 0xFFFFFFFF : value;
}

}  // namespace

bool HttpClient::Connect(const Types::String& host, uint16_t port) {
    if (connectionState != idle || !IsOneWord(host))
        return false;
    const uint32_t address = Platform::Network::ResolveHost(host.ToUtf8().get());
    if (address == 0 || !socket.Connect(eventManager, this, address, port, 1500))
        return false;
    this->host = host;
    connectionState = connected;
    return true;
}

bool HttpClient::Get(const Types::String& path) {
    if (connectionState != connected || !IsOneWord(path))
        return false;
    connectionState = requested;
    const auto request = Types::String::Formatter(
                             U"GET {0} HTTP/1.1\r\nUser-Agent: Application\r\nHost: {1}\r\n\r\n")
                             .AddArgument(path)
                             .AddArgument(host)
                             .ToString()
                             .ToAscii();
    return socket.Send(request.get(), static_cast<uint32_t>(std::strlen(request.get())));
}

void HttpClient::HandleReceive(TCPSocket*, IO::Buffer& receiveBuffer) {
    while (responseState == readingHead) {
        const auto* text = reinterpret_cast<const char*>(receiveBuffer.data);
        std::string_view line(text, std::find(text, text + receiveBuffer.length, '\n'));
        const auto length = static_cast<uint32_t>(line.size());
        if (length == receiveBuffer.length)
            return;  // the rest is still to come
        line.remove_suffix(line.ends_with('\r'));
        ReadHeadLine(line);
        const bool isLast = line.empty();
        receiveBuffer.RemoveFront(length + 1);
        if (isLast) {
            responseState = readingBody;
            if (encoded || contentLength == 0) {
                Finish(!encoded);
                return;
            }
        }
    }
    const uint32_t length = std::exchange(receiveBuffer.length, 0);
    if (responseState == finished || length == 0)
        return;
    const bool written = bodyWriter->Write(receiveBuffer.data, length);
    received += length;
    handler->OnProgress(this, received, contentLength);
    if (!written || received >= contentLength)
        Finish(written);
}

void HttpClient::ReadHeadLine(std::string_view line) {
    const size_t end = std::min(line.find_first_of(" :"), line.size());
    const std::string_view value = line.substr(std::min(end + 1, line.size()));
    // Servers write the names of headers as they like.
    std::string name(line.substr(0, end));
    std::ranges::transform(name, name.begin(), [](char letter) {
        return letter >= 'A' && letter <= 'Z' ? char(letter + 'a' - 'A') : letter;
    });
    if (line.starts_with("HTTP/"))
        status = static_cast<uint16_t>(ReadNumber(value));
    else if (name == "content-length")
        contentLength = ReadNumber(value);
    else if (name == "transfer-encoding")
        encoded = true;
}

void HttpClient::HandleClose(TCPSocket*) {
    if (responseState != finished)
        Finish(false);
}

void HttpClient::Finish(bool complete) {
    responseState = finished;
    if (complete)
        handler->OnResponse(this, status);
    else
        handler->OnFailed(this);
}

bool HttpBlockingClient::Get(const Types::String& path) {
    return client.Get(path) && completed.try_acquire_for(std::chrono::seconds(3)) && succeeded;
}

void HttpBlockingClient::OnResponse(HttpClient*, uint16_t status) {
    succeeded = true;
    this->status = status;
    completed.release();
}

void HttpBlockingClient::OnFailed(HttpClient*) {
    completed.release();
}

}  // namespace Core::Networking
