/*
 * Checks the brokers that connect nodes of a project with media streams and motion constructs,
 * which are found by their key and can vanish at any time. The first two tests go through
 * registering, following and losing a source on one thread. The last one registers and unregisters
 * sources on a second thread while the first makes and drops brokers.
 */
#include <gtest/gtest.h>

#include <atomic>
#include <thread>
#include <vector>

#include "Communication/Base/CommunicationManager.h"
#include "Model/Base/Media/MotionConstructBroker.h"
#include "Support/PrintString.h"

namespace Model::Base {
namespace {

using Communication::Base::CommunicationManager;
using Communication::Base::LaserImage;
using Communication::Base::MediaServer;
using Communication::Base::MediaStream;
using Communication::Base::MotionConstruct;
using Core::Imaging::Image;
using Core::Types::Ref;
using Core::Types::Composite::Matrix4f;

TEST(MediaStreamBrokerTest, ShowsTheStreamUnderTheSnapshot) {
    CommunicationManager manager;
    MediaServer server(manager, U"Server", U"here");
    MediaStreamBroker broker(manager);
    // The key is bound before a stream of that key exists, so there is nothing to show yet.
    broker.SetBinding({{}, U"Key", {}});
    EXPECT_FALSE(broker.GetImage());

    const Ref<MediaStream> stream(new MediaStream(server, {.Name = U"Wall", .Key = U"Key"}));
    const Ref<Image> live = Image::Create({}, 1, 1), recorded = Image::Create({}, 2, 2);
    const Ref<LaserImage> laser(new LaserImage);
    stream->Conduit->SetImage(live);
    stream->Conduit->SetLaserImage(laser);
    stream->Register();
    broker.Subscribe();
    EXPECT_EQ(broker.GetImage(), live);
    // The binding held only a key; the description is filled in from the server and the stream
    // once that is found.
    EXPECT_EQ(broker.GetBinding().Description, U"Server - Wall");
    // The snapshot holds no laser image, so the live one still shows while the picture is covered.
    broker.SetSnapshotFrame(recorded, nullptr);
    EXPECT_EQ(broker.GetImage(), recorded);
    EXPECT_EQ(broker.GetLaserImage(), laser);

    // The test still holds the stream, so its images go because it is unregistered and not because
    // it is destroyed.
    stream->Unregister();
    EXPECT_EQ(broker.GetImage(), recorded);
    EXPECT_FALSE(broker.GetLaserImage());
    broker.ClearSnapshotFrame();
    EXPECT_FALSE(broker.GetImage());
}

struct Fixture : MotionConstructBrokerHandler {
    void HandleMotionConstructTransformation(MotionConstructBroker&, const Matrix4f& matrix,
                                             MotionConstruct::Kind) override {
        // The fourth row holds the translation, and its second element is the height.
        height = matrix.m[3][1];
        isLive = true;
    }
    void HandleMotionConstructUnbound(MotionConstructBroker&) override { isLive = false; }

    // Atomic because the calls can come from the thread that moves the construct while the test
    // reads on its own.
    std::atomic<float> height = 0;
    std::atomic<bool> isLive = false;
};

TEST(MotionConstructBrokerTest, FollowsUntilEitherGoes) {
    CommunicationManager manager;
    Fixture fixture;
    MotionConstructBroker broker(manager, fixture);
    // The second round has a new construct under the same key, at 4 instead of 3, so the broker
    // must have let go of the first and must find its successor.
    for (int round = 0; round < 2; ++round) {
        MotionConstruct hoist(manager, MotionConstruct::Kind::Axis, {.Key = U"Hoist"}, U"Hoist 1");
        hoist.Register();
        broker.SetBinding({{}, U"Hoist", {}});
        broker.Bind();
        hoist.SetTransformation(Matrix4f::FromTranslation({0, 3.0f + round, 0}));
        EXPECT_EQ(fixture.height, 3.0f + round);
        // The broker has to report the loss at once, as the construct is destroyed at the end of
        // the round.
        hoist.Unregister();
        EXPECT_FALSE(fixture.isLive);
    }
    broker.SetBinding({});
}

// Constructs and streams come and go while nodes bind and let go.
TEST(BrokerTest, StayApartFromClosingSources) {
    CommunicationManager manager;
    MediaServer server(manager, U"", U"");
    std::atomic<bool> stop = false;
    // Works on locals of the test by reference, so it has to be joined before they go.
    std::thread network([&] {
        while (!stop) {
            MotionConstruct hoist(manager, MotionConstruct::Kind::Axis, {.Key = U"Hoist"}, U"");
            const Ref<MediaStream> stream(new MediaStream(server, {.Name = U"", .Key = U"Wall"}));
            hoist.Register();
            stream->Register();
            hoist.SetTransformation(Matrix4f::FromTranslation({0, 1, 0}));
            stream->Unregister();
            hoist.Unregister();
        }
    });
    for (int round = 0; round < 2'000; ++round) {
        // Declared before the broker, so that the handler outlives it.
        Fixture fixture;
        MotionConstructBroker motion(manager, fixture);
        MediaStreamBroker picture(manager);
        motion.SetBinding({{}, U"Hoist", {}});
        picture.SetBinding({{}, U"Wall", {}});
        picture.GetImage();
        // After this no transformation may reach the handler, even if the other thread is just
        // moving its construct; one that did would set isLive again.
        motion.Unbind();
        // Only expected, not asserted: leaving early would destroy a thread not yet joined, which
        // ends the program.
        EXPECT_FALSE(fixture.isLive);
    }
    stop = true;
    network.join();
}

}  // namespace
}  // namespace Model::Base
