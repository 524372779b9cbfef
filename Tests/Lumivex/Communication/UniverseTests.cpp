/*
 * Checks how levels written to a Universe reach a UniverseInbox, and how the CommunicationManager
 * finds universes by key and by number. Most tests write levels, add the universe to the manager,
 * bind the inbox by identifier and call TakeChanges, which fills the shared levels and returns
 * flags for what is new since the last call. The universes are locals while the manager belongs to
 * the fixture and outlives them, so a test removes what it has added before its scope ends. The
 * last test takes the same path from two threads.
 */
#include "Communication/Base/Universe.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <atomic>
#include <thread>

#include "Communication/Base/UniverseInbox.h"
#include "Support/PrintString.h"
#include "TestProvider.h"

namespace Communication::Base {

namespace {

using testing::Each;
using testing::ElementsAre;
using testing::Field;

class UniverseTest : public testing::Test {
protected:
    CommunicationManager manager;
    TestProvider& provider = AddTestProvider(manager);
    // Declared after the manager it refers to, so that it is destroyed first.
    UniverseInbox inbox{manager};
    Universe::Levels levels;
};

TEST_F(UniverseTest, TellsWhatEachWriteHasChanged) {
    Universe universe(provider, {});
    universe.WriteLevels(0, Universe::Slots{});
    manager.AddUniverse(universe);
    ASSERT_TRUE(inbox.Bind(universe.Names.Identifier));
    // The first take after binding reports everything and uses it up, so the loop below sees its
    // own writes alone.
    EXPECT_EQ(inbox.TakeChanges(levels), Universe::everything);

    const uint8_t three[] = {1, 2, 3};
    const struct {
        uint16_t start;
        bool blind;
        // The flags add up: 1 is live changed, 2 live written, 4 blind changed, 8 blind written.
        // Writing equal levels again therefore gives 2 instead of 3, or 8 instead of 12.
        int changes;
    } writes[] = {
        {0, false, 3},   {0, false, 2},  {509, false, 3}, {510, false, 0},
        {100, true, 12}, {100, true, 8}, {511, true, 0},  {65535, false, 0},
    };
    for (const auto& write : writes) {
        provider.heard.clear();
        // Three levels from slot 509 end exactly at slot 511 and are taken. From 510 they would
        // need slot 512, so the whole write is dropped. The start 65535 must not pass because
        // 65535 + 3 wraps to 2 in sixteen bits.
        universe.WriteLevels(write.start, three, write.blind);
        EXPECT_EQ(inbox.TakeChanges(levels), write.changes) << write.start;
        // The provider hears the same flags once for each accepted write and nothing for a dropped
        // one.
        EXPECT_EQ(provider.heard, write.changes ? std::vector<uint8_t>{uint8_t(write.changes)}
                                                : std::vector<uint8_t>{});
    }
    EXPECT_EQ(levels.live[0], 1);
    EXPECT_EQ(levels.live[511], 3);
    EXPECT_EQ(levels.blind[100], 1);
    EXPECT_GE(levels.blindTime, 0);
    manager.RemoveUniverse(universe);
}

// The stage keeps its look while a console that has just been found only prepares one.
TEST_F(UniverseTest, LeavesLiveLevelsAloneUntilThereAreAny) {
    Universe universe(provider, {});
    universe.WriteLevels(0, std::vector<uint8_t>(512, 50), true);
    manager.AddUniverse(universe);
    // A value the universe never holds, so an overwritten live level would show.
    levels.live.fill(200);
    ASSERT_TRUE(inbox.Bind(universe.Names.Identifier));
    EXPECT_EQ(inbox.TakeChanges(levels), Universe::blindChanged | Universe::blindWritten);
    EXPECT_THAT(levels.live, Each(200));
    EXPECT_THAT(levels.blind, Each(50));
    // The first live levels count as a change, though they are those of a new universe.
    universe.WriteLevels(0, Universe::Slots{});
    EXPECT_EQ(inbox.TakeChanges(levels), Universe::liveChanged | Universe::liveWritten);
    EXPECT_THAT(levels.live, Each(0));
    manager.RemoveUniverse(universe);
    EXPECT_TRUE(inbox.GetUniverse().IsNil());
    EXPECT_FALSE(inbox.Bind(universe.Names.Identifier));
}

TEST_F(UniverseTest, ShowsWhatAnotherUniverseShows) {
    Universe source(provider, {}), mirror(provider, {});
    source.WriteLevels(0, std::vector<uint8_t>(512, 70));
    // The source is never added to the manager: copying needs only the universe itself.
    mirror.CopyLevelsFrom(source, Universe::liveWritten);
    manager.AddUniverse(mirror);
    ASSERT_TRUE(inbox.Bind(mirror.Names.Identifier));
    inbox.TakeChanges(levels);
    EXPECT_THAT(levels.live, Each(70));
    manager.RemoveUniverse(mirror);
}

TEST_F(UniverseTest, IsFoundByKeyAndByNumberOfTheFirstProvider) {
    TestProvider& later = AddTestProvider(manager, U"Later");
    Universe ten(later, {.ShortName = U"sACN10", .Key = U"Ten", .Number = 1}),
        two(provider, {.ShortName = U"sACN2", .Key = U"Two", .Number = 1});
    // Adding ten a second time must not give it a second entry, which the list of two below
    // confirms.
    for (Universe* universe : {&ten, &two, &ten})
        manager.AddUniverse(*universe);
    EXPECT_EQ(manager.FindUniverseByKey(U"Ten"), ten.Names.Identifier);
    // Both have number 1 and ten was added first, yet two wins because its provider joined the
    // manager earlier.
    EXPECT_EQ(manager.FindUniverseByNumber(1), two.Names.Identifier);
    EXPECT_TRUE(manager.FindUniverseByKey(U"Three").IsNil());
    EXPECT_TRUE(manager.FindUniverseByNumber(0).IsNil());

    EXPECT_THAT(manager.GetUniverseEntries(),
                ElementsAre(Field(&Universe::Entry::Identifier, two.Names.Identifier),
                            Field(&Universe::Entry::Identifier, ten.Names.Identifier)));
    manager.RemoveUniverse(two);
    EXPECT_EQ(manager.FindUniverseByNumber(1), ten.Names.Identifier);
    manager.RemoveUniverse(ten);
}

// A widget that is plugged in without a cable must not stop what a console moves.
TEST_F(UniverseTest, WithoutLevelsLeavesItsNumberToAnother) {
    struct Window : CommunicationManagerHandler {
        void HandleUniversesChanged() override { ++changes; }
        int changes = 0;
    } window;
    // The provider of idle comes first and would win number 1, but idle has no levels yet.
    Universe idle(provider, {.Number = 1}),
        console(AddTestProvider(manager, U"Later"), {.Number = 1});
    console.WriteLevels(0, Universe::Slots{});
    manager.AddUniverse(console);
    manager.AddUniverse(idle);
    EXPECT_EQ(manager.FindUniverseByNumber(1), console.Names.Identifier);

    manager.AddHandler(window);
    // Only the first of the two writes notifies the handler, since it alone turns idle into a
    // candidate for the number.
    for (int frame = 0; frame < 2; ++frame)
        idle.WriteLevels(0, Universe::Slots{});
    EXPECT_EQ(window.changes, 1);  // to look again
    EXPECT_EQ(manager.FindUniverseByNumber(1), idle.Names.Identifier);
    manager.RemoveHandler(window);
    manager.RemoveUniverse(idle);
    manager.RemoveUniverse(console);
}

// For the thread sanitizer, and for whoever follows a universe at the moment it goes.
TEST_F(UniverseTest, ComesAndGoesWhileOthersFollowIt) {
    struct Window : CommunicationManagerHandler {
        void HandleUniversesChanged() override { ++changes; }
        // Atomic because it is raised while the console thread runs and the test thread polls it.
        std::atomic<int> changes = 0;
    } window;
    manager.AddHandler(window);

    constexpr int lives = 300;
    // Declared after the window, so it is joined before the window is destroyed, even when a
    // failed assertion leaves the test early.
    std::jthread console([&] {
        for (int life = 0; life < lives; ++life) {
            Universe universe(provider, {.Key = U"Key"});
            for (int frame = 0; frame < 20; ++frame) {
                // Each frame fills the 512 slots with one value, so a mixture of two frames would
                // be seen as unequal levels. The value wraps: life 13, frame 0 gives 260, stored
                // as 4.
                universe.WriteLevels(0, std::vector<uint8_t>(512, uint8_t(life * 20 + frame)));
                manager.AddUniverse(universe);
            }
            manager.RemoveUniverse(universe);
        }
    });
    // A life counts twice, once when the universe is added and once when it is removed. Repeated
    // adds count nothing, so 300 lives give 600 changes.
    while (window.changes < 2 * lives) {
        UniverseInbox visitor(manager);
        for (UniverseInbox* each : {&inbox, &visitor}) {
            if (each->GetUniverse().IsNil())
                each->Bind(manager.FindUniverseByKey(U"Key"));
            each->TakeChanges(levels);
            ASSERT_THAT(levels.live, Each(levels.live[0]));
        }
    }
    EXPECT_TRUE(inbox.GetUniverse().IsNil());
    manager.RemoveHandler(window);
}

}  // namespace

}  // namespace Communication::Base
