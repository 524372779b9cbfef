/*
 * Checks how DmxUniverse turns patch addresses into text and back, and which levels it lets take
 * effect. The address test looks up universes of one project by name, by number or by a running
 * address with 512 channels to a universe, then formats and parses each hit once more. The level
 * test passes live and blind levels to one universe and lays overrides over them, which wait for a
 * call to ApplyOverrides.
 */
#include "Model/Base/Dmx/DmxUniverse.h"

#include <gtest/gtest.h>

#include "Core/Clock.h"
#include "Model/Base/Project/Project.h"
#include "Support/PrintString.h"

namespace Model::Base {
namespace {

using Communication::Base::Universe;
using Core::Types::String;

class DmxUniverseTest : public testing::Test {
protected:
    DmxUniverse& Add(const String& name, int32_t number,
                     DmxUniverse::PatchStyles style = DmxUniverse::PatchStyles::Indexed) {
        auto universe = std::make_unique<DmxUniverse>(&project);
        universe->Name.Edit() = name;
        universe->PatchBase.Edit() = number;
        universe->PatchStyle.Edit() = style;
        return *project.DmxUniverses.AddWithoutUndo(std::move(universe));
    }

    Project project;
};

TEST_F(DmxUniverseTest, ReadsTheAddressesThatItShowsAndThatUsersType) {
    DmxUniverse& stage = Add(U"Stage", 1);
    // The name looks like a number but differs from the universe's number 2, so the case 12.5 can
    // only be found by name.
    DmxUniverse& twelve = Add(U"12", 2, DmxUniverse::PatchStyles::Contiguous);
    Add(U"Unnumbered", 0);
    // Typed channels count from 1 and stored ones from 0. As a running address 513 is 1 * 512 + 1,
    // the first channel of universe 2, and 1025 lies behind the last numbered universe. 33554433
    // is 65536 * 512 + 1 and would belong to universe 65537, which becomes 1 when cut to 16 bits.
    const struct {
        String text;
        DmxUniverse* universe;
        uint16_t channel;
    } cases[] = {
        {U"1", &stage, 0},          {U"512", &stage, 511},     {U"513", &twelve, 0},
        {U" 7 ", &stage, 6},        {U"Stage.1", &stage, 0},   {U"stage/512", &stage, 511},
        {U"12.5", &twelve, 4},      {U"1:3", &stage, 2},       {U"0", nullptr, 0},
        {U"1025", nullptr, 0},      {U"Stage.0", nullptr, 0},  {U"Stage.513", nullptr, 0},
        {U"Nowhere.1", nullptr, 0}, {U"33554433", nullptr, 0}, {U"abc", nullptr, 0},
    };
    for (const auto& item : cases) {
        // A fresh address for each case, because after a failure it still has to hold no universe.
        DmxUniverse::PatchAddress address;
        EXPECT_EQ(DmxUniverse::ParsePatchAddress(item.text, project, address),
                  item.universe != nullptr)
            << testing::PrintToString(item.text);
        EXPECT_EQ(address.Universe, item.universe) << testing::PrintToString(item.text);
        if (item.universe) {
            EXPECT_EQ(address.Channel, item.channel) << testing::PrintToString(item.text);
            // The shown text follows the patch style and may differ from what was typed; only its
            // meaning has to survive.
            const String shown = DmxUniverse::FormatPatchAddress(address.Universe, address.Channel);
            DmxUniverse::PatchAddress again;
            EXPECT_TRUE(DmxUniverse::ParsePatchAddress(shown, project, again));
            EXPECT_TRUE(again.Universe == address.Universe && again.Channel == address.Channel)
                << testing::PrintToString(shown);
        }
    }
    DmxUniverse::PatchAddress none;
    // Empty text counts as valid input and not as an error.
    EXPECT_TRUE(DmxUniverse::ParsePatchAddress(U"", project, none));
    // The second universe covers (2 - 1) * 512 + 1 = 513 to 2 * 512 = 1024.
    EXPECT_EQ(DmxUniverse::FormatPatchBase(2, DmxUniverse::PatchStyles::Contiguous), U"513-1024");
    EXPECT_EQ(DmxUniverse::FormatPatchBase(2, DmxUniverse::PatchStyles::Indexed), U"2.1-512");
}

TEST_F(DmxUniverseTest, ShowsOverridesThenBlindThenLiveLevels) {
    DmxUniverse& universe = Add(U"Stage", 1);
    Universe::Levels received;
    received.live.fill(10);
    received.blind.fill(20);
    const DocumentWriteTransactionLock lock(&project);
    // The flags name only the live levels as new, so the 20 passed along in the blind set has no
    // effect yet.
    universe.ReceiveLevels(received, Universe::liveChanged | Universe::liveWritten);
    EXPECT_EQ(universe.GetEffectiveLevels()[3], 10);

    received.blindTime = Core::Clock::GetMilliseconds() + 1;
    universe.ReceiveLevels(received, Universe::blindChanged | Universe::blindWritten);
    EXPECT_EQ(universe.GetEffectiveLevels()[3], 20);
    // The mode works at once on the levels already received, without another ReceiveLevels.
    universe.BlindLevelsMode.SetWithoutUndo(DmxUniverse::BlindModes::Never);
    EXPECT_EQ(universe.GetEffectiveLevels()[3], 10);

    const uint8_t look[] = {1, 2, 3};
    // The values 1 and 2 go to the slots 510 and 511; the third would need slot 512.
    universe.SetOverrides(510, look);  // the last does not fit
    EXPECT_EQ(universe.GetEffectiveLevels()[511], 10) << "only the frame applies them";
    EXPECT_TRUE(universe.ApplyOverrides());
    // Nothing has changed since the call before, so it reports false.
    EXPECT_FALSE(universe.ApplyOverrides());
    EXPECT_EQ(universe.GetEffectiveLevels()[511], 2);
    universe.ClearOverrides();
    // Clearing also waits for this call, which brings the live level back.
    universe.ApplyOverrides();
    EXPECT_EQ(universe.GetEffectiveLevels()[511], 10);
}

}  // namespace
}  // namespace Model::Base
