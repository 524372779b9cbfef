/*
 * Keeps tracked things moving between packets and removes them once they fall silent. The setters
 * of TrackedObject store values with their times, and a timer has Move compute each placement from
 * them. Trackers are registered on joining the list and unregistered before leaving it, and
 * trackerCount follows the list's size, so that IsReceiving need not touch the list.
 */
#include "Communication/Providers/TrackingProvider.h"

#include <algorithm>

#include "Application/Settings/Translator.h"
#include "Core/Clock.h"

namespace Communication::Providers {

using Application::Translator;
using Core::Types::String;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

constexpr int32_t moveTimer = 101;
constexpr int64_t silence = 1'000;

// Longer gaps mean that the system has stopped, whatever the last speed was.
constexpr int64_t maxExtrapolation = 1'000;

}  // namespace

// The sign is flipped here, so that callers can pass counter-clockwise angles.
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
    // A repeated position counts as a sign of life but keeps positionTime. Otherwise each repeat
    // would throw the extrapolation back to its start.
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
    // A change from one speed to another keeps positionTime, so the new speed counts from there
    // on.
    velocity = newVelocity;
}

void TrackedObject::SetRotation(const Matrix4f& newRotation, int64_t now) {
    LastUpdate = now;
    rotation = newRotation;
}

void TrackedObject::Move(int64_t now) {
    // A time before positionTime counts as no time at all. At 2 metres a second, an object stands
    // 1 metre on after 500 ms, and 2 metres on after 1,000 ms or more.
    const int64_t elapsed = std::clamp<int64_t>(now - positionTime, 0, maxExtrapolation);
    Matrix4f placement = rotation;
    placement.SetTranslation(position + velocity * (float(elapsed) * 0.001f));
    SetTransformation(placement);
}

TrackingProvider::TrackingProvider(Base::CommunicationManager& manager, String name, uint32_t group)
    : MulticastProvider(manager, std::move(name), Core::Log::information, 500),
      group(*this, U"IPAddress", Translator::Translate(U"Communication", U"MulticastIPAddress"),
            group) {}

bool TrackingProvider::Initialize() {
    if (!MulticastProvider::Initialize())
        return false;
    eventManager->AddTimer(this, moveTimer, 40);
    return true;
}

bool TrackingProvider::Listen() {
    // The group is joined only if the socket could be opened.
    return OpenSocket(GetPort()) && JoinGroup(group.GetValue());
}

void TrackingProvider::OnTimer(int32_t id) {
    if (id == moveTimer)
        MoveTrackers(Core::Clock::GetMilliseconds());
    else
        MulticastProvider::OnTimer(id);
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

void TrackingProvider::DropSilent(int64_t now) {
    // The predicate runs exactly once for each tracker, so it can also unregister, while the
    // object still exists.
    std::erase_if(trackers, [&](const auto& tracker) {
        const bool isSilent = now - tracker->LastUpdate > silence;
        if (isSilent)
            tracker->Unregister();
        return isSilent;
    });
    trackerCount = trackers.size();
}

}  // namespace Communication::Providers
