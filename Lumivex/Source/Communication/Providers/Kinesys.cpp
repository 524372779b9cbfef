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

// Moves as reported, and turns on by itself between the reports.
class KinesysConstruct : public Tracker {
public:
    KinesysConstruct(Base::CommunicationManager& manager, uint16_t number, int64_t now)
        : Tracker(manager, Kind::Axis,
                  {.ShortName = String::FormatWithUnsigned(U"Kinesys{0}", number, 3).ToString(),
                   .Key = String::FormatWithUnsigned(U"Kinesys/{0}", number).ToString()},
                  String::FormatWithUnsigned(U"Kinesys Construct {0}", number).ToString()),
          Number(number),
          lastMove(now) {}

    void SetPosition(float Vector3f::*axis, float value, int64_t now) {
        LastUpdate = now;
        moved = moved || position.*axis != value;
        position.*axis = value;
    }
    // In degrees, and degrees a second.
    void SetRotation(float Vector3f::*axis, float value, float speed, int64_t now) {
        LastUpdate = now;
        turned = turned || rotation.*axis != value;
        rotation.*axis = value;
        rotationSpeed.*axis = speed;
    }
    void Move(int64_t now) override {
        const float seconds = float(now - lastMove) * 0.001f;
        lastMove = now;
        if (!moved && !turned && rotationSpeed == Vector3f{})
            return;
        currentRotation = turned ? rotation : currentRotation + rotationSpeed * seconds;
        moved = turned = false;
        Matrix4f placement = GetEulerRotation(currentRotation * radiansOfDegree);
        placement.SetTranslation(position);
        SetTransformation(placement);
    }

    const uint16_t Number;

private:
    Vector3f position{}, rotation{}, rotationSpeed{}, currentRotation{};
    int64_t lastMove;
    bool moved = false, turned = false;
};

}  // namespace

Kinesys::Kinesys(Base::CommunicationManager& manager)
    : TrackingProvider(manager, U"Kinesys", 0xEFC30001) {}  // 239.195.0.1

void Kinesys::HandlePacket(const uint8_t* data, uint32_t length, int64_t now) {
    if (length < headerSize || std::memcmp(data, identification, sizeof identification) != 0 ||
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
    const uint32_t count =
        std::min<uint32_t>(data[countOffset], (length - headerSize) / recordSize);
    for (uint32_t index = 0; index < count; ++index) {
        const uint8_t* record = data + headerSize + index * recordSize;
        const uint16_t identifier = ReadNetwork16(record);
        const auto value = float(int32_t(ReadNetwork32(record + 2)));
        const auto speed = float(int16_t(ReadNetwork16(record + 6))) * unit;
        const uint16_t number = identifier / 100, field = identifier % 100;
        if (field > 5)
            continue;
        KinesysConstruct* const construct = FindOrCreate<KinesysConstruct>(
            [&](const KinesysConstruct& each) { return each.Number == number; },
            [&] { return std::make_unique<KinesysConstruct>(Manager, number, now); });
        if (!construct)
            continue;
        switch (field) {
            case 0:
                construct->SetPosition(&Vector3f::x, value * 0.001f, now);
                break;
            case 1:
                construct->SetPosition(&Vector3f::z, value * 0.001f, now);
                break;
            case 2:
                construct->SetPosition(&Vector3f::y, value * 0.001f, now);
                break;
            case 3: {
                // Hundredths turn the other way round, and so does their speed.
                const float direction = isInHundredths ? -1.0f : 1.0f;
                construct->SetRotation(&Vector3f::x, value * unit * direction, speed * direction,
                                       now);
                break;
            }
            case 4:
                construct->SetRotation(&Vector3f::z, value * unit, speed, now);
                break;
            case 5:
                construct->SetRotation(&Vector3f::y, value * unit, speed, now);
                break;
        }
    }
}

}  // namespace Communication::Providers
