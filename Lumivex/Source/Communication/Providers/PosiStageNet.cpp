#include "Communication/Providers/PosiStageNet.h"

#include <cstring>
#include <optional>
#include <span>

#include "Application/Settings/Translator.h"
#include "Core/Types/StringFormatter.h"

namespace Communication::Providers {

using Application::Translator;
using Core::Types::String;
using Core::Types::Composite::Vector3f;

namespace {

// Packets are chunks within chunks:
//
//   u16 identifier | u16 length, without its top bit | content       lowest byte first
struct Chunk {
    uint16_t identifier;
    std::span<const uint8_t> content;
};
enum Packets : uint16_t { dataPacket = 0x6755, infoPacket = 0x6756 };
enum DataChunks : uint16_t { trackerList = 1 };
enum TrackerFields : uint16_t { position, speed, orientation };
enum InfoChunks : uint16_t { systemName = 1, trackerNames = 2 };
enum NameFields : uint16_t { trackerName };

// None at the end, and when a chunk is longer than what holds it.
std::optional<Chunk> TakeChunk(std::span<const uint8_t>& rest) {
    if (rest.size() < 4)
        return {};
    const auto identifier = uint16_t(rest[0] | rest[1] << 8);
    const size_t length = (rest[2] | rest[3] << 8) & 0x7FFF;
    if (length > rest.size() - 4)
        return {};
    const Chunk chunk{identifier, rest.subspan(4, length)};
    rest = rest.subspan(4 + length);
    return chunk;
}

// In our axes: their z points away from the audience.
std::optional<Vector3f> ReadVector(std::span<const uint8_t> content) {
    float values[3];
    if (content.size() < sizeof values)
        return {};
    std::memcpy(values, content.data(), sizeof values);
    const Vector3f vector{values[0], values[1], -values[2]};
    return vector.IsFinite() ? std::optional(vector) : std::nullopt;
}

String ReadName(std::span<const uint8_t> content) {
    return String::FromUcs1(reinterpret_cast<const char*>(content.data()), int64_t(content.size()));
}

// Names that are not known are null.
String Describe(uint16_t number, const String& system, const String& name) {
    if (system.IsNull() || name.IsNull())
        return String::FormatWithUnsigned(U"PosiStageNet Tracker {0}", number).ToString();
    return String::FormatWithString(U"{0} Tracker {1}, {2}", system)
        .AppendUnsigned(number)
        .AddArgument(name)
        .ToString();
}

class PosiStageNetTracker : public TrackedObject {
public:
    PosiStageNetTracker(Base::CommunicationManager& manager, uint16_t number)
        : TrackedObject(
              manager, Kind::TrackedObject,
              {.ShortName = String::FormatWithUnsigned(U"PosiStageNet{0}", number, 3).ToString(),
               .Key = String::FormatWithUnsigned(U"PosiStageNet/{0}", number).ToString()},
              Describe(number, {}, {})),
          Number(number) {}

    const uint16_t Number;
};

}  // namespace

PosiStageNet::PosiStageNet(Base::CommunicationManager& manager)
    : TrackingProvider(manager, U"PosiStageNet", 0xEC0A0A0A),  // 236.10.10.10
      port(*this, U"PortNumber", Translator::Translate(U"Communication", U"MulticastPortNumber"),
           56565, 1, 65535) {}

void PosiStageNet::HandlePacket(uint32_t, std::span<const uint8_t> rest, int64_t now) {
    const std::optional<Chunk> packet = TakeChunk(rest);
    if (!packet || !rest.empty())
        return;
    String system;
    for (std::span<const uint8_t> parts = packet->content; const auto part = TakeChunk(parts);) {
        std::span<const uint8_t> list = part->content;
        if (packet->identifier == dataPacket && part->identifier == trackerList) {
            while (const auto tracker = TakeChunk(list))
                ReadValues(tracker->identifier, tracker->content, now);
        } else if (packet->identifier == infoPacket && part->identifier == systemName) {
            system = ReadName(part->content);
        } else if (packet->identifier == infoPacket && part->identifier == trackerNames) {
            while (const auto tracker = TakeChunk(list))
                ReadNames(tracker->identifier, tracker->content, system);
        }
    }
}

void PosiStageNet::ReadValues(uint16_t number, std::span<const uint8_t> fields, int64_t now) {
    while (const auto field = TakeChunk(fields)) {
        const std::optional<Vector3f> vector =
            field->identifier <= orientation ? ReadVector(field->content) : std::nullopt;
        if (!vector)
            continue;
        // Only what brings something usable becomes a tracker.
        PosiStageNetTracker* const tracker = FindOrCreate<PosiStageNetTracker>(
            [&](const PosiStageNetTracker& each) { return each.Number == number; },
            [&] { return std::make_unique<PosiStageNetTracker>(Manager, number); });
        if (!tracker)
            return;
        if (field->identifier == position) {
            tracker->SetPosition(*vector, now);
        } else if (field->identifier == speed) {
            tracker->SetVelocity(*vector, now);
        } else {
            // The axis, as long as the angle.
            tracker->SetRotation(
                GetTurn(*vector == Vector3f{} ? Vector3f{1.0f, 0.0f, 0.0f} : vector->Normalized(),
                        vector->GetLength()),
                now);
        }
    }
}

void PosiStageNet::ReadNames(uint16_t number, std::span<const uint8_t> fields,
                             const String& system) {
    String name;
    while (const auto field = TakeChunk(fields)) {
        if (field->identifier == trackerName)
            name = ReadName(field->content);
    }
    PosiStageNetTracker* const tracker = FindOrCreate<PosiStageNetTracker>(
        [&](const PosiStageNetTracker& each) { return each.Number == number; },
        [] { return nullptr; });
    if (tracker)
        tracker->SetDescription(Describe(number, system, name));
}

}  // namespace Communication::Providers
