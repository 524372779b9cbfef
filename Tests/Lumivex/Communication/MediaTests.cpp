/*
 * Checks what observers hear when media streams and motion constructs are registered, changed and
 * unregistered at a manager. A Listener writes each notice down as a string, so one comparison
 * covers both which notices came and their order. The fixture's listener is added to the manager
 * for news about the lists, while opening a stream or construct subscribes to that one alone.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <limits>

#include "Communication/Base/MediaStream.h"
#include "Communication/Base/MotionConstruct.h"
#include "Support/PrintString.h"
#include "TestProvider.h"

namespace Communication::Base {

namespace {

using Core::Types::Ref;
using Core::Types::Uuid;
using Core::Types::Composite::Matrix4f;
using testing::ElementsAre;

// Notes all that it is told, in order.
struct Listener : CommunicationManagerHandler, MediaStreamConsumer, MotionConstructHandler {
    void HandleMediaStreamClosed(MediaStream&) override { heard.emplace_back("stream closed"); }
    void HandleMediaStreamsChanged() override { heard.emplace_back("streams changed"); }
    void HandleMotionConstructClosed(MotionConstruct&) override {
        heard.emplace_back("construct closed");
    }
    void HandleMotionConstructChanged(MotionConstruct& construct) override {
        // Row 3 of the matrix holds the translation, so a construct at x = 5 is noted as "5".
        heard.push_back(std::to_string(int(construct.GetTransformation().m[3][0])));
    }
    void HandleMotionConstructsChanged() override { heard.emplace_back("constructs changed"); }

    std::vector<std::string> heard;
};

class MediaTest : public testing::Test {
protected:
    MediaTest() { manager.AddHandler(listener); }

    // Declared before the manager and so destroyed after it, because the manager knows it as a
    // handler.
    Listener listener;
    CommunicationManager manager;
};

TEST_F(MediaTest, StreamsAreFoundAgainAndTellTheirEnd) {
    MediaServer server(manager, U"Laser", U"10.0.0.1");
    Ref<MediaStream> stream = new MediaStream(server, {.Name = U"Left", .Key = U"Laser/0"});
    stream->Register();

    EXPECT_FALSE(manager.OpenMediaStream({}, nullptr, listener).Conduit);
    // A random identifier matches nothing, so the stream has to be found by its key.
    const auto opened = manager.OpenMediaStream(Uuid::CreateRandom(), U"Laser/0", listener);
    EXPECT_EQ(opened.Identifier, stream->Names.Identifier);
    EXPECT_EQ(opened.Description, U"Laser - Left");
    Listener former;
    manager.OpenMediaStream(opened.Identifier, nullptr, former);
    manager.CloseMediaStream(opened.Identifier, former);

    const auto image = Core::Imaging::Image::Create({}, 2, 2);
    stream->Conduit->SetImage(image);
    stream->Unregister();
    // The conduit that was handed out must keep the image after this reference is gone.
    stream = nullptr;
    EXPECT_EQ(opened.Conduit->GetImage(), image);
    EXPECT_THAT(listener.heard, ElementsAre("streams changed", "stream closed", "streams changed"));
    EXPECT_TRUE(former.heard.empty());
}

TEST_F(MediaTest, ConstructsTellWhereTheyAre) {
    MotionConstruct construct(manager, MotionConstruct::Kind::Axis, {.Key = U"Axis"}, U"An axis");
    construct.Register();
    EXPECT_TRUE(manager.OpenMotionConstruct({}, U"None", listener).Identifier.IsNil());
    EXPECT_EQ(manager.OpenMotionConstruct({}, U"Axis", listener).Description, U"An axis");

    // Only the first of these three moves is reported: the second changes nothing, and a position
    // that is not a number is dropped.
    construct.SetTransformation(Matrix4f::FromTranslation({5, 0, 0}));
    construct.SetTransformation(Matrix4f::FromTranslation({5, 0, 0}));
    construct.SetTransformation(
        Matrix4f::FromTranslation({std::numeric_limits<float>::quiet_NaN(), 0, 0}));
    // One that rests is where it is for newcomers too.
    Listener newcomer;
    manager.OpenMotionConstruct(construct.Names.Identifier, nullptr, newcomer);
    construct.Unregister();
    EXPECT_THAT(listener.heard,
                ElementsAre("constructs changed", "5", "construct closed", "constructs changed"));
    // The newcomer was never added to the manager, so it hears nothing about the list.
    EXPECT_THAT(newcomer.heard, ElementsAre("5", "construct closed"));
}

}  // namespace

}  // namespace Communication::Base
