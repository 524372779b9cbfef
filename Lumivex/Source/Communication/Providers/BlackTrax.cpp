#include "Communication/Providers/BlackTrax.h"

#include <algorithm>
#include <bit>
#include <cstring>

#include "Application/Settings/Translator.h"
#include "Core/Types/StringFormatter.h"

namespace Communication::Providers {

using Application::Translator;
using Core::Types::String;
using Core::Types::Composite::Vector3f;

namespace {

// The header tells the order of bytes, for integers and for floating-point numbers apart:
//
//   "AT" or "TA" | "C4" or "4C" | u16 version | u32 packet | u8 format | u16 size | u32 context |
//   u8 number of modules | modules: u8 type, u16 size with these three bytes, content
enum Modules : uint8_t { trackable = 0x01, timedTrackable = 0x51 };
enum SubModules : uint8_t { centroid = 0x02, eulerOrientation = 0x04, motion = 0x20 };
constexpr uint16_t rotationOrder = 0x0123;  // about x, then y, then z

class Reader {
public:
    explicit Reader(std::span<const uint8_t> packet)
        : next(packet.data()), end(next + packet.size()) {}

    template <typename T>
    T Read(bool isBigEndian) {
        uint8_t bytes[sizeof(T)]{};
        if (const uint8_t* source = Skip(sizeof bytes))
            std::memcpy(bytes, source, sizeof bytes);
        if (isBigEndian)
            std::ranges::reverse(bytes);
        return std::bit_cast<T>(bytes);
    }
    uint8_t ReadByte() { return Read<uint8_t>(false); }
    uint16_t ReadInteger() { return Read<uint16_t>(integersAreBig); }
    template <typename T>
    Vector3f ReadVector() {
        const auto x = float(Read<T>(floatsAreBig)), y = float(Read<T>(floatsAreBig));
        return {x, y, float(Read<T>(floatsAreBig))};
    }

    // Where the bytes began; null, and failed for good, when there are not so many.
    const uint8_t* Skip(size_t count) {
        if (failed || count > size_t(end - next)) {
            failed = true;
            return nullptr;
        }
        next += count;
        return next - count;
    }
    void SkipModule(uint16_t size) {
        if (size < 3)
            failed = true;
        else
            Skip(size - 3u);
    }

    bool failed = false;
    bool integersAreBig = false;
    bool floatsAreBig = false;

private:
    const uint8_t* next;
    const uint8_t* const end;
};

// Whether the pair of letters stands there, and in which order.
bool ReadOrder(Reader& reader, char first, char second, bool& isBigEndian) {
    const char a = char(reader.ReadByte()), b = char(reader.ReadByte());
    isBigEndian = a == first && b == second;
    return isBigEndian || (a == second && b == first);
}

class BlackTraxTracker : public TrackedObject {
public:
    BlackTraxTracker(Base::CommunicationManager& manager, const String& name)
        : TrackedObject(manager, Kind::TrackedObject,
                        {.ShortName = String::FormatWithString(U"BlackTrax{0}", name).ToString(),
                         .Key = String::FormatWithString(U"BlackTrax/{0}", name).ToString()},
                        String::FormatWithString(U"BlackTrax Tracker {0}", name).ToString()),
          Name(name) {}

    const String Name;
};

}  // namespace

BlackTrax::BlackTrax(Base::CommunicationManager& manager)
    : TrackingProvider(manager, U"BlackTrax", 0xEED20A01),  // 238.210.10.1
      port(*this, U"PortNumber", Translator::Translate(U"Communication", U"MulticastPortNumber"),
           24002, 1, 65535) {}

void BlackTrax::HandlePacket(uint32_t, std::span<const uint8_t> packet, int64_t now) {
    Reader reader(packet);
    if (!ReadOrder(reader, 'A', 'T', reader.integersAreBig) ||
        !ReadOrder(reader, 'C', '4', reader.floatsAreBig))
        return;
    const uint16_t version = reader.Read<uint16_t>(true);
    const bool isKnown = version == 0x0002 || (version == 0x0200 && !reader.integersAreBig);
    reader.Skip(5);
    if (!isKnown || reader.ReadInteger() != packet.size())
        return;
    reader.Skip(4);

    for (uint8_t modules = reader.ReadByte(); modules > 0 && !reader.failed; --modules) {
        const uint8_t type = reader.ReadByte();
        const uint16_t size = reader.ReadInteger();
        if (type != trackable && type != timedTrackable) {
            reader.SkipModule(size);
            continue;
        }
        const uint8_t nameLength = reader.ReadByte();
        const uint8_t* nameBytes = reader.Skip(nameLength);
        if (type == timedTrackable)
            reader.Skip(4);
        const String name =
            nameBytes ? String::FromUtf8(reinterpret_cast<const char*>(nameBytes), nameLength)
                      : String();
        // Only what brings something usable becomes a tracker.
        const auto getTracker = [&]() -> TrackedObject* {
            if (reader.failed || name.IsNull())
                return nullptr;
            return FindOrCreate<BlackTraxTracker>(
                [&](const BlackTraxTracker& tracker) { return tracker.Name == name; },
                [&] { return std::make_unique<BlackTraxTracker>(Manager, name); });
        };
        for (uint8_t parts = reader.ReadByte(); parts > 0 && !reader.failed; --parts) {
            const uint8_t part = reader.ReadByte();
            const uint16_t partSize = reader.ReadInteger();
            if (part == centroid) {
                reader.Skip(2);
                const auto position = reader.ReadVector<double>();
                if (TrackedObject* tracker = position.IsFinite() ? getTracker() : nullptr)
                    tracker->SetPosition(position, now);
            } else if (part == eulerOrientation) {
                reader.Skip(2);
                const uint16_t order = reader.ReadInteger();
                const auto angles = reader.ReadVector<double>();
                if (order != rotationOrder || !angles.IsFinite())
                    continue;
                if (TrackedObject* tracker = getTracker())
                    tracker->SetRotation(GetEulerRotation(angles), now);
            } else if (part == motion) {
                const auto position = reader.ReadVector<double>();
                reader.Skip(12);  // acceleration
                const auto velocity = reader.ReadVector<float>();
                const bool isUsable = position.IsFinite() && velocity.IsFinite();
                if (TrackedObject* tracker = isUsable ? getTracker() : nullptr) {
                    tracker->SetPosition(position, now);
                    tracker->SetVelocity(velocity, now);
                }
            } else {
                reader.SkipModule(partSize);
            }
        }
    }
}

}  // namespace Communication::Providers
