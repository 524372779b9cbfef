#include "Communication/Providers/Kinesys.h"

#include <algorithm>
#include <cstring>

#include "Communication/Providers/NetworkOrder.h"
#include "Core/Types/StringFormatter.h"

namespace Communication::Providers {

using Core::Types::String;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

// text | u16 version | u16 units | u16 0 or 1 | u16 sequence | u8 count | 9 bytes | records
constexpr char identification[12] = "KINESYS NET";
constexpr uint32_t versionOffset = 12, unitsOffset = 14, unknownOffset = 16, sequenceOffset = 18,
                   countOffset = 20, headerSize = 30;
constexpr uint16_t version = 3;
// u16 construct * 100 + field | i32 value | i16 speed | 2 bytes
constexpr uint32_t recordSize = 10;

constexpr int64_t silence = 1'000;  // after which a system that starts anew may count from 0
constexpr float radiansOfDegree = 0.017453294f;

// Turns on at the last speed between the reports. In degrees, and degrees a second.
class Angle {
public:
    void Set(float value, float newSpeed, int64_t now) {
        // The same value again, while it turns, means that it is not at the next one yet.
        angle = value != reported || newSpeed == 0 ? value : Get(now);
        reported = value;
        speed = newSpeed;
        time = now;
    }
    float Get(int64_t now) const { return angle + speed * float(now - time) * 0.001f; }

private:
    float reported = 0, angle = 0, speed = 0;
    int64_t time = 0;  // when it was at that angle
};

struct KinesysConstruct : Tracker {
    KinesysConstruct(Base::CommunicationManager& manager, uint16_t number)
        : Tracker(manager, Kind::Axis,
                  {.ShortName = String::FormatWithUnsigned(U"Kinesys{0}", number, 3).ToString(),
                   .Key = String::FormatWithUnsigned(U"Kinesys/{0}", number).ToString()},
                  String::FormatWithUnsigned(U"Kinesys Construct {0}", number).ToString()),
          Number(number) {}

    void Move(int64_t now) override {
        const Vector3f angles{RotationX.Get(now), RotationY.Get(now), RotationZ.Get(now)};
        Matrix4f placement = GetEulerRotation(angles * radiansOfDegree);
        placement.SetTranslation(Position);
        SetTransformation(placement);
    }

    const uint16_t Number;
    Vector3f Position{};
    Angle RotationX, RotationY, RotationZ;
};

}  // namespace

Kinesys::Kinesys(Base::CommunicationManager& manager)
    : TrackingProvider(manager, U"Kinesys", 0xEFC30001) {}  // 239.195.0.1

void Kinesys::HandlePacket(uint32_t, std::span<const uint8_t> packet, int64_t now) {
    const uint8_t* const data = packet.data();
    if (packet.size() < headerSize ||
        std::memcmp(data, identification, sizeof identification) != 0 ||
        ReadNetwork16(data + versionOffset) != version || ReadNetwork16(data + unknownOffset) > 1)
        return;
    const uint16_t sequence = ReadNetwork16(data + sequenceOffset);
    const bool isNext = sequence >= lastSequence || sequence <= lastSequence - 32'000;
    if (!isNext && now - lastPacketTime <= silence)
        return;
    lastSequence = sequence;
    lastPacketTime = now;

    const bool isInHundredths = ReadNetwork16(data + unitsOffset) != 0;
    const float unit = isInHundredths ? 0.01f : 1.0f;
    const size_t count =
        std::min<size_t>(data[countOffset], (packet.size() - headerSize) / recordSize);
    for (size_t index = 0; index < count; ++index) {
        const uint8_t* record = data + headerSize + index * recordSize;
        const uint16_t identifier = ReadNetwork16(record);
        const auto value = float(int32_t(ReadNetwork32(record + 2)));
        const auto speed = float(int16_t(ReadNetwork16(record + 6))) * unit;
        const uint16_t number = identifier / 100, field = identifier % 100;
        if (field > 5)
            continue;
        KinesysConstruct* const construct = FindOrCreate<KinesysConstruct>(
            [&](const KinesysConstruct& each) { return each.Number == number; },
            [&] { return std::make_unique<KinesysConstruct>(Manager, number); });
        if (!construct)
            continue;
        construct->LastUpdate = now;
        switch (field) {
            case 0:
                construct->Position.x = value * 0.001f;
                break;
            case 1:
                construct->Position.z = value * 0.001f;
                break;
            case 2:
                construct->Position.y = value * 0.001f;
                break;
            case 3: {
                // Hundredths turn the other way round, and so does their speed.
                const float direction = isInHundredths ? -1.0f : 1.0f;
                construct->RotationX.Set(value * unit * direction, speed * direction, now);
                break;
            }
            case 4:
                construct->RotationZ.Set(value * unit, speed, now);
                break;
            case 5:
                construct->RotationY.Set(value * unit, speed, now);
                break;
        }
    }
}

}  // namespace Communication::Providers
