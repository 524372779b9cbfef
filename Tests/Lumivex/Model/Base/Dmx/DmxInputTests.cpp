/*
 * Sends levels through test universes in a CommunicationManager and checks how DmxInput::Update
 * carries them into the DmxUniverse objects of a project. In the fixture, Send plays the console
 * on the network side and AddToProject creates the receiving side; a test then calls Update and
 * looks at the effective levels. Two tests run the console on a thread of its own while universes
 * or whole projects come and go, and they mainly have to finish without a crash or a hang.
 */
#include "Model/Base/Dmx/DmxInput.h"

#include <gtest/gtest.h>

#include <array>
#include <atomic>
#include <latch>
#include <thread>

#include "Core/IO/Buffer.h"
#include "Core/IO/MemoryStreamReader.h"
#include "Core/IO/MemoryStreamWriter.h"
#include "Core/Types/StringFormatter.h"
#include "Lumivex/Communication/TestProvider.h"
#include "Lumivex/Model/Base/Files/SampleProject.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"

namespace Model::Base {
namespace {

using Communication::Base::CommunicationManager;
using Communication::Base::Universe;

class DmxInputTest : public testing::Test {
protected:
    // The caller owns the universe, while the manager is given only a reference. Each test
    // therefore calls RemoveUniverse before the universe is destroyed.
    std::unique_ptr<Universe> Send(int32_t number, uint8_t level) {
        auto universe = std::make_unique<Universe>(
            provider,
            Universe::Entry{.Key = Core::Types::String::FormatWithInt(U"K{0}", number).ToString(),
                            .Number = number});
        // The levels are written before the manager learns of the universe, so the first Update
        // already finds them.
        Universe::Slots levels;
        levels.fill(level);
        universe->WriteLevels(0, levels);
        manager.AddUniverse(*universe);
        return universe;
    }
    DmxUniverse& AddToProject(int32_t number) {
        auto universe = std::make_unique<DmxUniverse>(&project);
        universe->PatchBase.Edit() = number;
        return *project.DmxUniverses.AddWithoutUndo(std::move(universe));
    }

    CommunicationManager manager;
    TestProvider& provider = AddTestProvider(manager);
    Project project;
    // Declared last because it refers to the project and the manager, and so it is destroyed
    // before them.
    DmxInput input{project, manager};
};

TEST_F(DmxInputTest, UniversesFollowTheNetworkByNumberOrByChoice) {
    DmxUniverse& stage = AddToProject(1);
    input.Update();
    // Patch base 1 stands for number 0 on the network, and that number is asked for before any
    // console sends it.
    EXPECT_EQ(manager.GetWantedUniverses(provider, U"K"), std::vector<int32_t>{0});
    const auto first = Send(0, 10), second = Send(1, 20);
    input.Update();
    EXPECT_EQ(stage.GetEffectiveLevels()[0], 10);

    stage.PatchBase.Set(2, true);
    input.Update();
    EXPECT_EQ(stage.GetEffectiveLevels()[0], 20);
    stage.BlockAutoConnection.Set(true, true);
    // A chosen key beats the number: the patch base is still 2, which alone would give 20 from K1.
    stage.SetExternalUniverse(U"K0");
    input.Update();
    EXPECT_EQ(stage.GetEffectiveLevels()[0], 10);

    manager.RemoveUniverse(*first);
    input.Update();
    EXPECT_EQ(stage.GetEffectiveLevels()[0], 10) << "the look stays when the console goes";
    // The wish for number 0 outlives the console as well, so the chosen universe can come back.
    EXPECT_EQ(manager.GetWantedUniverses(provider, U"K"), std::vector<int32_t>{0});
    // A new object with the same key K0 takes over without another choice.
    const auto again = Send(0, 30);
    input.Update();
    EXPECT_EQ(stage.GetEffectiveLevels()[0], 30);
    manager.RemoveUniverse(*again);
    manager.RemoveUniverse(*second);
}

TEST_F(DmxInputTest, LevelsWaitWhileTheDocumentIsHeld) {
    DmxUniverse& stage = AddToProject(1);
    const auto universe = Send(0, 10);
    input.Update();
    universe->WriteLevels(0, std::array<uint8_t, 1>{99});
    std::latch held(1), updated(1);
    // The reader takes the lock and keeps it until the main thread has finished its Update. The
    // two latches fix this order.
    std::thread reader([&] {
        const DocumentReadTransactionLock lock(&project);
        held.count_down();
        updated.wait();
    });
    held.wait();
    // Update has to return without waiting for the lock. If it waited, the test would hang,
    // because the reader lets go only after the count_down below.
    input.Update();
    EXPECT_EQ(stage.GetEffectiveLevels()[0], 10);
    updated.count_down();
    reader.join();
    input.Update();
    EXPECT_EQ(stage.GetEffectiveLevels()[0], 99);
    manager.RemoveUniverse(*universe);
}

// Universes come, go and change their numbers under live DMX.
TEST_F(DmxInputTest, SurvivesChangesUnderLoad) {
    std::atomic<bool> stop{false};
    std::thread console([&] {
        const auto universe = Send(0, 0);
        // The counter wraps from 255 to 0, so the console sends until it is told to stop.
        for (uint8_t level = 0; !stop; ++level)
            universe->WriteLevels(level, std::array{level});
        manager.RemoveUniverse(*universe);
    });
    for (int round = 0; round < 300; ++round) {
        // Odd rounds start at patch base 2, whose network number 1 nobody sends, and the Set below
        // moves them to the live number 0.
        DmxUniverse& universe = AddToProject(1 + round % 2);
        input.Update();
        universe.PatchBase.Set(1, true);
        input.Update();
        // This may remove the universe added above, so its reference is not used from here on.
        project.DmxUniverses.RemoveAt(0);
        // Every third round brings the removed universe back, so the list grows by one in three
        // rounds.
        if (round % 3 == 0)
            project.GetUndo().Undo();
        input.Update();
    }
    stop = true;
    // The console thread uses the manager and provider of the fixture, so it has to end before
    // they do.
    console.join();
}

TEST(ProjectUnderDmxTest, OpensAndClosesAgainAndAgain) {
    CommunicationManager manager;
    TestProvider& provider = AddTestProvider(manager);
    Core::IO::Buffer file;
    {
        // The sample project is saved once and gone before the console starts, so the rounds share
        // only its bytes.
        Project project;
        FillSampleProject(project);
        Core::IO::MemoryStreamWriter writer(file);
        ProjectSerializationContext context;
        project.Serialize(context, writer);
    }
    std::atomic<bool> stop{false};
    std::thread console([&] {
        Universe universe(provider, {.Key = U"K", .Number = 0});
        manager.AddUniverse(universe);
        for (uint8_t level = 0; !stop; ++level)
            universe.WriteLevels(0, std::array{level});
        manager.RemoveUniverse(universe);
    });
    for (int round = 0; round < 300; ++round) {
        ProjectDeserializationContext context;
        Project::LoadResult result;
        Core::IO::MemoryStreamReader reader(file.data, file.length);
        const auto project = Project::Deserialize(context, reader, result);
        ASSERT_TRUE(project);
        // Declared after the project, so in each round the input goes first, while the console is
        // still sending.
        DmxInput input(*project, manager);
        input.Update();
        input.Update();
    }
    stop = true;
    console.join();
}

}  // namespace
}  // namespace Model::Base
