/*
 * Checks DMX patching, sequential numbering and the totals shown for a selection. The patch tests
 * are their own prompt handler: PatchOperation calls back into the fixture, which logs each
 * question as a letter and returns a preset answer. Both patching and numbering store in the
 * project where the next run begins, so the tests compare that value along with the results.
 */
#include <string>

#include "Lumivex/Model/Operations/OperationTest.h"
#include "Model/Base/Scenery/ReportItem.h"
#include "Model/Operations/PatchOperation.h"
#include "Model/Operations/SelectionQueries.h"
#include "Model/Operations/SequentialNumbering.h"

namespace Model::Operations {
namespace {

// Confirm logs c. AskOverflow logs n when there is a next universe to go on in and x when there is
// none.
class PatchTest : public OperationTest, protected PatchOperation::PromptHandler {
protected:
    bool Confirm(PatchOperation&) override {
        questions += 'c';
        return true;
    }
    Overflow AskOverflow(const PatchOperation&, const DmxUniverse&,
                         const DmxUniverse* next) override {
        // The question must be put while the project is neither being written nor read-locked,
        // since a real prompt may wait long for its answer.
        EXPECT_FALSE(project.IsWriting() || project.HoldsReadLock());
        questions += next ? 'n' : 'x';
        return answer;
    }

    void AddUniverse(int32_t number) {
        project.DmxUniverses.AddWithoutUndo(std::make_unique<DmxUniverse>(&project))
            ->PatchBase.SetWithoutUndo(number);
    }
    ReportItem& AddSelectedDevice(int32_t channels) {
        ReportItem& device = Add(std::make_unique<ReportItem>(&project));
        device.ChannelCount.SetWithoutUndo(channels);
        device.SetSelected(true, true);
        return device;
    }
    // 1000 times the universe, and the channel; 0 when unpatched.
    static int GetAddress(const UniversePatchProperty& patch) {
        // Channels count from 0, so 1000 is the first channel of universe 1, and no patched device
        // in these tests can give 0.
        return patch ? patch->PatchBase * 1000 + patch.Channel : 0;
    }

    Overflow answer = Overflow::Continue;
    std::string questions;
};

TEST_F(PatchTest, DevicesGoIntoConsecutiveAddresses) {
    using enum Overflow;
    const struct {
        // A device with 0 channels still takes an address. After 12 channels from 500, universe 1
        // is full, so the empty device raises the question and lands on 2000.
        std::vector<int> universes, footprints;
        uint16_t address;
        // Sharers take one address and move on by the largest footprint: 10 and 20 both go to
        // 1000, and the 5 follows at 1020. 0 counts as 1.
        uint32_t sharers;
        // A larger offset replaces the footprint as the step, but not after the last device in the
        // required count: 16 channels at offset 40 need 40 + 40 + 16 = 96.
        uint16_t offset;
        // Stop leaves the rest unpatched, Abandon changes nothing, ContinueOnce asks again at the
        // next overflow, and Continue asks again only when no universe is left.
        Overflow answer;
        // At the end of the last universe the start stays on its last channel: 16 channels from
        // 496 end at 1511 with one universe, but at 2000 with two. If universe 2 exists twice,
        // there is no next one, and the device at 500 is left unpatched.
        std::vector<int> addresses;  // and last where the next patch begins
        // In these rows c comes only with more than one device.
        std::string questions;
        // Needs 32 bits: an offset of 65535 and one more channel make 65536.
        uint32_t required;
    } cases[] = {
        {{1}, {16, 16, 16}, 0, 1, 0, Stop, {1000, 1016, 1032, 1048}, "c", 48},
        {{1}, {10, 20, 5}, 0, 2, 0, Stop, {1000, 1000, 1020, 1025}, "c", 25},
        {{1}, {16, 16, 16}, 0, 0, 40, Stop, {1000, 1040, 1080, 1120}, "c", 96},
        {{1, 2}, {16}, 496, 1, 0, Stop, {1496, 2000}, "", 16},
        {{1}, {16}, 496, 1, 0, Stop, {1496, 1511}, "", 16},
        {{1, 2}, {16, 16}, 490, 1, 0, Stop, {1490, 0, 1506}, "cn", 32},
        {{1, 2}, {16, 16}, 490, 1, 0, Abandon, {1007, 1007, 0}, "cn", 32},
        {{1, 2, 3}, {300, 300, 300}, 0, 1, 0, ContinueOnce, {1000, 2000, 3000, 3300}, "cnn", 900},
        {{1, 2, 3},
         {300, 300, 300, 300},
         0,
         1,
         0,
         Continue,
         {1000, 2000, 3000, 0, 3300},
         "cnx",
         1200},
        {{1, 2, 2}, {16}, 500, 1, 0, Continue, {0, 1500}, "x", 16},
        {{1, 2}, {1, 1}, 10, 1, 65535, Continue, {1010, 2000, 2511}, "cn", 65536},
        {{1, 2}, {12, 0}, 500, 1, 0, Continue, {1500, 2000, 2000}, "cn", 12},
    };
    for (const auto& c : cases) {
        // The index of the row, which works because c is a reference into the array.
        SCOPED_TRACE(&c - cases);
        history.Clear();
        project.Objects.Clear();
        // This must also clear the stored start address, as the Abandon row expects 0 although the
        // row before ended at 1506.
        project.DmxUniverses.Clear();
        for (const int number : c.universes)
            AddUniverse(number);
        // Each device starts out at 1007, so a 0 in the results shows that the patch was removed,
        // and 1007 that it was not touched.
        for (const int footprint : c.footprints)
            AddSelectedDevice(footprint).Patch.Set(project.DmxUniverses[0], 7, false);
        answer = c.answer;
        questions.clear();

        PatchOperation patch(project);
        patch.FixturesPerChannel = c.sharers;
        patch.ChannelOffset = c.offset;
        EXPECT_EQ(patch.GetRequiredChannelCount(), c.required);
        patch.Execute(*this, project.DmxUniverses[0], c.address);

        std::vector<int> addresses;
        for (UniversePatchable* device : patch.Patchables)
            addresses.push_back(GetAddress(device->GetPatchProperty()));
        addresses.push_back(GetAddress(project.PatchStartAddress));
        EXPECT_EQ(addresses, c.addresses);
        EXPECT_EQ(questions, c.questions);
        // The set-up must leave no step of its own for this count to hold. A run that only
        // unpatches is a step as well.
        EXPECT_EQ(history.GetUndoCount(), c.answer == Abandon ? 0 : 1);
    }
}

TEST_F(PatchTest, ItGoesOnWhereItEndedAndNeedsAUniverse) {
    AddUniverse(1);
    ReportItem& device = AddSelectedDevice(16);
    device.Patch.Set(project.DmxUniverses[0], 7, false);
    // No universe is given and no start is stored yet, so the old patch stays.
    PatchOperation(project).Execute(*this);
    EXPECT_EQ(GetAddress(device.Patch), 1007);

    PatchOperation(project).Execute(*this, project.DmxUniverses[0], 100);
    // Without arguments it takes the stored start: 100 + 16 = 116.
    PatchOperation(project).Execute(*this);
    EXPECT_EQ(GetAddress(device.Patch), 1116);
}

TEST_F(PatchTest, OnlyTheFirstControllerIsPatchedButAllAreUnpatched) {
    AddUniverse(1);
    auto made = MakeProfile(&project);
    // The reference outlives the move below, since moving a unique_ptr leaves the object where it
    // is.
    FixtureController& second = made->AddController();
    second.Patch.Set(project.DmxUniverses[0], 300, false);
    LightingFixture& lamp = Add(std::move(made));
    Select({&lamp});
    PatchOperation(project).Execute(*this, project.DmxUniverses[0], 5);
    EXPECT_EQ(GetAddress(lamp.Controllers[0]->Patch), 1005);
    EXPECT_EQ(GetAddress(second.Patch), 1300);
    UnpatchSelection(project);
    EXPECT_FALSE(lamp.Controllers[0]->Patch || second.Patch);
}

using NumberingTest = OperationTest;

TEST_F(NumberingTest, NumbersFollowTheOrderOfSelection) {
    std::vector<Fixture*> lamps;
    // Inserting at the front makes this order the reverse of the project's, so numbering by
    // project order would fail.
    for (int i = 0; i < 5; ++i)
        lamps.insert(lamps.begin(), &Add(MakeBulb(&project)));
    for (Fixture* lamp : lamps)
        Selection::Select(*lamp);
    const auto number = [&](uint32_t start, uint32_t overlap, uint32_t gap) {
        NumberChannelsSequentially(project, {.Start = start, .Overlap = overlap, .Gap = gap});
        std::vector<int> numbers;
        for (const Fixture* lamp : lamps)
            numbers.push_back(lamp->Channel);
        numbers.push_back(int(project.SequentialChannelStart));
        return numbers;
    };
    EXPECT_THAT(number(1, 0, 0), ElementsAre(1, 2, 3, 4, 5, 6));
    // The fifth lamp is the first of its pair, so the next start is still 3 and not 4.
    EXPECT_THAT(number(1, 2, 0), ElementsAre(1, 1, 2, 2, 3, 3));
    // The gap is added to the usual step of 1, which gives steps of 10.
    EXPECT_THAT(number(10, 1, 9), ElementsAre(10, 20, 30, 40, 50, 60));
    // Channels have 16 bits, so 0 follows 65535.
    EXPECT_THAT(number(65533, 1, 0), ElementsAre(65533, 65534, 65535, 0, 1, 2));
    // Objects with the same stamp were selected as one and share a number, even with an overlap of
    // 1.
    lamps[1]->SelectionStamp = lamps[0]->SelectionStamp;
    EXPECT_THAT(number(1, 1, 0), ElementsAre(1, 1, 2, 3, 4, 5));
}

TEST_F(NumberingTest, AGroupGetsOneUnitButItsMembersTheCircuits) {
    Object& box = AddBox({});
    Select({&box});
    NumberCircuitsSequentially(project, {.Start = 7});
    // A box has no circuit, so the start is stored but does not advance.
    EXPECT_EQ(project.SequentialCircuitStart, 7u);

    Group& group = AddGroup();
    Fixture& lamp = Add(MakeBulb(&project), {}, &group);
    ReportItem& item = Add(std::make_unique<ReportItem>(&project), {}, &group);
    Select({&box, &group});
    NumberUnitsSequentially(project, {});
    // Prefix, suffix and start. The braces in the prefix must come out as plain text and not as a
    // placeholder.
    NumberCircuitsSequentially(project, {U"{0}-", U"/1", 7});
    EXPECT_EQ(group.Unit.Get(), U"2");
    EXPECT_TRUE(lamp.Unit->IsEmpty());
    EXPECT_EQ(lamp.Circuit.Get(), U"{0}-7/1");
    // A report item has its circuit in the extra text.
    EXPECT_EQ(item.ExtraText.Get(), U"{0}-8/1");
    EXPECT_EQ(project.SequentialCircuitStart, 9u);
}

TEST_F(NumberingTest, InformationAddsUpTheSelection) {
    LightingFixture& lamp = Add(MakeProfile(&project));
    lamp.Weight.SetWithoutUndo(8);
    lamp.Rating.SetWithoutUndo(10);
    lamp.GetActiveOptics()->Rating = 750;
    ReportItem& item = Add(std::make_unique<ReportItem>(&project));
    item.Multiplier.SetWithoutUndo(4);
    item.Weight.SetWithoutUndo(2.5f);
    item.Rating.SetWithoutUndo(100);
    Truss& truss = AddTruss({});
    truss.Weight.SetWithoutUndo(20);
    Layer* layer = AddLayer();
    for (Object* object : project.Objects)
        object->Layer.Set(layer, false);
    // Added after the loop and not selected, so neither its weight nor its missing layer may show
    // in the result.
    Add(MakeProfile(&project)).Weight.SetWithoutUndo(1000);
    Select({&lamp, &item, &truss});

    const Information information = GetSelectionInformationOperation::Execute(project);
    EXPECT_EQ(information.FixtureCount, 1);
    // 8 for the lamp, 4 * 2.5 for the item and 20 for the truss.
    EXPECT_EQ(information.TotalWeight, 38);
    // 10 + 750 for the lamp and its optics, and 4 * 100 for the item.
    EXPECT_EQ(information.TotalRating, 1160);
    EXPECT_THAT(information.Layers, ElementsAre(layer));
}

}  // namespace
}  // namespace Model::Operations
