#include "Communication/Providers/LaserProvider.h"

#include <algorithm>

#include "Communication/Base/CommunicationManager.h"
#include "Core/Types/IPv4Address.h"
#include "Core/Types/StringFormatter.h"

namespace Communication::Providers {

using Core::Types::Ref;
using Core::Types::String;

namespace {

constexpr uint16_t port = 5568;  // which these protocols share with sACN
constexpr int64_t silence = 3'000;
constexpr int64_t maxFrameTime = 500;  // after which the rest of a frame is not waited for

}  // namespace

struct LaserProvider::Sender : Base::MediaServer {
    Sender(Base::CommunicationManager& manager, const String& name, uint32_t address)
        : MediaServer(manager, name, Core::Types::FormatIPv4Address(address)), address(address) {}

    const uint32_t address;
    std::vector<Ref<LaserStream>> streams;
};

LaserStream::LaserStream(Base::MediaServer& server, const String& provider, uint8_t index,
                         int64_t now)
    : MediaStream(
          server,
          {.Name = String::FormatWithInt(U"Virtual Laser {0}", index + 1).ToString(),
           .Key = String::FormatWithString(U"{0}/{1}", provider).AppendInt(index).ToString()}),
      Index(index),
      LastFrameTime(now) {}

bool LaserStream::IsNewFrame(uint8_t newFrame, int64_t now) const {
    const uint8_t step = newFrame - frame;
    return state == States::Idle || (step >= 1 && step <= 15) || now - frameTime > maxFrameTime;
}

void LaserStream::HandlePacket(const Packet& packet, int64_t now) {
    if (packet.index == 0 || packet.index > packet.count)
        return;
    if (IsNewFrame(packet.frame, now)) {
        state = States::Receiving;
        frame = packet.frame;
        frameTime = now;
        packetsReceived = 0;
        points.clear();
    }
    // Each group has its own socket, so packets of the last frame may come after the next has
    // begun.
    if (state == States::Damaged || packet.frame != frame)
        return;
    if (packet.index != packetsReceived + 1) {
        state = States::Damaged;
        return;
    }
    ++packetsReceived;
    points.insert(points.end(), packet.points.begin(), packet.points.end());
    if (packet.index < packet.count)
        return;
    state = States::Idle;
    LastFrameTime = now;
    if (const Ref<Base::LaserImage> image = Conduit->GetLaserImage()) {
        image->SetPoints(points);
    } else {
        const Ref<Base::LaserImage> first(new Base::LaserImage);
        first->SetPoints(points);
        Conduit->SetLaserImage(first);
    }
}

LaserProvider::LaserProvider(Base::CommunicationManager& manager, String name,
                             Core::Log::Level failureLevel)
    : MulticastProvider(manager, std::move(name), failureLevel, 1'000) {}

LaserProvider::~LaserProvider() {
    Cleanup();
}

bool LaserProvider::Initialize() {
    if (!IsSetUp()) {
        Core::Log::Write(
            Core::Log::information,
            String::FormatWithString(U"Communication::Providers::{0}::Initialize()", Name)
                .ToString(),
            U"The settings lack what the protocol needs");
        return true;
    }
    return MulticastProvider::Initialize();
}

bool LaserProvider::Listen() {
    return OpenSocket(port, Reception::groupsOnly) && JoinGroups();
}

Base::Provider::Status LaserProvider::GetStatus() const {
    return eventManager ? MulticastProvider::GetStatus() : Status::InitFailed;
}

LaserStream* LaserProvider::FindOrCreateStream(uint32_t address, const String& name, uint8_t index,
                                               int64_t now) {
    auto sender =
        std::ranges::find(senders, address, [](const auto& each) { return each->address; });
    if (sender != senders.end()) {
        for (const Ref<LaserStream>& stream : (*sender)->streams) {
            if (stream->Index == index)
                return stream.Get();
        }
    }
    if (streamCount >= maxStreams)
        return nullptr;
    if (sender == senders.end()) {
        senders.push_back(std::make_unique<Sender>(Manager, name, address));
        senderCount = senders.size();
        sender = senders.end() - 1;
        (*sender)->Register();
    }
    ++streamCount;
    const Ref<LaserStream> stream(new LaserStream(**sender, Name, index, now));
    (*sender)->streams.push_back(stream);
    stream->Register();
    return stream.Get();
}

void LaserProvider::DropSilent(int64_t now) {
    std::erase_if(senders, [&](const auto& sender) {
        streamCount -= std::erase_if(sender->streams, [&](const Ref<LaserStream>& stream) {
            const bool isSilent = now - stream->LastFrameTime > silence;
            if (isSilent)
                stream->Unregister();
            return isSilent;
        });
        if (sender->streams.empty())
            sender->Unregister();
        return sender->streams.empty();
    });
    senderCount = senders.size();
}

}  // namespace Communication::Providers
