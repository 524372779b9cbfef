/*
 * Checks how many channels a patched report item takes up and which of its fields the file
 * versions hold. The first test changes the stored count and asks for the channels; the second
 * compares the end of the written bytes with tails laid out by hand.
 */
#include "Model/Base/Scenery/ReportItem.h"

#include "Lumivex/Model/Base/Drafting/Drafting.h"

namespace Model::Base {
namespace {

using namespace Records;

TEST(ReportItemTest, OccupiesNoMoreThanAUniverse) {
    Project project;
    auto* universe = project.DmxUniverses.Add(std::make_unique<DmxUniverse>(&project));
    auto* item = project.Objects.Add(std::make_unique<ReportItem>(&project));
    item->Patch.Set(universe, 3, true);
    EXPECT_EQ(item->GetModeIdentifier().ToString(), U"3cfd4212-2d4a-579f-b951-cd574e28ff96");
    NewsCounter news(*universe, DmxUniverse::patchChanged);
    // The answer stays within 0 and 512 whatever is stored: -1 gives 0 and INT32_MAX gives 512,
    // even though the item is patched at 3.
    for (const auto& [stored, answer] : {std::pair(-1, 0u), {7, 7u}, {INT32_MAX, 512u}}) {
        item->ChannelCount.Set(stored, true);
        EXPECT_TRUE(news.Take());
        std::vector<UniversePatchable::PatchChannel> channels;
        item->GetChannels(channels);
        EXPECT_EQ(channels.size(), answer);
    }
    EXPECT_FALSE(static_cast<ReportItem&>(*item->Clone(&project)).Patch);
}

TEST(ReportItemTest, OlderFilesHoldLessOfIt) {
    ReportItem item(nullptr);
    item.Section.Edit() = 3;
    item.Name.Edit() = U"Fan";
    item.InheritedText.Edit() = U"Pit";
    item.Multiplier.Edit() = 4;
    item.Rating.Edit() = 500;
    item.Weight.Edit() = 12.5f;
    item.ExtraText.Edit() = U"C1";
    const std::string names = Text("") + Text("Fan"), load = Bytes(500.0f, 12.5f);
    // Both older tails hold 1 where the newest holds the section 3, and the first also lacks the
    // inherited text and the multiplier. One version below it nothing is written.
    const std::pair<uint32_t, std::string> cases[] = {
        {240000002, Bytes(1) + names + load},
        {2019000016, Bytes(1) + names + Text("Pit") + Bytes(4) + load},
        {newest, Bytes(3) + names + std::string(18, 0) + Bytes(1, 4) + load + Text("C1")}};
    for (const auto& [version, tail] : cases) {
        EXPECT_TRUE(Write(item, version).ends_with(tail)) << version;
        ExpectLosslessCopy(item, version);
    }
    EXPECT_EQ(Write(item, 240000001), "");
}

}  // namespace
}  // namespace Model::Base
