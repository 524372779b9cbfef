/*
 * Checks how tracker packets become placements of motion constructs. The first test drives a
 * TrackedObject with made-up times; the others pass packets to a provider, let it move its
 * trackers, and then open the construct by key to learn its placement and description. One fixture
 * serves all three protocols, whose axes, units and byte orders differ.
 */
#include <gtest/gtest.h>

#include <bit>
#include <cmath>
#include <cstring>
#include <numbers>
#include <string>

#include "Communication/Base/CommunicationManager.h"
#include "Communication/Providers/BlackTrax.h"
#include "Communication/Providers/Kinesys.h"
#include "Communication/Providers/PosiStageNet.h"
#include "Core/Clock.h"
#include "TrackerPackets.h"

namespace Communication::Providers {
namespace {

using Core::Types::String;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

TEST(TrackedObjectTest, MovesBetweenPacketsAndRestsWhereItStopped) {
    Base::CommunicationManager manager;
    TrackedObject object(manager, Base::MotionConstruct::Kind::TrackedObject, {}, U"");
    const auto place = [&](int64_t now) {
        object.Move(now);
        return object.GetTransformation().GetTranslation();
    };
    // Times are in milliseconds. Half a second at {10, 20, 30} leads from {1, 2, 3} to {6, 12,
    // 18}, counted from when the velocity was set and not from the older position.
    object.SetPosition({1, 2, 3}, 1'000);
    EXPECT_EQ(place(61'000), (Vector3f{1, 2, 3}));
    object.SetVelocity({10, 20, 30}, 61'000);
    EXPECT_EQ(place(61'000), (Vector3f{1, 2, 3})) << "it has not moved while it was at rest";
    EXPECT_EQ(place(61'500), (Vector3f{6, 12, 18}));
    // Without new packets the object coasts for one second at most.
    EXPECT_EQ(place(99'000), place(62'000)) << "the packets have ended";
    object.SetVelocity({0, 0, 0}, 99'000);
    // Once the velocity is zero, the object is back at the position last reported, not where it
    // had coasted to.
    EXPECT_EQ(place(99'040), (Vector3f{1, 2, 3}));
    object.SetPosition({NAN, 0, 0}, 99'040);
    EXPECT_EQ(place(99'080), (Vector3f{1, 2, 3}));
}

// Follows the only construct there is.
class TrackerTest : public testing::Test, private Base::MotionConstructHandler {
protected:
    void HandleMotionConstructClosed(Base::MotionConstruct&) override {}
    void HandleMotionConstructChanged(Base::MotionConstruct& construct) override {
        placement = construct.GetTransformation();
    }
    // Whether there is such a construct. The provider's own thread moves it.
    template <typename Provider>
    bool Follow(Provider& provider, const std::string& packet, const String& key) {
        provider.HandleDatagram(nullptr, 1, 1, reinterpret_cast<const uint8_t*>(packet.data()),
                                uint32_t(packet.size()));
        // Moved here by hand, so that the placement is up to date before Look asks for it.
        provider.MoveTrackers(Core::Clock::GetMilliseconds());
        return Look(key);
    }
    bool Look(const String& key) {
        // Opening reports the placement through the handler at once, and closing right after it
        // makes each look a new request. If nothing is reported, the placement keeps its former
        // value.
        const auto opened = manager.OpenMotionConstruct({}, key, *this);
        description = opened.Description;
        manager.CloseMotionConstruct(opened.Identifier, *this);
        return !opened.Identifier.IsNil();
    }

    Base::CommunicationManager manager;
    Matrix4f placement;
    String description;
};

TEST_F(TrackerTest, PosiStageNet) {
    PosiStageNet provider(manager);
    // Chunk 0 is the position and chunk 2 the rotation, here a quarter turn about x. Chunk 4 must
    // not disturb either. The z axis is mirrored, so 3 becomes -3.
    const std::string fields = MakeChunk(0, MakeVector({1, 2, 3})) +
                               MakeChunk(4, MakeVector({9, 9, 9})) +
                               MakeChunk(2, MakeVector({std::numbers::pi_v<float> / 2, 0, 0}));
    const std::string packet =
        MakeChunk(0x6755, MakeChunk(0, std::string(12, 0)) + MakeChunk(1, MakeChunk(7, fields)));
    ASSERT_TRUE(Follow(provider, packet, U"PosiStageNet/7"));
    EXPECT_EQ(placement.GetTranslation(), (Vector3f{1, 2, -3}));
    EXPECT_NEAR(placement.m[1][2], 1.0f, 1e-6f);
    EXPECT_EQ(description, U"PosiStageNet Tracker 7");

    const std::string names =
        MakeChunk(1, "Spot") + MakeChunk(2, MakeChunk(7, MakeChunk(0, "Anna")));
    ASSERT_TRUE(Follow(provider, MakeChunk(0x6756, names), U"PosiStageNet/7"));
    EXPECT_EQ(description, U"Spot Tracker 7, Anna");
    // Names that come without the system's name replace the earlier ones, and then neither is
    // shown.
    ASSERT_TRUE(Follow(provider,
                       MakeChunk(0x6756, MakeChunk(2, MakeChunk(7, MakeChunk(0, "Bert")))),
                       U"PosiStageNet/7"));
    EXPECT_EQ(description, U"PosiStageNet Tracker 7") << "nobody knows whose it is";

    const std::string origin = MakeChunk(0, MakeVector({0, 0, 0}));
    ASSERT_TRUE(Follow(provider, MakeChunk(0x6755, MakeChunk(1, MakeChunk(10, origin))),
                       U"PosiStageNet/10"));
    // The placement still held that of tracker 7, so this also proves that the origin was
    // reported.
    EXPECT_EQ(placement, Matrix4f{}) << "one that has never left the origin is there";

    // Three bytes are too few for a position, so no tracker may appear.
    EXPECT_FALSE(Follow(provider,
                        MakeChunk(0x6755, MakeChunk(1, MakeChunk(8, MakeChunk(0, "cut")))),
                        U"PosiStageNet/8"));
    // A stray byte at the end spoils the whole packet, though its chunks are complete.
    EXPECT_FALSE(Follow(provider, MakeChunk(0x6755, MakeChunk(1, MakeChunk(9, fields))) + "?",
                        U"PosiStageNet/9"));
}

TEST_F(TrackerTest, BlackTraxInBothByteOrders) {
    for (const bool bigEndian : {true, false}) {
        BlackTrax provider(manager);
        const auto real = [&](double value) {
            return MakeNumber(std::bit_cast<uint64_t>(value), 8, bigEndian);
        };
        // The sizes include the type and the size field: 1 + 2 + 2 + 3 * 8 = 29, and 31 for the
        // turn, which also has two bytes for the order of its axes.
        const std::string position =
            '\x02' + MakeNumber(29, 2, bigEndian) + std::string(2, 0) + real(1) + real(2) + real(3);
        const std::string turn = '\x04' + MakeNumber(31, 2, bigEndian) + std::string(2, 0) +
                                 MakeNumber(0x0123, 2, bigEndian) + real(0.3) + real(0) + real(0);
        // Three parts follow the name. The middle one has an unknown type and must be skipped by
        // its size, 5, to reach the turn. The name is a literal of its own, since its A would
        // otherwise be read as part of the hexadecimal number.
        const std::string module = std::string("\x01") + MakeNumber(0, 2, bigEndian) + "\x04" +
                                   "Anna" + '\x03' + position + '\x77' +
                                   MakeNumber(5, 2, bigEndian) + "??" + turn;
        ASSERT_TRUE(Follow(provider, MakeBlackTrax(bigEndian, module), U"BlackTrax/Anna"));
        EXPECT_EQ(placement.GetTranslation(), (Vector3f{1, 2, 3}));
        // These are the cosine and sine of 0.3, so the angles are in radians.
        EXPECT_NEAR(placement.m[1][1], 0.9553f, 1e-4f);
        EXPECT_NEAR(placement.m[1][2], 0.2955f, 1e-4f);
        EXPECT_EQ(description, U"BlackTrax Tracker Anna");
        EXPECT_FALSE(Follow(provider, MakeBlackTrax(bigEndian, module) + "?", U"BlackTrax/Bert"));
        provider.Cleanup();
    }
}

TEST_F(TrackerTest, KinesysTurnsOnBetweenReports) {
    Kinesys provider(manager);
    ASSERT_TRUE(Follow(
        provider,
        MakeKinesys(100, true, MakeKinesysRecord(1201, 2500, 0) + MakeKinesysRecord(1203, 9000, 0)),
        U"Kinesys/12"));
    EXPECT_EQ(placement.GetTranslation(), (Vector3f{0, 0, 2.5f}));
    EXPECT_NEAR(placement.m[1][2], -1.0f, 1e-6f) << "hundredths turn the other way round";

    ASSERT_TRUE(
        Follow(provider, MakeKinesys(50, false, MakeKinesysRecord(1201, 0, 0)), U"Kinesys/12"));
    EXPECT_EQ(placement.GetTranslation().z, 2.5f) << "an old packet";
    ASSERT_TRUE(
        Follow(provider, MakeKinesys(65000, false, MakeKinesysRecord(1204, 0, 10)), U"Kinesys/12"));
    ASSERT_TRUE(
        Follow(provider, MakeKinesys(10, false, MakeKinesysRecord(1204, 0, 10)), U"Kinesys/12"));
    provider.MoveTrackers(Core::Clock::GetMilliseconds() + 1'000);
    // One second at a speed of 10 makes 10 degrees. The tolerance covers the time that passes
    // between the packet and this call.
    ASSERT_TRUE(Look(U"Kinesys/12"));
    EXPECT_NEAR(std::asin(placement.GetRow(0).y) * 180 / std::numbers::pi, 10, 0.5);
    ASSERT_TRUE(
        Follow(provider, MakeKinesys(11, false, MakeKinesysRecord(1204, 0, 0)), U"Kinesys/12"));
    EXPECT_EQ(placement.GetRow(0).y, 0) << "it has stopped where it was reported";
}

}  // namespace
}  // namespace Communication::Providers
