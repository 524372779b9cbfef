/*
 * Runs DMX levels through a controller mode into feature values and back again. The first tests
 * drive a bare mode: Probe stands in as the fixture and records what DecodeDmx hands it, while
 * Encode goes the other way through a feedback buffer. The later ones work on a staged project,
 * where a profile is built and altered before Add takes it over, levels go in with Send, and
 * Settle must run before a feature is read. The last three follow patch, mode, lens and universe
 * as a fixture is cloned or assigned to another.
 */
#include "Lumivex/Model/Base/Fixtures/Stage.h"

namespace Model::Base::Samples {
namespace {

using Code = RealTime::FunctionCode;
using Command = FixtureControllerCommand;
using Mode = FixtureControllerMode;

// Notes what reaches it.
class Probe final : public Fixture {
public:
    Probe() : Fixture(nullptr, FixtureKinds::Shape, NodeType::Fixture) {}

    // Stores the value of each call in order, repeats included, so a test can see both what was
    // applied and how often. The answer it returns steers the decoder, which starts over when told
    // that a selection has changed.
    RealTime::ApplyResult ApplyChannelFunction(RealTime::MechanicalStateScope&,
                                               const Command& command, float value) override {
        values.push_back(value);
        // The exchange runs for a WheelKind command alone, so other functions do not use up the
        // flag. The first such command reports a change and later ones do not; the second pass
        // that the change sets off therefore ends normally.
        const bool selects = command.Function == Code::WheelKind && !std::exchange(selected, true);
        return selects ? RealTime::ApplyResult::SelectionChanged : RealTime::ApplyResult::Applied;
    }
    std::vector<float> Decode(Mode& mode, const std::vector<uint8_t>& levels) {
        mode.DecodeDmx(*this, levels);
        // Emptying the record here limits the result to this call. The selected flag is not reset
        // and lasts as long as the probe.
        return std::exchange(values, {});
    }

private:
    void ResetRealTimeState() override {}
    void HandleMechanicalStateChanged(RealTime::MechanicalState&) override {}
    bool SetFeatureValue(Feature, uint32_t, float, DmxUniverseFeedbackBuffer*, bool) override {
        return false;
    }

    std::vector<float> values;
    bool selected = false;
};

// Coarse and fine as one number; none when the mode cannot.
std::optional<int> Encode(const Mode& mode, Feature feature, float value, uint16_t start = 0) {
    DmxUniverse universe(nullptr);
    DmxUniverseFeedbackBuffer buffer;
    // A refusal becomes an empty optional, which keeps it distinct from a level of 0.
    if (!mode.EncodeChannelFunction(universe, start, GetChannelFunction(feature), value, &buffer))
        return {};
    const auto& levels = buffer.Universes.at(0).Levels;
    // A mode with one parameter fills one slot; otherwise the coarse byte comes first and the fine
    // one after it, so 0x12 and 0x34 give 4660.
    return mode.Parameters.size() == 1 ? levels[start] : levels[start] << 8 | levels[start + 1];
}

Mode MakeMode(const Command& command) {
    Mode mode;
    // One slot holds at most 255, so a range that ends higher needs a coarse and fine pair.
    if (command.DmxTo > 255)
        mode.AddChannelPair(U"", {command});
    else
        mode.AddChannel(U"", {command});
    return mode;
}

TEST(ModeTest, EncodingADecodedLevelGivesThatLevel) {
    // The ranges include values that fall as levels rise, as for Tilt, and ranges that do not
    // begin at level 0, as for BladeAngle.
    const struct {
        Feature feature;
        std::array<uint16_t, 2> levels;
        std::array<float, 2> values;
    } cases[] = {
        {Feature::Dimmer, {0, 255}, {0, 1}},
        {Feature::Dimmer, {0, 65535}, {0, 1}},
        {Feature::Pan, {0, 255}, {0, 1}},
        {Feature::Pan, {0, 127}, {0, 1}},
        {Feature::Tilt, {0, 65535}, {1, 0}},
        {Feature::MotionY, {0, 65535}, {0, 1}},
        {Feature::BladeAngle, {10, 250}, {-30, 30}},
        {Feature::WheelSlot, {0, 127}, {1, 8}},
        {Feature::ColorTemperature, {1, 255}, {8000, 2700}},
    };
    Probe probe;
    for (const auto& [feature, levels, values] : cases) {
        Mode mode = MakeMode(MakeCommand(feature, 0, levels, values));
        const bool isWide = levels[1] > 255;
        // Wide ranges are sampled to keep the test short. 65535 is 17 times 3855, so the steps
        // still land on the top level, and both bytes vary on the way.
        for (int level = levels[0]; level <= levels[1]; level += isWide ? 17 : 1) {
            // A narrow mode reads the first byte; the second lies beyond its single channel. Each
            // level differs from the one before, so a value is due every time, and at(0) throws if
            // none came.
            const float value =
                probe.Decode(mode, {uint8_t(isWide ? level >> 8 : level), uint8_t(level)}).at(0);
            // Stops at the first mismatch instead of reporting thousands of levels.
            ASSERT_EQ(Encode(mode, feature, value), level) << int(feature);
        }
    }
}

TEST(ModeTest, EncodesTheNearestValueOrRefuses) {
    const auto make = [](Feature feature, std::array<uint16_t, 2> levels,
                         std::array<float, 2> values) {
        return MakeMode(MakeCommand(feature, 0, levels, values));
    };
    // A continuous value below its range is held at the nearest end, here level 0.
    EXPECT_EQ(Encode(make(Feature::Dimmer, {0, 255}, {0, 1}), Feature::Dimmer, -0.6f), 0);
    // Sixty levels span sixty degrees, so -1 lies 29 levels above -30.
    EXPECT_EQ(Encode(make(Feature::BladeAngle, {0, 60}, {-30, 30}), Feature::BladeAngle, -1), 29);
    // Slots are whole: 8.4 counts as slot 8, the last one, at level 70. Slot 9 below is refused
    // and not pulled back to 8.
    EXPECT_EQ(Encode(make(Feature::WheelSlot, {0, 70}, {1, 8}), Feature::WheelSlot, 8.4f), 70);
    EXPECT_FALSE(Encode(make(Feature::WheelSlot, {0, 70}, {1, 8}), Feature::WheelSlot, 9));
    EXPECT_FALSE(Encode(make(Feature::Pan, {0, 255}, {0, 1}), Feature::Tilt, 0));
    // A pair needs two slots and a universe has 512, counted here from 0. Starting at 511 leaves
    // no room for the fine byte, while 510 just fits.
    EXPECT_FALSE(Encode(make(Feature::Pan, {0, 65535}, {0, 1}), Feature::Pan, 1, 511));
    EXPECT_EQ(Encode(make(Feature::Pan, {0, 65535}, {0, 1}), Feature::Pan, 1, 510), 65535);
}

TEST(ModeTest, AppliesWhatHasChangedAndAllAfterASelection) {
    using Values = std::vector<float>;
    Mode mode;
    // Values equal levels for the dimmer and the pan, so the expected lists can be read straight
    // from the bytes sent. The switch between them covers 1 to 255 and is inactive at 0.
    mode.AddChannel(U"", {MakeCommand(Feature::Dimmer, 0, {0, 255}, {0, 255})});
    mode.AddChannel(U"", {MakeSwitch(Code::WheelKind, {}, 1, 255)});
    mode.AddChannelPair(U"", {MakeCommand(Feature::Pan, 0, {0, 65535}, {0, 65535})});
    Probe probe;
    EXPECT_EQ(probe.Decode(mode, {7, 0, 0x12}),
              Values{7});  // the universe ends before the fine byte
    // The dimmer still stands at 7 and is skipped; the pan is applied for the first time, now that
    // both its bytes are there.
    EXPECT_EQ(probe.Decode(mode, {7, 0, 0x12, 0x34}), Values{4660});
    EXPECT_EQ(probe.Decode(mode, {7, 0, 0x12, 0x34}), Values{});
    // The switch alone has changed and gives the first 0. Probe reports a new selection, so
    // decoding begins again and applies 7, 0 and 4660 although the dimmer and pan levels are the
    // same as before.
    EXPECT_EQ(probe.Decode(mode, {7, 1, 0x12, 0x34}), (Values{0, 7, 0, 4660}));
}

TEST(ModeTest, NamesItselfAndClassesItsChannels) {
    using enum Mode::Property::Kinds;
    Mode mode = MakeSpotMode();
    // A true YesNo property shows as its bare name in brackets and a false one is left out. Text
    // shows as name and value, except Version, which goes unbracketed before the channel count.
    mode.Properties = {{U"Version", Text, U"2.1"},
                       {U"RDM", YesNo, U"true"},
                       {U"Quiet", YesNo, U"false"},
                       {U"Fans", Text, U"Off"}};
    // With Frost beside its own function the iris channel no longer has a single purpose, and
    // class 0 is expected of it. The change has to precede Finalize, after which name and classes
    // are read.
    mode.Parameters[iris].Commands.push_back({.Function = Code::Frost});
    mode.Finalize();
    EXPECT_EQ(mode.DisplayNameWithChannels, U"Standard [RDM] [Fans=Off] 2.1 (10 chs)");
    EXPECT_EQ(int(mode.Parameters[pan].Class), 14);
    EXPECT_EQ(int(mode.Parameters[shutter].Class), 2);
    EXPECT_EQ(int(mode.Parameters[iris].Class), 0);
}

using Patch = Stage;

TEST_F(Patch, OverrideHoldsUntilItsRangeIsLeft) {
    auto lamp = MakeProfile(project.get());
    // Both ends of the range map to 1, so the macro means full at any level from 128 to 191.
    Command full = MakeCommand(Feature::Dimmer, 0, {128, 191}, {1, 1});
    full.Override = true;
    lamp->Controllers[0]->Modes[0].AddChannel(U"Macro",
                                              {full, MakeSwitch(Code::ReleaseRange, {}, 128, 191)});
    const LightingFixture& profile = Add(std::move(lamp));
    // Tries both edges of the range and the levels just outside or far below it. The dimmer
    // channel stays at 51, which is 51 / 255 = 0.2, and must show again once the macro is left,
    // without having changed itself.
    for (const auto& [macro, shown] : {std::pair{0, 0.2f}, {128, 1.f}, {191, 1.f}, {192, 0.2f}}) {
        Send(0, {51, macro});
        Settle();
        EXPECT_FLOAT_EQ(*profile.GetFeatureValue(Feature::Dimmer, 0), shown) << macro;
    }
}

TEST_F(Patch, MacroLeavesNoColourBehind) {
    Command red = MakeCommand(Feature::Red, 0, {128, 255}, {1, 1});
    red.Override = true;
    auto lamp = MakeProfile(project.get());
    Mode& mode = lamp->Controllers[0]->Modes[0];
    // Assigning to the reference replaces the mode inside the controller, so the channels below
    // start from an empty list.
    mode = Mode();
    mode.AddChannel(U"Temperature", Feature::ColorTemperature);  // in which mode it rests
    mode.AddChannel(U"Red", Feature::Red);
    mode.AddChannel(U"Macro", {red, MakeSwitch(Code::ReleaseRange, {}, 128, 255)});
    // Covers every level, so additive mixing is selected whatever this channel holds.
    mode.AddChannel(U"Mixing",
                    {MakeSwitch(Code::ColorMode, RealTime::FunctionAttribute::Additive, 0, 255)});
    mode.Finalize();
    lamp->Complete();
    const LightingFixture& wash = Add(std::move(lamp));
    // Slot 2 is the Macro channel. 128 switches red on, and 0 must take it back to 0 instead of
    // leaving the macro's colour standing.
    for (const int macro : {128, 0}) {
        Send(2, {macro});
        Settle();
        EXPECT_EQ(wash.GetFeatureValue(Feature::Red, 0), macro ? 1 : 0);
    }
}

TEST_F(Patch, ValueWaitsForTheInputThatWouldCarryIt) {
    auto lamp = MakeProfile(project.get());
    // Focus goes on a second controller. The single address expected at the end, A.1, shows that
    // this controller has none, so its value is held back and Focus stays at 1.
    lamp->AddController().AddMode(MakeSingleChannelMode(Feature::Focus));
    lamp->Controllers[0]->Modes[0].AddChannel(U"Scale", Feature::XScale);
    LightingFixture& profile = Add(std::move(lamp));
    DmxUniverseFeedbackBuffer buffer;
    profile.SetFeatureValue(Feature::Focus, 0, 0.5f, &buffer);
    profile.SetFeatureValue(Feature::XScale, 0, 0.5f, &buffer);  // which levels cannot be made for
    EXPECT_EQ(profile.Focus, 1);
    EXPECT_EQ(profile.XScale, 0.5f);
    EXPECT_TRUE(buffer.Universes.empty());
    EXPECT_EQ(profile.FormatPatchAddresses(false), U"A.1");
}

TEST_F(Patch, ReplacementKeepsModeAndAddressWhereADuplicateHasNone) {
    auto lamp = MakeSpot(project.get());
    lamp->Channel.Edit() = 5;
    // The added mode is the one at index 2, selected on the next line; the newer spot below has
    // the same mode at index 1.
    lamp->Controllers[0]->AddMode(MakePanTiltMode());
    lamp->Controllers[0]->ActiveMode.Edit() = 2;
    const LightingFixture& spot = Add(std::move(lamp), 30);

    // A clone within the same project starts without address and channel, unlike the fixtures that
    // are assigned below.
    const auto duplicate = spot.Clone(project.get());
    EXPECT_EQ(static_cast<Fixture&>(*duplicate).FormatPatchAddresses(false), U"");
    EXPECT_EQ(static_cast<Fixture&>(*duplicate).Channel, 0);

    const auto newer = MakeSpot(project.get());
    newer->Controllers[0]->Modes.pop_back();
    newer->Controllers[0]->AddMode(MakePanTiltMode());
    const auto other = MakeProfile(project.get());
    // A different library identifier marks this as another kind of lamp, not a newer edition of
    // the spot.
    other->LibraryIdentifier = Core::Types::Uuid::CreateRandom();
    for (LightingFixture* each : {newer.get(), other.get()}) {
        each->Assign(spot, Object::AssignIdentity | Object::AssignSettings);
        EXPECT_EQ(each->FormatPatchAddresses(false), U"A.31");
        EXPECT_EQ(each->Channel, 5);
    }
    // The mode is found by what it is, so index 2 becomes 1. The other lamp lacks that mode and
    // falls back to its first.
    EXPECT_EQ(newer->Controllers[0]->ActiveMode, 1);
    EXPECT_EQ(other->Controllers[0]->ActiveMode, 0);
}

TEST_F(Patch, ReplacementFindsALensFromNoLibraryByItsPlace) {
    const auto old = MakeProfile(project.get()), replacement = MakeProfile(project.get());
    for (LightingFixture* each : {old.get(), replacement.get()})
        each->LightSources[0]->Optics.AddWithoutUndo(each->GetActiveOptics()->Clone(project.get()));
    old->LightSources[0]->InitializeActiveOptics(1);
    replacement->Assign(*old, Object::AssignSettings);
    EXPECT_EQ(replacement->LightSources[0]->ActiveOptics, 1);
}

TEST_F(Patch, AnotherProjectIsGivenTheUniversesThatItLacks) {
    Project target;
    // Number and name of the source universe before each clone. A number decides over the name, so
    // both 7s share one universe; with number 0 the name decides, which adds Floor and Truss and
    // finds Floor again for the fifth. That makes three.
    const std::pair<int, Core::Types::String> universes[] = {
        {7, U"a"}, {7, U"b"}, {0, U"Floor"}, {0, U"Truss"}, {0, U"Floor"}};
    const LightingFixture& profile = Add(MakeProfile(project.get()));
    for (const auto& [number, name] : universes) {
        universe->PatchBase.SetWithoutUndo(number);
        universe->Name.SetWithoutUndo(name);
        target.Objects.Add(profile.Clone(&target));
    }
    ASSERT_EQ(target.DmxUniverses.GetCount(), 3u);
    EXPECT_EQ(target.DmxUniverses[0]->Name.Get(), U"7");
    EXPECT_EQ(static_cast<Fixture*>(target.Objects[4])->FormatPatchAddresses(true), U"Floor.1");
}

}  // namespace
}  // namespace Model::Base::Samples
