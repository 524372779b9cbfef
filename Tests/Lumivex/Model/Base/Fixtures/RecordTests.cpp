/*
 * Checks that fixtures survive being written and read, in the binary record of several versions
 * and in the older tagged form. ReadObject takes bytes and a version and gives null for what it
 * refuses, so the tests can compare rewritten bytes, damage a record or cut it short. Tagged input
 * is put together from elements and must come out as present-day objects with parts, cells and
 * light sources. The Groups tests add the links from group entries to fixtures, through removal,
 * undo and old files.
 */
#include "Lumivex/Model/Base/Fixtures/Stage.h"
#include "Lumivex/Model/Base/Optics/Records.h"
#include "Model/Base/Fixtures/FixtureGroup.h"
#include "Model/Base/Scenery/FocusPlane.h"

namespace Model::Base::Samples {
namespace {

using namespace Records;
using Code = RealTime::FunctionCode;

std::unique_ptr<Object> ReadObject(const std::string& bytes, uint32_t version = newest) {
    Core::IO::MemoryStreamReader reader(bytes.data(), uint32_t(bytes.size()));
    ProjectDeserializationContext context;
    context.Version = version;
    return context.DeserializeObject(reader, nullptr);
}

TEST(FixtureRecordTest, EachVersionAddsItsBytes) {
    const auto spot = MakeSpot(nullptr);
    // Takes out the nested objects, whose records could change size as well, so the differences
    // below belong to the fixture's own fields.
    spot->Controllers.Clear();
    spot->Wheels.Clear();
    spot->LightSources.Clear();
    spot->Complete();
    // The version that brings a change, and the bytes it adds to the record. With 0 the length
    // stays the same and the round trip is what counts.
    const std::pair<uint32_t, int> additions[] = {
        {230000021, 4},  {240000009, 4},   {2019000002, 0}, {2019000005, 4},
        {2019000006, 4}, {2019001002, 6},  {2022000007, 8}, {2022000019, 4},
        {2022000020, 0}, {2023000002, 24}, {2023000009, 12}};
    for (const auto& [version, size] : additions) {
        const std::string before = Write<Object>(*spot, version - 1),
                          after = Write<Object>(*spot, version);
        EXPECT_EQ(int(after.size() - before.size()), size) << version;
        // Equal sizes could hide fields that are read in the wrong place, so the older record must
        // also come back byte for byte when it is read and written in its own version.
        EXPECT_EQ(Write(*ReadObject(before, version - 1), version - 1), before) << version;
    }
}

TEST(FixtureRecordTest, CommandHasItsLayout) {
    // Levels and values come first in the record but last in the struct. The two packed words hold
    // function and attribute in their low bits; the top two bits of the attribute word give the
    // third member, 2, and those of the function word the fourth, 1. Neighbouring fields differ,
    // so a swap would show.
    const std::string bytes =
        Bytes(uint16_t(3), uint16_t(200), 0.5f, 2.f, uint16_t(1 << 14 | 3), uint16_t(2 << 14 | 32),
              uint16_t(300), uint16_t(301), uint8_t(1));
    Core::IO::MemoryStreamReader reader(bytes.data(), uint32_t(bytes.size()));
    const FixtureControllerCommand command = DeserializeCommand(newest, reader);
    EXPECT_EQ(command, (FixtureControllerCommand{Code::Shutter, RealTime::FunctionAttribute::Strobe,
                                                 2, 1, 300, 301, true, 3, 200, 0.5f, 2}));
    Core::IO::Buffer written;
    Core::IO::MemoryStreamWriter writer(written);
    SerializeCommand(command, newest, writer);
    EXPECT_EQ(std::string(written.data, written.data + written.length), bytes);
}

TEST(FixtureRecordTest, RefusesWhatWouldHarm) {
    // 65536 is one more than 16 bits can hold. The last damage hangs part 0 on part 2, although a
    // host has to come before what it carries.
    const std::function<void(LightingFixture&)> damages[] = {
        [](LightingFixture& spot) { spot.CellCount = 65536; },
        [](LightingFixture& spot) { spot.Parts[1]->HostAxisIndex = 65536; },
        [](LightingFixture& spot) { spot.Parts[0]->HostPartIndex = 2; },
    };
    for (const auto& damage : damages) {
        const auto spot = MakeSpot(nullptr);
        damage(*spot);
        EXPECT_FALSE(ReadObject(Write<Object>(*spot)));
    }

    std::string bytes = Write<Object>(*MakeSpot(nullptr));
    // The whole record must be readable, or the refusals below would prove nothing.
    ASSERT_TRUE(ReadObject(bytes));
    // Cuts the record at every seventh length, beginning with no bytes at all.
    for (size_t length = 0; length < bytes.size(); length += 7)
        EXPECT_FALSE(ReadObject(bytes.substr(0, length))) << length;
    FocusPlane plane(nullptr);
    bytes.back() = 1;  // it has a yoke
    // The flag promises a yoke, but the record that follows is a valid object of another type,
    // which must not be taken for one.
    EXPECT_FALSE(ReadObject(bytes + Write<Object>(plane)));
}

// Builds a lamp in the tagged form, with its bodies, lenses and controller directly beneath it.
// The command bytes are passed in so that a test can also supply a damaged command.
std::string MakeOldHead(const std::string& command) {
    const auto body = [](const char* name, float height, float length) {
        return Element(name, {Tag("BodyHeight", height), Tag("BodyLength", length)});
    };
    const std::string mode = Element(
        "Mode", {TextTag("Name", "Old"), Element("Parameter", {MakeBlockTree("Cmd", command)})});
    return Element("LightingFixture", {Tag("Type", 30),
                                       TextTag("Name", "Veteran"),
                                       Tag("CellRows", 1),
                                       Tag("CellColumns", 2),
                                       Tag("ApertureType", 8),
                                       Tag("PanRange", 360.f),
                                       Tag("TiltRange", 200.f),
                                       Tag("HasFramingShutters", 1),
                                       Tag("PlotSymbolSnap", 40.f),
                                       Tag("DisplayTestCard", uint8_t(0)),
                                       Tag("InternalAccessory", 100),
                                       Tag("Iris", 0.5f),
                                       TextTag("Circuit", "C7"),
                                       body("YokeBaseBody", 0.3f, 0.1f),
                                       body("YokeBody", 0.2f, 0.5f),
                                       body("Body", 0.15f, 0.4f),
                                       Element("Optics"),
                                       Element("Optics"),
                                       Tag("ActiveOptics", 1),
                                       Element("FixtureDMXController", {mode})});
}

TEST(FixtureRecordTest, OldHeadGetsPartsAndCells) {
    // Twenty bytes: levels 1 and 9, a 16-bit 0, values 0 and 1, function, attribute and a closing
    // 32-bit 0. The top bit of the function word, 0x8000, comes back as Override.
    const std::string command = Bytes(uint8_t(1), uint8_t(9), uint16_t(0), 0.f, 1.f,
                                      uint16_t(0x8000 | 10), uint16_t(12), 0);
    const auto head = ReadTagged<LightingFixture>(MakeOldHead(command));
    ASSERT_TRUE(head);
    ASSERT_EQ(head->Parts.GetCount(), 3u);
    EXPECT_AT(head->Parts[2]->HostAxisOrigin, 0, -0.5f, 0);
    EXPECT_AT(head->GetSceneTransformation().GetTranslation(), 0, 0.5f, 0);
    // One row of two columns.
    EXPECT_EQ(head->CellCount, 2u);
    ASSERT_EQ(head->LightSources.GetCount(), 1u);
    EXPECT_EQ(head->LightSources[0]->HostPartIndex, 2);
    EXPECT_EQ(head->LightSources[0]->WhiteColor, Core::Types::XyyColor::FromTemperature(6500));
    // The lenses now belong to the light source, and the active index of 1 still picks the second.
    EXPECT_EQ(head->GetActiveOptics(), head->LightSources[0]->Optics[1]);
    EXPECT_FLOAT_EQ(head->GetBeams()[0]->Area, 0.25f * 0.125f);
    EXPECT_EQ(head->FramingShutters, LightingFixture::FramingShutterTypes::Manual);
    // The file's 40 degrees is no choice of its own and goes to the 45 degree step.
    EXPECT_EQ(head->PlotSymbolSnap.Get(), LightingFixture::PlotSymbolSnaps::Every45);
    EXPECT_FALSE(head->DisplayTestCard);
    // The 0.5 in the file is not carried over.
    EXPECT_EQ(head->Iris, 0);
    EXPECT_EQ(head->Circuit.Get(), U"C7");

    FixtureControllerCommand expected = MakeCommand(Feature::Pan, 0, {1, 9}, {0, 1});
    expected.Override = true;
    EXPECT_EQ(head->Controllers[0]->GetActiveMode()->Parameters.at(0).Commands.at(0), expected);
    // 17 bytes end inside the closing 32-bit field, and a command cut short makes the whole
    // fixture unreadable.
    EXPECT_FALSE(ReadTagged<LightingFixture>(MakeOldHead(command.substr(0, 17))));
}

TEST(FixtureRecordTest, TaggedFilesHoldEveryKind) {
    const auto lamp = [](int type) { return Element("LightingFixture", {Tag("Type", type)}); };
    // Shared by the shape that refers to the carrier and by the carrier itself, which comes last
    // in the file, so the link can be made only after both are read.
    const auto carrier = Core::Types::Uuid::CreateRandom();
    const std::string bytes = Element(
        "Project",
        {Element("Selectable",
                 {lamp(11), Element("Selectable", {lamp(30)}), Element("Selectable", {lamp(50)})}),
         Element("Selectable",
                 {Element("LightingShape", {Tag("Lumen", 80.f), Tag("MotionFixture", carrier)})}),
         Element("Selectable", {Element("WaterJetFixture", {Tag("VerticalHeight", 2.f)})}),
         Element("Selectable",
                 {Element("MotionFixture", {Tag("Identifier", carrier), Tag("Type", 1)})})});
    ProjectDeserializationContext context;
    Project::LoadCode code;
    const auto project = Project::DeserializeBlockTree(
        context, *Core::IO::BlockTree::ReadFromMemory(bytes.data(), uint32_t(bytes.size())), false,
        code);
    ASSERT_TRUE(project);
    const auto& profile = dynamic_cast<LightingFixture&>(*project->Objects[0]);
    EXPECT_EQ(profile.Type, Types::Conventional);
    EXPECT_TRUE(profile.Yoke && !profile.FrontMount);
    EXPECT_EQ(dynamic_cast<LightingShape&>(*project->Objects[1]).Lumen, 80);
    EXPECT_EQ(dynamic_cast<EffectFixture&>(*project->Objects[2]).Height, 2);
    EXPECT_EQ(project->Objects[1]->MotionFixture.Get(), project->Objects[3]);
}

class Groups : public Stage {
protected:
    Groups() {
        auto* group =
            project->FixtureGroups.AddWithoutUndo(std::make_unique<FixtureGroup>(project.get()));
        // Entries follow the order of the jets, so entry 1 and object 1 are both the fire jet.
        for (const auto kind : {EffectFixture::EffectKinds::Water, EffectFixture::EffectKinds::Fire,
                                EffectFixture::EffectKinds::Water})
            group->Entries.AddWithoutUndo(std::make_unique<FixtureGroup::FixtureEntry>(
                project.get(), Add(MakeJet(project.get(), kind))));
    }

    // Goes through the project each time, since SaveAndOpen would leave a kept reference behind.
    auto& GetEntries() { return project->FixtureGroups[0]->Entries; }
};

TEST_F(Groups, MemberLeavesAndComesBackWithItsFixture) {
    SaveAndOpen();
    project->Objects.RemoveAt(1);
    EXPECT_EQ(GetEntries().GetCount(), 2u);
    project->GetUndo().Undo();
    ASSERT_EQ(GetEntries().GetCount(), 3u);
    // Undo must restore the entry at its old place and tie it to the fixture that came back, not
    // just bring back the count.
    EXPECT_EQ(GetEntries()[1]->Fixture.Get(), project->Objects[1]);
}

TEST_F(Groups, OldFileIsMendedWhereANewOneIsRefused) {
    // Gives the two water jets one identifier; reading has to tell them apart again and count the
    // repair.
    project->Objects[2]->Identifier = project->Objects[0]->Identifier;
    SaveAndOpen(2021000000);  // which knows no fire
    // The fire jet is lost in this version, so the second water jet moves from index 2 to 1, and
    // the group keeps two entries.
    EXPECT_NE(project->Objects[0]->Identifier, project->Objects[1]->Identifier);
    EXPECT_EQ(reading.DuplicateFixtureIdentifiers, 1u);
    EXPECT_EQ(GetEntries().GetCount(), 2u);

    const std::string group = Write(*project->FixtureGroups[0]);
    // The same bytes are read under two neighbouring versions: up to 2023000015 the group is
    // accepted, from 2023000016 it is refused.
    EXPECT_TRUE(Read<FixtureGroup>(group, 2023000015, project.get()));
    EXPECT_FALSE(Read<FixtureGroup>(group, 2023000016, project.get()));
}

}  // namespace
}  // namespace Model::Base::Samples
