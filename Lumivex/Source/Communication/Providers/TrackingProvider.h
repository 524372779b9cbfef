#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <vector>

#include "Communication/Base/MotionConstruct.h"
#include "Communication/Providers/MulticastProvider.h"
#include "Core/Types/IPAddressProperty.h"

namespace Communication::Providers {

// Something that a tracking system reports, until it has been silent for a second.
class Tracker : public Base::MotionConstruct {
public:
    using MotionConstruct::MotionConstruct;

    virtual void Move(int64_t now) = 0;  // in milliseconds, as all times here

    int64_t LastUpdate = 0;  // when something usable arrived
};

// A tracked object: rests where it was seen, or goes on at its last speed for a moment.
class TrackedObject : public Tracker {
public:
    using Vector3f = Core::Types::Composite::Vector3f;
    using Matrix4f = Core::Types::Composite::Matrix4f;

    using Tracker::Tracker;

    // Values that are not finite are ignored.
    void SetPosition(const Vector3f& newPosition, int64_t now);
    void SetVelocity(const Vector3f& newVelocity, int64_t now);  // metres a second
    void SetRotation(const Matrix4f& newRotation, int64_t now);
    void Move(int64_t now) override;

private:
    Vector3f position{}, velocity{};
    Matrix4f rotation;
    int64_t positionTime = 0;  // from when on the velocity counts
};

// Counter-clockwise seen from the tip of the axis, in radians.
Core::Types::Composite::Matrix4f GetTurn(const Core::Types::Composite::Vector3f& axis, float angle);

// About x, then y, then z.
Core::Types::Composite::Matrix4f GetEulerRotation(const Core::Types::Composite::Vector3f& angles);

// What the providers for tracking systems share: they listen to a multicast group, and what they
// hear of moves 25 times a second.
class TrackingProvider : public MulticastProvider {
public:
    ~TrackingProvider() override { Cleanup(); }

    bool Initialize() override;
    bool IsReceiving() const override { return trackerCount > 0; }

    void MoveTrackers(int64_t now);

protected:
    TrackingProvider(Base::CommunicationManager& manager, Core::Types::String name, uint32_t group);

    virtual uint16_t GetPort() const = 0;

    // The tracker for which `matches` holds, else the one that `create` makes. Null when a made-up
    // crowd fills the list. For HandlePacket: trackers belong to the provider's own thread.
    template <typename Kind, typename Matches, typename Create>
    Kind* FindOrCreate(Matches matches, Create create) {
        for (const auto& tracker : trackers) {
            if (matches(static_cast<Kind&>(*tracker)))
                return static_cast<Kind*>(tracker.get());
        }
        if (trackers.size() >= maxTrackers)
            return nullptr;
        std::unique_ptr<Kind> created = create();  // may give null
        Kind* const result = created.get();
        if (created)
            Add(std::move(created));
        return result;
    }

private:
    static constexpr size_t maxTrackers = 1'000;

    bool Listen() override;
    void OnTimer(int32_t id) override;
    void DropSilent(int64_t now) override;
    void Add(std::unique_ptr<Tracker> tracker);

    Setting<Core::Types::IPAddressProperty> group;
    std::vector<std::unique_ptr<Tracker>> trackers;
    std::atomic<size_t> trackerCount = 0;
};

}  // namespace Communication::Providers
