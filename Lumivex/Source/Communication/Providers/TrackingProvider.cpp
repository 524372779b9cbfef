#include "Communication/Providers/TrackingProvider.h"

#include <algorithm>

#include "Application/Settings/Translator.h"
#include "Communication/Base/CommunicationManager.h"
#include "Core/Log.h"
#include "Core/Types/StringFormatter.h"

namespace Communication::Providers {

using Application::Translator;
using Core::Types::String;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

constexpr int32_t silenceTimer = 100, moveTimer = 101;
constexpr int64_t silence = 1'000;

// Longer gaps mean that the system has stopped, whatever the last speed was.
constexpr int64_t maxExtrapolation = 1'000;

}  // namespace

Matrix4f GetTurn(const Vector3f& axis, float angle) {
    Matrix4f turn;
    turn.SetRotation(axis, -angle);
    return turn;
}

Matrix4f GetEulerRotation(const Vector3f& angles) {
    return GetTurn({1.0f, 0.0f, 0.0f}, angles.x) * GetTurn({0.0f, 1.0f, 0.0f}, angles.y) *
           GetTurn({0.0f, 0.0f, 1.0f}, angles.z);
}

void TrackedObject::SetPosition(const Vector3f& newPosition, int64_t now) {
    if (!newPosition.IsFinite())
        return;
    LastUpdate = now;
    if (newPosition == position)
        return;
    position = newPosition;
    positionTime = now;
}

void TrackedObject::SetVelocity(const Vector3f& newVelocity, int64_t now) {
    if (!newVelocity.IsFinite())
        return;
    LastUpdate = now;
    // It has been at rest until now, however long ago it came here.
    if (velocity == Vector3f{})
        positionTime = now;
    velocity = newVelocity;
}

void TrackedObject::SetRotation(const Matrix4f& newRotation, int64_t now) {
    LastUpdate = now;
    rotation = newRotation;
}

void TrackedObject::Move(int64_t now) {
    const int64_t elapsed = std::clamp<int64_t>(now - positionTime, 0, maxExtrapolation);
    Matrix4f placement = rotation;
    placement.SetTranslation(position + velocity * (float(elapsed) * 0.001f));
    SetTransformation(placement);
}

TrackingProvider::TrackingProvider(Base::CommunicationManager& manager, String name, uint32_t group)
    : Provider(manager, std::move(name)),
      interface(*this, U"MulticastInterface"),
      group(*this, U"IPAddress", Translator::Translate(U"Communication", U"MulticastIPAddress"),
            group) {}

bool TrackingProvider::Initialize() {
    eventManager = Core::EventManager::Create(Name);
    if (!eventManager)
        return false;
    adapter.Choose(interface.GetChoice());
    hasJoined = socket.Open(eventManager.get(), this, GetPort()) &&
                socket.JoinMulticastGroup(adapter.Get().index, group.GetValue());
    if (!hasJoined) {
        socket.Close();
        Core::Log::Write(
            Core::Log::information,
            String::FormatWithString(U"Communication::Providers::{0}::Initialize()", Name)
                .ToString(),
            U"Failed to initialize networking");
    }
    eventManager->AddTimer(this, silenceTimer, 500);
    eventManager->AddTimer(this, moveTimer, 40);
    return true;
}

void TrackingProvider::Cleanup() {
    if (eventManager) {
        eventManager->RemoveTimer(this, moveTimer);
        eventManager->RemoveTimer(this, silenceTimer);
        socket.Close();
        hasJoined = false;
        eventManager.reset();
    }
    DropSilentTrackers(INT64_MAX);
}

Base::Provider::Status TrackingProvider::GetStatus() const {
    return GetNetworkStatus(hasJoined);
}

void TrackingProvider::HandleDatagram(Core::Networking::UDPSocket*, uint32_t, uint16_t,
                                      const uint8_t* data, uint32_t length) {
    Manager.Firewall.OnIncomingTraffic();
    HandlePacket(data, length, Core::Clock::GetMilliseconds());
}

void TrackingProvider::OnTimer(int32_t id) {
    const int64_t now = Core::Clock::GetMilliseconds();
    if (id == moveTimer) {
        MoveTrackers(now);
        return;
    }
    DropSilentTrackers(now);
    if (adapter.LookAgain(IsReceiving()))
        socket.MoveGroups(adapter.Get().index);
}

void TrackingProvider::MoveTrackers(int64_t now) {
    for (const auto& tracker : trackers)
        tracker->Move(now);
}

void TrackingProvider::Add(std::unique_ptr<Tracker> tracker) {
    tracker->Register();
    trackers.push_back(std::move(tracker));
    trackerCount = trackers.size();
}

void TrackingProvider::DropSilentTrackers(int64_t now) {
    std::erase_if(trackers, [&](const auto& tracker) {
        const bool isSilent = now - tracker->LastUpdate > silence;
        if (isSilent)
            tracker->Unregister();
        return isSilent;
    });
    trackerCount = trackers.size();
}

}  // namespace Communication::Providers
