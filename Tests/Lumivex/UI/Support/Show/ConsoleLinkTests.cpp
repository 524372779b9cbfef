#include "UI/Support/Show/ConsoleLink.h"

#include <gmock/gmock.h>

#include <chrono>
#include <thread>

#include "Communication/Providers/ETCEos.h"
#include "Core/PreferencesFile.h"
#include "DemoShow/FixtureTypes.h"
#include "Lumivex/Communication/EosConsole.h"
#include "Lumivex/Communication/TestProvider.h"
#include "Model/Base/Dmx/DmxInput.h"
#include "Model/Base/Dmx/DmxUniverseFeedbackBuffer.h"
#include "Model/Base/Fixtures/FixtureController.h"
#include "Model/Base/Objects/Selection.h"
#include "Model/Operations/SelectionQueries.h"

namespace UI::Support {
namespace {

using namespace Model::Base;
using Communication::Base::UserSession;
using Core::Types::Uuid;
using testing::ElementsAre;
using testing::IsEmpty;

// A console in this very thread, which takes levels too.
struct TestSession final : UserSession {
    Core::Types::String GetDescription() const override { return U"Desk"; }
    int FindUniverseIndex(const Uuid&) const override { return -1; }
    bool CanSendDmxLevels() const override { return true; }
    void SendDmxLevels(const Uuid& universe, std::span<const DmxLevel> sent) override {
        lastUniverse = universe;
        for (const auto [slot, level] : sent)
            levels.emplace_back(slot, level);
    }
    void SendFixtureSelection(std::span<const uint16_t> channels) override {
        selections.emplace_back(channels.begin(), channels.end());
    }
    // Tells the handlers at once, in the caller's thread; the project's selection follows with the
    // next Update of the link.
    void Select(const std::vector<uint16_t>& channels) {
        Notify(&Communication::Base::UserSessionHandler::HandleFixtureSelection, channels, true);
    }

    Uuid lastUniverse;
    std::vector<std::pair<int, int>> levels;
    std::vector<std::vector<uint16_t>> selections;
};

// Washes on the channels 5, 1, 3, 3 and none; the first is patched to 1.1.
class ConsoleLinkTest : public testing::Test, ConsoleLinkHandler {
protected:
    ConsoleLinkTest() {
        universe.PatchBase.SetWithoutUndo(1);
        for (const int32_t channel : {5, 1, 3, 3, 0}) {
            lamps.push_back(&DemoShow::Place(project, DemoShow::MakeWash(project), {}));
            lamps.back()->Channel.SetWithoutUndo(channel);
        }
        lamps[0]->Controllers[0]->Patch.Set(&universe, 0, false);
        link->AddHandler(*this);
    }

    void HandleConsoleLinkChanged() override { ++linkChanges; }

    void Select(const std::vector<int>& indexes) {
        {
            const DocumentWriteTransactionLock lock(&project);
            Selection::DeselectAll(project);
            for (const int index : indexes)
                Selection::Select(*lamps[index]);
        }
        // The braces above have ended the write lock before the link looks at the selection.
        link->Update({});
    }
    std::vector<int> GetSelectedChannels() {
        std::vector<int> channels;
        for (Fixture* each : Model::Operations::GetSelectionFixturesOperation::Execute(project))
            channels.push_back(each->Channel);
        return channels;
    }
    template <typename Condition>
    bool UpdateUntil(Condition condition) {
        // Gives a real connection up to 20,000 passes of at least a millisecond, about 20 seconds,
        // but returns as soon as the condition holds.
        for (int pass = 0; pass < 20'000 && !condition(); ++pass) {
            link->Update({});
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return condition();
    }
    // Sets a feature of the first lamp and hands the link the levels that result, as an edit by
    // the user would.
    void Set(Feature feature, float value) {
        DmxUniverseFeedbackBuffer buffer;
        lamps[0]->SetFeatureValue(feature, 0, value, &buffer);
        link->SendDmxFeedback(buffer);
    }

    TestSession session;
    Communication::Base::CommunicationManager manager;
    Project project;
    DmxUniverse& universe =
        *project.DmxUniverses.AddWithoutUndo(std::make_unique<DmxUniverse>(&project));
    std::vector<LightingFixture*> lamps;
    DmxInput input{project, manager};
    // Declared after all that it refers to, so it is destroyed before them. Being optional, it can
    // also be ended in the middle of a test.
    std::optional<ConsoleLink> link{std::in_place, project, manager, input};
    int linkChanges = 0;
};

TEST_F(ConsoleLinkTest, SelectionGoesBothWaysWithoutEcho) {
    Select({1});
    manager.AddUserSession(session);
    link->Update({});
    EXPECT_THAT(session.selections, IsEmpty()) << "linking sends nothing";

    session.Select({1});
    // Replaces the word before it, which no Update has seen. No lamp has channel 9, and 0 must not
    // select the lamp without a channel; 3 selects both lamps that share it.
    session.Select({9, 5, 3, 0});
    link->Update({});
    // A second pass would show an echo, if taking over the console's selection counted as a change
    // by the user.
    link->Update({});
    EXPECT_THAT(GetSelectedChannels(), ElementsAre(3, 3, 5));
    EXPECT_TRUE(project.SelectedByConsole);
    EXPECT_THAT(session.selections, IsEmpty());

    // Lamps 0 and 2 still stand for 5 and 3, so nothing is sent. The next line sends 5, 3, 1 with
    // the double 3 dropped. The lamp without a channel sends an empty list, and deselecting it
    // changes nothing further.
    Select({0, 2});  // the same channels
    Select({0, 3, 1, 2});
    Select({4});
    Select({});
    EXPECT_THAT(session.selections, ElementsAre(ElementsAre(5, 3, 1), IsEmpty()));

    // The console's answer leaves what has no channel selected.
    Select({4});
    session.Select({});
    link->Update({});
    EXPECT_THAT(GetSelectedChannels(), ElementsAre(0));
    // The selection stays as it is, but its channels change from none to 8. The link has to notice
    // this on Update.
    lamps[4]->Channel.SetWithoutUndo(8);
    link->Update({});
    EXPECT_THAT(session.selections.back(), ElementsAre(8));
    manager.RemoveUserSession(session);
}

// A selection that arrives while the user is busy is held back, not lost: the next free Update
// applies it.
TEST_F(ConsoleLinkTest, TheConsoleWaitsForTheUser) {
    manager.AddUserSession(session);
    link->Update({});
    session.Select({1});
    link->Update({.isUserBusy = true});
    EXPECT_THAT(GetSelectedChannels(), IsEmpty());
    link->Update({});
    EXPECT_THAT(GetSelectedChannels(), ElementsAre(1));
    manager.RemoveUserSession(session);
}

// Without mayLink nothing is linked; the Update within Select then links to the first session,
// which is change 1. Its removal moves the link to the second, which is change 2.
TEST_F(ConsoleLinkTest, EitherSideMayLeave) {
    TestSession second;
    manager.AddUserSession(session);
    manager.AddUserSession(second);
    link->Update({.mayLink = false});
    EXPECT_FALSE(link->IsLinked());
    Select({0});
    EXPECT_EQ(linkChanges, 1);

    session.Select({1});
    // The session leaves before an Update has taken its last word, so channel 1 must not be
    // selected and 5 stays.
    manager.RemoveUserSession(session);
    link->Update({});
    EXPECT_THAT(GetSelectedChannels(), ElementsAre(5));
    EXPECT_EQ(linkChanges, 2);
    Select({1});
    EXPECT_THAT(second.selections, ElementsAre(ElementsAre(1)));

    // The session outlives the link here. Its notice must not reach the destroyed link, and as a
    // local it has to leave the manager before the test ends.
    link.reset();
    second.Select({5});
    manager.RemoveUserSession(second);
}

// As long as no input feeds the universe, a level is written into the project itself, although a
// console is linked.
TEST_F(ConsoleLinkTest, LevelsGoToAConsoleThatTakesThemAndFeedsTheirUniverse) {
    manager.AddUserSession(session);
    link->Update({});
    Set(Feature::Intensity, 1);
    EXPECT_EQ(universe.GetEffectiveLevels()[4], 255);

    Communication::Base::Universe source(AddTestProvider(manager), {.Key = U"Test/0", .Number = 0});
    manager.AddUniverse(source);
    input.Update();
    // Now the universe is fed from outside, so the level goes to the console instead: 0.2 * 255 =
    // 51 on slot 4, under the identifier of the source and not that of the project's universe.
    Set(Feature::Intensity, 0.2f);
    EXPECT_NE(universe.GetEffectiveLevels()[4], 51);
    EXPECT_THAT(session.levels, ElementsAre(std::pair(4, 51)));
    EXPECT_EQ(session.lastUniverse, source.Names.Identifier);
    manager.RemoveUniverse(source);
    manager.RemoveUserSession(session);
}

TEST_F(ConsoleLinkTest, AnEosIsHeardFromItsFirstWordAndMovesHeads) {
    EosConsole console;
    auto provider = std::make_unique<Communication::Providers::ETCEos>(manager);
    provider->LoadSettings(
        new Core::PreferencesFile::FilePreferences(new Core::PreferencesFile, U"Group"));
    const auto settings = provider->GetProperties();
    dynamic_cast<Core::Types::IPAddressProperty&>(*settings[0]).SetText(U"127.0.0.1");
    dynamic_cast<Core::Types::IntProperty&>(*settings[1]).SetValue(console.port);
    manager.AddProvider(std::move(provider));
    manager.Start();
    console.Accept();
    console.Select(U"2-4");
    std::this_thread::sleep_for(std::chrono::milliseconds(100));  // mostly before the link is
    // The range 2-4 meets just the two lamps on channel 3, hence a size of 2.
    ASSERT_TRUE(UpdateUntil([&] { return GetSelectedChannels().size() == 2; }));

    Select({0, 1});
    EXPECT_EQ(console.Receive(), "/eos/newcmd Chan 5 + Chan 1 Enter");
    // No time passes, so the head has not yet left the middle when it is tilted.
    Set(Feature::Pan, 0.5f);
    // The message for the pan alone is dropped below; the one for the tilt must carry the pan that
    // was asked for, not where the head is at that moment. From a range of -1 to 1, 0.5 becomes
    // 0.75 * 65535 = 49151 and 0.75 becomes 0.875 * 65535 = 57343.
    Set(Feature::Tilt, 0.75f);
    console.Receive();
    EXPECT_EQ(console.Receive(), "/eos/chan/5/param/pan/tilt/dmx 49151 57343");
    EXPECT_EQ(universe.GetEffectiveLevels()[2], 57343 >> 8);

    // A head with one byte for each axis sends values up to 255: 0.75 * 255 gives 191 and 0.875 *
    // 255 gives 223.
    FixtureControllerMode coarse;
    coarse.AddChannel(U"Pan", Feature::Pan);
    coarse.AddChannel(U"Tilt", Feature::Tilt);
    auto head = DemoShow::MakeWash(project);
    head->AddController().AddMode(std::move(coarse));
    lamps[0] = &DemoShow::Place(project, std::move(head), {});
    lamps[0]->Channel.SetWithoutUndo(7);
    Set(Feature::Pan, 0.5f);
    Set(Feature::Tilt, 0.75f);
    console.Receive();
    EXPECT_EQ(console.Receive(), "/eos/chan/7/param/pan/tilt/dmx 191 223");

    console.Disconnect();
    EXPECT_TRUE(UpdateUntil([&] { return !link->IsLinked(); }));
    // Losing the console leaves the selection as it was.
    EXPECT_THAT(GetSelectedChannels(), ElementsAre(5, 1));
}

}  // namespace
}  // namespace UI::Support
