/*
 * Tests laser images from the packet to the points that are shown. An image is weighed and brought
 * to bytes and back; a stream puts packets together into frames; and two providers decode
 * datagrams built by LaserPacket, whose points are then read through a media stream as a consumer
 * would. Much of it concerns input that must not be shown: cut, late, foreign or impossible data.
 */
#include <gtest/gtest.h>

#include <cstring>
#include <string>
#include <vector>

#include "Communication/Base/CommunicationManager.h"
#include "Communication/Base/LaserImage.h"
#include "Communication/Providers/LasergraphDSP.h"
#include "Communication/Providers/PangolinLD.h"
#include "LaserPackets.h"

namespace Communication {
namespace {

using Base::LaserImage;
using Core::Types::Ref;
using Point = LaserImage::Point;

TEST(LaserImageTest, WeighsCornersAndComesBackFromItsBytes) {
    LaserImage image;
    const Point square[] = {{0, 0, 1, 2, 3}, {1, 0, 4, 5, 6}, {1, 1, 7, 8, 9}, {0, 1, 9, 9, 9}};
    image.SetPoints(square);
    // The way back from the last point to the first counts as well: four sides of length 1.
    EXPECT_FLOAT_EQ(image.PathLength, 4);
    EXPECT_EQ(image.Points[0].startWeight, 255) << "it turns at every point";
    std::vector<Point> line;
    // Runs from 0 to 1 and back in steps of 1/20. It turns at index 20, while index 10, at 0.5,
    // lies in the middle of a straight run.
    for (int index = 0; index < 40; ++index)
        line.push_back({float(index < 20 ? index : 40 - index) / 20, 0, 0, 0, 0});
    image.SetPoints(line);
    EXPECT_EQ(image.Points[10].startWeight, 43) << "straight on";

    Core::Types::Collections::ValBuffer<uint8_t> bytes;
    ASSERT_TRUE(image.Serialize(bytes));
    const auto read = [&](uint32_t length) {
        return LaserImage::Deserialize({bytes.GetData(), length});
    };
    const Ref<LaserImage> copy = read(bytes.GetCount());
    ASSERT_TRUE(copy);
    EXPECT_EQ(copy->Identifier, image.Identifier);
    EXPECT_EQ(copy->Points.size(), line.size());
    EXPECT_EQ(copy->MeanWeight, image.MeanWeight);
    // Every cut must be noticed, whatever field it falls into, down to no bytes at all.
    for (uint32_t length = 0; length < bytes.GetCount(); ++length)
        EXPECT_FALSE(read(length)) << length;
    // The number of points is stored at offset 21. With all bits set it is far more than the data
    // could hold and must be refused before it is used.
    std::memset(bytes.GetData() + 21, 0xFF, 4);
    EXPECT_FALSE(read(bytes.GetCount())) << "more points than there can be";

    // Writing does not check the coordinates, but reading refuses a point this far outside.
    line[3].x = 1e7f;
    image.SetPoints(line);
    Core::Types::Collections::ValBuffer<uint8_t> far;
    ASSERT_TRUE(image.Serialize(far));
    EXPECT_FALSE(LaserImage::Deserialize({far.GetData(), far.GetCount()}));
}

class LaserStreamTest : public testing::Test {
protected:
    // The number of points that are shown.
    size_t Send(uint8_t frame, uint8_t index, uint8_t count, size_t points, int64_t now = 0) {
        const std::vector<Point> sent(points);
        // All points are equal, since the tests only count them. The result is the image that is
        // shown afterwards, which is the old one if the packet did not complete a frame.
        stream->HandlePacket({frame, index, count, sent}, now);
        const auto image = stream->Conduit->GetLaserImage();
        return image ? image->Points.size() : 0;
    }

    Base::CommunicationManager manager;
    Base::MediaServer server{manager, U"", U""};
    const Ref<Providers::LaserStream> stream{new Providers::LaserStream(server, U"Laser", 0, 0)};
};

TEST_F(LaserStreamTest, ShowsWholeFramesOnly) {
    Send(1, 1, 3, 235);
    Send(1, 2, 3, 235);
    // The third packet completes the frame: 235 + 235 + 10 points.
    EXPECT_EQ(Send(1, 3, 3, 10), 480u);
    Send(2, 1, 3, 1);
    EXPECT_EQ(Send(2, 3, 3, 1), 480u) << "the second is lost";
    EXPECT_EQ(Send(2, 2, 3, 1), 480u) << "or late";
    EXPECT_EQ(Send(3, 2, 2, 1), 480u) << "the first is lost";
    // An index and a count of 0 are invalid, and such a packet must not use up frame 4, which is
    // shown by the next line.
    EXPECT_EQ(Send(4, 0, 0, 1), 480u);
    EXPECT_EQ(Send(4, 1, 1, 7), 7u);
    Send(6, 1, 2, 3);
    // Frame 6 has begun, so this belongs to the past. It must not disturb the frame being
    // collected, which the next line completes with 3 + 2 points.
    EXPECT_EQ(Send(5, 2, 2, 9), 7u) << "of the frame before";
    EXPECT_EQ(Send(6, 2, 2, 2), 5u);
    Send(10, 1, 2, 1, 1'000);
    // Frame numbers wrap at 256: from 10 to 200 it is 190 forward but only 66 back, so 200 counts
    // as older.
    EXPECT_EQ(Send(200, 1, 1, 8, 1'100), 5u) << "from long ago";
    // The same packet is accepted once 600 have passed since the last valid one, while 100 were
    // too few. Without this a restarted controller could stay dark for many frames.
    EXPECT_EQ(Send(200, 1, 1, 8, 1'600), 8u) << "the controller has started anew";
}

TEST(PangolinTest, ReadsSectionsOfPoints) {
    Base::CommunicationManager manager;
    Providers::PangolinLD provider(manager);
    // Three numbers of 16 bits, low byte first: x = -32768 becomes 0, y = 32767 becomes almost 0
    // because y is turned over, and 0xF800 is full red in the 5-6-5 format.
    const std::string point("\x00\x80\xFF\x7F\x00\xF8", 6);
    // Two sections, one with a single point and one with two, which together make the three points
    // expected below.
    const std::string datagram = LaserPacket{.projector = 2}.MakePangolin(
        2, std::string("\0\0\x01\0", 4) + point + std::string("\0\0\x02\0", 4) + point + point);
    const auto send = [&](size_t length) {
        provider.HandleDatagram(nullptr, 0x0A000001, 5568,
                                reinterpret_cast<const uint8_t*>(datagram.data()),
                                uint32_t(length));
    };
    for (size_t length = 0; length < datagram.size() - 8; ++length)
        send(length);
    EXPECT_FALSE(provider.IsReceiving()) << "cut packets show nothing";
    send(datagram.size());
    ASSERT_TRUE(provider.IsReceiving());

    struct : Base::MediaStreamConsumer {
        void HandleMediaStreamClosed(Base::MediaStream&) override {}
    } consumer;
    const auto opened = manager.OpenMediaStream({}, U"PangolinLD/2", consumer);
    ASSERT_TRUE(opened.Conduit);
    const auto image = opened.Conduit->GetLaserImage();
    ASSERT_EQ(image->Points.size(), 3u);
    EXPECT_EQ(image->Points[0].x, 0);
    EXPECT_NEAR(image->Points[0].y, 0, 1e-4);
    EXPECT_EQ(image->Points[0].red, 255);
    EXPECT_EQ(image->Points[0].green, 0);
    manager.CloseMediaStream(opened.Identifier, consumer);
}

TEST(LasergraphTest, ReadsScrambledPoints) {
    Base::CommunicationManager manager;
    Providers::LasergraphDSP provider(manager);
    const auto settings = provider.GetProperties();
    dynamic_cast<Core::Types::StringProperty&>(*settings[1]).SetValue(U"Laser", true);
    // The hexadecimal text is the same number that MakeLasergraph takes as the step of its key;
    // with another one the points would come out scrambled.
    dynamic_cast<Core::Types::StringProperty&>(*settings[2]).SetValue(U"89ABCDEF", true);
    ASSERT_TRUE(provider.Initialize());

    // The first three bytes of a point hold two signed 12-bit numbers, the third byte giving the
    // low four bits of each. 80 7F 0F is x = 0x800, the lowest, and y = 0x7FF, the highest, so 0
    // and 1. Three colour bytes follow.
    const std::string datagram = LaserPacket{.projector = 1}.MakeLasergraph(
        "Laser", 0x89ABCDEF, 2, "\x80\x7F\x0F\x01\x02\x03\x7F\x80\xF0\x04\x05\x06");
    provider.HandleDatagram(nullptr, 0x0A000001, 5568,
                            reinterpret_cast<const uint8_t*>(datagram.data()),
                            uint32_t(datagram.size()));
    struct : Base::MediaStreamConsumer {
        void HandleMediaStreamClosed(Base::MediaStream&) override {}
    } consumer;
    const auto opened = manager.OpenMediaStream({}, U"LasergraphDSP/1", consumer);
    ASSERT_TRUE(opened.Conduit);
    // The projector is 1 in the packet and in the key, but the description counts from one.
    EXPECT_EQ(opened.Description, U"Hall - Virtual Laser 2");
    const auto image = opened.Conduit->GetLaserImage();
    ASSERT_EQ(image->Points.size(), 2u);
    EXPECT_EQ(image->Points[0].x, 0);
    EXPECT_EQ(image->Points[0].y, 1);
    EXPECT_EQ(image->Points[1].x, 1);
    EXPECT_EQ(image->Points[1].y, 0);
    EXPECT_EQ(image->Points[1].blue, 6);
    provider.Cleanup();
}

TEST(LasergraphTest, StaysQuietWithoutTheConstantsOfTheProtocol) {
    Base::CommunicationManager manager;
    Providers::LasergraphDSP provider(manager);
    // Initialize returns true even without the settings; that the provider cannot work shows only
    // in its status.
    EXPECT_TRUE(provider.Initialize());
    EXPECT_EQ(provider.GetStatus(), Base::Provider::Status::InitFailed);
    EXPECT_FALSE(provider.IsReceiving());
}

}  // namespace
}  // namespace Communication
