#include "Communication/Providers/PosiStageNet.h"

#include <cstring>
#include <optional>
#include <span>

#include "Application/Translator.h"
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

class PosiStageNetTracker : public TrackedObject {
public:
    PosiStageNetTracker(Base::CommunicationManager& manager, uint16_t number)
        : TrackedObject(
              manager, Kind::TrackedObject,
              {.ShortName = String::FormatWithUnsigned(U"PosiStageNet{0}", number, 3).ToString(),
               .Key = String::FormatWithUnsigned(U"PosiStageNet/{0}", number).ToString()},
              String::FormatWithUnsigned(U"PosiStageNet Tracker {0}", number).ToString()),
          Number(number) {}

    const uint16_t Number;
};

void Apply(const Chunk& field, PosiStageNetTracker& tracker, int64_t now) {
    const std::optional<Vector3f> vector = ReadVector(field.content);
    if (!vector)
        return;
    if (field.identifier == position) {
        tracker.SetPosition(*vector, now);
    } else if (field.identifier == speed) {
        tracker.SetVelocity(*vector, now);
    } else if (field.identifier == orientation) {
        // The axis, as long as the angle.
        tracker.SetRotation(
            GetTurn(*vector == Vector3f{} ? Vector3f{1.0f, 0.0f, 0.0f} : vector->Normalized(),
                    vector->GetLength()),
            now);
    }
}

}  // namespace

PosiStageNet::PosiStageNet(Base::CommunicationManager& manager)
    : TrackingProvider(manager, U"PosiStageNet", 0xEC0A0A0A),  // 236.10.10.10
      port(*this, U"PortNumber", Translator::Translate(U"Communication", U"MulticastPortNumber"),
           56565, 1, 65535) {}

void PosiStageNet::HandlePacket(const uint8_t* data, uint32_t length, int64_t now) {
    std::span<const uint8_t> rest(data, length);
    const std::optional<Chunk> packet = TakeChunk(rest);
    if (!packet || !rest.empty())
        return;
    String system;
    const auto find = [&](uint16_t number, bool creates) {
        return FindOrCreate<PosiStageNetTracker>(
            [&](const PosiStageNetTracker& tracker) { return tracker.Number == number; },
            [&]() -> std::unique_ptr<PosiStageNetTracker> {
                return creates ? std::make_unique<PosiStageNetTracker>(Manager, number) : nullptr;
            });
    };
    for (std::span<const uint8_t> parts = packet->content; const auto part = TakeChunk(parts);) {
        if (packet->identifier == infoPacket && part->identifier == systemName)
            system = ReadName(part->content);
        const bool hasValues = packet->identifier == dataPacket && part->identifier == trackerList;
        const bool hasNames = packet->identifier == infoPacket && part->identifier == trackerNames;
        if (!hasValues && !hasNames)
            continue;
        for (std::span<const uint8_t> list = part->content; const auto entry = TakeChunk(list);) {
            for (std::span<const uint8_t> fields = entry->content;
                 const auto field = TakeChunk(fields);) {
                const bool isUsable = hasValues && field->identifier <= orientation &&
                                      ReadVector(field->content).has_value();
                PosiStageNetTracker* const tracker = find(entry->identifier, isUsable);
                if (!tracker)
                    continue;
                if (hasValues)
                    Apply(*field, *tracker, now);
                else if (field->identifier == 0 && !system.IsNull())
                    tracker->SetDescription(
                        String::FormatWithString(U"{0} Tracker {1}, {2}", system)
                            .AppendUnsigned(entry->identifier)
                            .AddArgument(ReadName(field->content))
                            .ToString());
            }
        }
    }
}

}  // namespace Communication::Providers
