/*
 * Drives the control pane as a user would, with mouse and keys, and compares the result with the
 * levels of a DMX universe and the texts of the rows. Fixtures are placed in a project, patched
 * one behind the other and selected; a pass then lets them arrive and updates the pane, which
 * builds its windows from the selection. Input changes what the rows show only after such a pass,
 * so the helpers end with one. Some tests skip the pane and check the derived rows as text.
 */
#include "UI/Support/Control/ControlPane.h"

#include "Application/Settings/Translator.h"
#include "DemoShow/FixtureTypes.h"
#include "Lumivex/UI/Support/Widgets/WidgetTest.h"
#include "Model/Base/Fixtures/FixtureController.h"
#include "Model/Base/Objects/Selection.h"
#include "Model/Base/Optics/Gobo.h"
#include "Model/Base/Optics/LightingFixtureLightSource.h"
#include "UI/Support/Control/PaneWindow.h"
#include "UI/Support/Control/Row.h"
#include "UI/Support/Show/ProjectCoordinator.h"

namespace UI::Support {
namespace {

using namespace Model::Base;
namespace SpecialKeys = Core::Windows::SpecialKeys;
using Row = ControlPane::Row;

// A null string becomes an empty one here, because ToUtf8 is not called on it.
std::string ToUtf8(const String& text) {
    return text.IsNull() ? "" : text.ToUtf8().get();
}

class ControlPaneTest : public WidgetTest {
protected:
    ControlPaneTest() {
        // The separator is shared by the whole program, so it is fixed here to keep numbers typed
        // and shown in the tests independent of the system's language.
        Core::Types::Units::DecimalSeparator = U'.';
        pane.Layout(MakeRect({}, room));
        pane.SetShown(true);
    }

    // Selected, and patched behind the one before.
    template <typename Type>
    Type& Add(std::unique_ptr<Type> made, bool isPatched = true) {
        Type& fixture = DemoShow::Place(project, std::move(made), {});
        FixtureController& controller = *fixture.Controllers[0];
        if (isPatched)
            controller.Patch.Set(&universe, nextAddress, false);
        // The address moves on even when the fixture is not patched, so the place of a later
        // fixture depends only on those added before it.
        nextAddress += controller.GetChannelCount();
        // The count already includes the fixture just placed, so the first one gets channel 1, the
        // second 2 and so on.
        fixture.Channel.SetWithoutUndo(int32_t(project.Objects.GetCount()));
        Selection::Select(fixture);
        fixtures.push_back(&fixture);
        return fixture;
    }
    LightingFixture& AddProfile() { return Add(DemoShow::MakeProfile(project, U"Straw", {})); }

    // One frame, in which all fixtures arrive.
    void Pass(int64_t milliseconds = 0) {
        // Without this the mechanics would still be on their way, and rows that read positions
        // would show a value between the old and the new one.
        for (Fixture* fixture : fixtures)
            fixture->GetMechanicalState().Advance(0, Model::RealTime::snapToTarget);
        // The clock only adds up. Pass() with 0 updates at the same instant, which lets a test
        // look at the pane before the time a row holds its value has run out.
        pane.Update(now += milliseconds);
    }
    ControlPane::PaneWindow& GetWindow() {
        // The widget hit near the corner of the pane is a child of the window lying there, so this
        // finds the first window. If something else is hit, the cast of the reference throws
        // std::bad_cast and the test fails.
        return dynamic_cast<ControlPane::PaneWindow&>(*space->HitTest({1, 1})->GetParent());
    }
    Row& GetRow(const String& label) {
        for (Row* row : GetWindow().GetRows()) {
            if (row->description.label == label)
                return *row;
        }
        // Ends the test with the label as its message, which tells more than a null row would.
        throw std::out_of_range(ToUtf8(label));
    }
    std::string GetText(const String& label) { return ToUtf8(GetRow(label).text->text); }

    // With the mouse, by this share of the track.
    void Slide(const String& label, float share) {
        const GxUiSlider& slider = *GetRow(label).slider;
        const Rect place = slider.GetAbsoluteRect();
        // The knob travels between margins of 3 pixels at both ends. A slider without a value, as
        // with mixed values, is grabbed at its left end.
        const Point knob{place.Left + 3 + int((place.GetWidth() - 6) * slider.value.value_or(0)),
                         place.Top + 10};
        // The slider follows the mouse at half its speed, hence the factor 2: on a slider 104
        // pixels wide, a share of 0.5 takes a drag of 2 * 0.5 * 100 = 100 pixels.
        Drag(knob, {knob.x + int(std::lround(2 * share * (place.GetWidth() - 4))), knob.y});
        Pass();
    }
    void Type(std::u16string_view text, uint32_t key = SpecialKeys::Enter) {
        for (const char16_t unit : text)
            space->DispatchChar(unit);
        // The key ends the entry. Enter stays with the box, while Tab goes on to the next one, so
        // that a following Type fills the row below.
        space->DispatchKey(key, true, 0);
        Pass();
    }
    void Enter(const String& label, std::u16string_view text, uint32_t key = SpecialKeys::Enter) {
        const Rect place = GetRow(label).box->GetAbsoluteRect();
        Click({place.Left + 2, place.Top + 2});
        Type(text, key);
    }
    // Channels count from 1 as on a desk, whereas the array here, SetLevel and nextAddress count
    // from 0.
    int GetLevel(int channel) const { return universe.GetEffectiveLevels()[channel - 1]; }

    static constexpr Size room{1000, 720};
    const std::unique_ptr<Application::Translator> translator = Application::Translator::Create();
    Project project;
    // The project owns the universe and the placed fixtures, so it is declared before the
    // reference to the universe and before the pane, which is destroyed first.
    DmxUniverse& universe =
        *project.DmxUniverses.AddWithoutUndo(std::make_unique<DmxUniverse>(&project));
    // These are plain pointers into the project. A test that removes a fixture must clear them
    // first, or the next Pass would use a deleted object.
    std::vector<Fixture*> fixtures;
    uint16_t nextAddress = 0;
    ProjectCoordinator coordinator;
    ControlPane pane{*space, project, coordinator, nullptr};
    int64_t now = 0;
};

// As "Pan -270..270, Shutter Closed/Open".
std::string Describe(const Fixture& fixture) {
    std::ostringstream text;
    for (const FeatureWell& well : DeriveFeatures(fixture)) {
        for (const FeatureRow& row : well.rows) {
            // Nothing has been written before the first row, so tellp is not above 0 and the comma
            // is left out.
            text << (text.tellp() > 0 ? ", " : "") << ToUtf8(row.label);
            for (const FeatureRow::Step& step : row.steps)
                text << (&step == row.steps.data() ? " " : "/") << ToUtf8(step.name);
            // A plain range from 0 to 1 is left out. Others are multiplied by the scale of the
            // row, so the text shows the units a user reads, such as -270..270 for Pan.
            if (row.first != 0 || row.last != 1)
                text << " " << row.first * row.scale << ".." << row.last * row.scale;
            if (row.targets.size() > 1)
                text << " x" << row.targets.size();
        }
    }
    return text.str();
}

TEST_F(ControlPaneTest, RowsComeFromChannelsAndFromWhatIsSetByHand) {
    using namespace DemoShow;
    // The fixtures are made but not placed, so their rows follow from their own channels and
    // properties, without patch or selection.
    const std::pair<std::unique_ptr<Fixture>, const char*> cases[] = {
        {MakeSpot(project),
         "Dimmer, Shutter Closed/Open/Strobe, Cyan, Magenta, Yellow, "
         "Colour Open/Red/Amber/Green/Sky/Blue/Pink, Gobo Open/Dots/Rays/Leaves/Ring, "
         "Prism Open/Three facets, Pan -270..270, Tilt -135..135, Zoom 5..45, Iris, Focus, Frost, "
         "Blade 1, Blade 2, Blade 3, Blade 4"},
        {MakeWash(project),
         "Intensity, White, Shutter Closed/Open/Strobe, Red, Green, Blue, Pan -270..270, "
         "Tilt -135..135, Zoom 9..50"},
        {MakeProfile(project, U"Straw", {}),
         "Dimmer, Focus, Blade 1, Angle 1 -45..45, Blade 2, Angle 2 -45..45, Blade 3, "
         "Angle 3 -45..45, Blade 4, Angle 4 -45..45, Rotation -180..180"},
        {MakeBar(project), "Red x8, Green x8, Blue x8"},
        {MakeFlame(project), "Valve Closed/Open, Pan -180..180, Tilt -55..55"},
        {MakeFountain(project), "Pump, Pan -180..180, Tilt -55..55"},
        {MakeHoist(project), "Travel Y 0..-2.5"},
    };
    for (const auto& [fixture, rows] : cases)
        EXPECT_EQ(Describe(*fixture), rows);
}

TEST_F(ControlPaneTest, ProjectorsAndMixedChannelsHaveTheirOwnRanges) {
    const auto lamp = DemoShow::MakeLaser(project);
    LightingFixtureLightSource& source = *lamp->LightSources[0];
    source.Kind = LightSourceKind::Video;
    // Only the vertical shift gets a range, so the list ends with Shift Y from -0.5 to 0.5 and has
    // no Shift X.
    source.GetActiveOptics()->VerticalShiftRange = 0.5f;
    source.GetActiveOptics()->MinField.VerticalAngle = 40;
    FixtureControllerMode mode;
    // One channel holds two ranges that meet at 4000. The row must span both, from the lowest
    // value, 2700, to the highest, 8000.
    mode.AddChannel(U"White",
                    {MakeCommand(Feature::ColorTemperature, 0, {0, 99}, {4000, 2700}),
                     MakeCommand(Feature::ColorTemperature, 0, {100, 255}, {4000, 8000})});
    mode.AddChannel(U"Hue", Feature::Hue);
    // Both ends of this range are 1, so there is nothing to set and no Iris row is expected.
    mode.AddChannel(U"Fixed", {MakeCommand(Feature::Iris, 0, {0, 255}, {1, 1})});
    lamp->AddController().AddMode(std::move(mode));
    EXPECT_EQ(Describe(*lamp),
              "Dimmer, Temperature 2700..8000, Hue, Zoom 50..60, Filament -90..90, Width, Height, "
              "Keystone X -1..1, Keystone Y -1..1, Shift Y -0.5..0.5");
}

// Has what no lamp of the demo has. An emitter takes the features of one colour model only.
std::unique_ptr<LightingFixture> MakeRareLamp(Project& project,
                                              std::initializer_list<Feature> features,
                                              LightSourceKind kind = LightSourceKind::Video) {
    auto lamp = DemoShow::MakeProfile(project, U"Straw", {});
    lamp->LightSources[0]->Kind = kind;
    lamp->LightSources[0]->GetActiveOptics()->MinField.VerticalAngle = 10;
    lamp->LightSources[0]->GetActiveOptics()->HorizontalShiftRange = 0.5f;
    lamp->InternalAccessory.SetWithoutUndo(LightingFixture::AccessoryTypes::Iris);
    auto frame = std::make_unique<FrameList::Frame>(&project);
    frame->Gobo.Set(std::make_unique<Gobo>(&project), false);
    lamp->SlotFrames->Frames.AddWithoutUndo(std::move(frame));
    FixtureControllerMode mode;
    for (const Feature feature : features) {
        // A colour temperature needs a range in kelvin, so it is given one; the other features do
        // with the range AddChannel picks for them.
        if (feature == Feature::ColorTemperature)
            mode.AddChannel(U"White", {MakeCommand(feature, 0, {0, 255}, {2700, 8000})});
        else
            mode.AddChannel(U"Channel", feature);
    }
    // The controller of the profile goes first, so that the lamp has only the channels asked for
    // and the new controller takes index 0.
    lamp->Controllers.DeleteAt(0);
    lamp->AddController().AddMode(std::move(mode));
    return lamp;
}

TEST_F(ControlPaneTest, EveryRowReadsBackWhatItHasSet) {
    using namespace DemoShow;
    using enum Feature;
    // The fixtures are made anew in each round, since placing them moves them into the project.
    // Unpatched ones have no levels to read, so their rows must get the value back from the
    // fixture itself.
    for (const bool isPatched : {true, false}) {
        auto rotator = std::make_unique<MotionFixture>(&project, MotionFixture::Types::Rotator);
        rotator->AlphaRange.SetWithoutUndo(-90);
        std::unique_ptr<Fixture> all[] = {
            MakeSpot(project),
            MakeWash(project),
            MakeBar(project),
            MakeStrobe(project),
            MakeFlame(project),
            MakeFountain(project),
            MakeHoist(project),
            std::move(rotator),
            MakeRareLamp(project, {Blinder, Extra1, WarmFlag, ColdFlag}),
            MakeRareLamp(project, {Lamp, ColorTemperature}),
            MakeRareLamp(project, {Hue, Saturation, HsiIntensity}),
            MakeRareLamp(project, {CieX, CieY, CieBrightness}),
            MakeRareLamp(project, {Mix1, Mix2, Mix3}, LightSourceKind::VideoPanel)};
        for (std::unique_ptr<Fixture>& made : all) {
            // Leaves the new fixture as the only one selected, so the window found below belongs
            // to it and its rows have no other targets.
            Selection::DeselectAll(project);
            Fixture& fixture = DemoShow::Place(project, std::move(made), {});
            for (FixtureController* controller : fixture.Controllers) {
                controller->Patch.Set(isPatched ? &universe : nullptr, nextAddress, false);
                nextAddress += controller->GetChannelCount();
            }
            fixtures = {&fixture};
            Selection::Select(fixture);
            Pass();
            for (Row* row : GetWindow().GetRows()) {
                const FeatureRow& rule = row->description;
                for (const float position : {1.0f, 0.25f, 0.0f}) {
                    row->Want(position);
                    Pass();
                    // A row holds what was just set for about a second. Two seconds later it shows
                    // what came back from the fixture, and only that proves the round trip.
                    Pass(2000);
                    // The position is sent through the rule and back, because a row with steps
                    // settles on the nearest step it has and need not return 0.25. The tolerance
                    // leaves room for levels of 8 bits, whose step is about 0.004. A missing value
                    // counts as -1 and fails.
                    EXPECT_NEAR(row->slider->value.value_or(-1),
                                rule.GetPosition(rule.GetValue(position)), 0.01f)
                        << ToUtf8(fixture.Name) << ": " << ToUtf8(rule.label)
                        << (isPatched ? "" : ", not patched");
                }
            }
        }
    }
}

TEST_F(ControlPaneTest, SlidersAndBoxesSetAllFixturesOfAWindowWithoutUndo) {
    Add(DemoShow::MakeSpot(project));
    Add(DemoShow::MakeSpot(project));
    const LightingFixture& unpatched = Add(DemoShow::MakeSpot(project), false);
    Pass();
    const int32_t undoCount = project.GetUndo().GetUndoCount();
    // Three spots of one kind share a window, whose 18 rows are those of a single spot.
    EXPECT_EQ(GetWindow().GetRows().size(), 18u);

    Slide(U"Dimmer", 0.5f);
    Slide(U"Colour", 0.3f);
    Enter(U"Pan", u"135", SpecialKeys::Tab);
    // Tab has led from Pan to Tilt, so this lands there. The value lies below the range and is
    // held at -135.
    Type(u"-999");
    Enter(U"Iris", u"5+");
    space->SetFocus(nullptr);
    Pass(2000);
    // A spot takes 22 channels, so the second one starts 22 further on. Half the dimmer is 127.5,
    // rounded to 128; Pan at 135 is (135 + 270) / 540 = 0.75 of the range, or 191 of 255.
    for (const int first : {0, 22}) {
        EXPECT_EQ(GetLevel(first + 5), 128);
        EXPECT_EQ(GetLevel(first + 10), 20);
        EXPECT_EQ(GetLevel(first + 1), 191);
        EXPECT_EQ(GetLevel(first + 15), 0);
    }
    // There is no level to look at without a patch, but the fixture must still have taken the
    // value.
    EXPECT_EQ(unpatched.GetFeatureValue(Feature::Dimmer, 0), 0.5f);
    EXPECT_EQ(GetText(U"Colour"), "Amber");
    EXPECT_EQ(GetText(U"Pan"), "135°");
    EXPECT_EQ(GetText(U"Tilt"), "-135°");
    EXPECT_EQ(project.GetUndo().GetUndoCount(), undoCount);
}

TEST_F(ControlPaneTest, RowsFollowTheLevelsUnlessTheUserHasJustSetThem) {
    AddProfile();
    AddProfile();
    // The second profile stays at 0, so the two disagree and the row has neither a common text nor
    // a slider value.
    universe.SetLevel(0, 255);
    Pass();
    EXPECT_EQ(GetText(U"Dimmer"), "(mixed values)");
    EXPECT_FALSE(GetRow(U"Dimmer").slider->value);

    Enter(U"Dimmer", u"50");
    space->SetFocus(nullptr);
    universe.SetLevel(0, 0);
    universe.SetLevel(1, 0);
    // The levels have already dropped to 0, but 900 milliseconds after the entry the row still
    // shows the typed value. At 1100 it follows the levels again.
    Pass(900);
    EXPECT_EQ(GetText(U"Dimmer"), "50%");
    Pass(200);
    EXPECT_EQ(GetText(U"Dimmer"), "0%");

    // While a snapshot plays back, neither the slider nor the box may write levels.
    coordinator.SnapshotPlaybackActive = true;
    Pass();
    Slide(U"Dimmer", 0.5f);
    Enter(U"Dimmer", u"50");
    EXPECT_EQ(GetLevel(1), 0);
}

TEST_F(ControlPaneTest, AFixtureMayGoInTheMidstOfADrag) {
    AddProfile();
    Pass();
    const Rect place = GetRow(U"Dimmer").slider->GetAbsoluteRect();
    Send(LeftDown, {place.Left + 3, place.Top + 10});
    Send(Move, {place.Left + 50, place.Top + 10});
    // The order matters: the pointers go before the fixture does. The next move then reaches the
    // slider before any Pass has told the pane of the loss.
    fixtures.clear();
    project.Objects.RemoveAt(0);
    Send(Move, {place.Left + 60, place.Top + 10});
    Pass();
    EXPECT_FALSE(pane.IsVisible());
    // The drag had switched the mouse to relative movement, which must be undone although the
    // button was never released.
    EXPECT_EQ(host.relativeDepth, 0);
    EXPECT_EQ(GetLevel(1), 0);
}

TEST_F(ControlPaneTest, ItCoversNoMoreThanItShows) {
    Add(DemoShow::MakeHoist(project));
    Pass();
    const Rect small = pane.GetRect();
    // The pane hides what lies beneath it, so a hoist with its single row may take only a small
    // area.
    EXPECT_LT(small.GetWidth() * small.GetHeight(), 350 * 150);

    Add(DemoShow::MakeSpot(project));
    Add(DemoShow::MakeWash(project));
    Add(DemoShow::MakeWash(project));
    AddProfile();
    universe.SetLevel(6, 200);
    universe.SetLevel(30, 255);
    Pass();
    EXPECT_EQ(pane.GetRect().GetWidth(), room.width);
    Draw(room, 0.1f).Photograph("control-pane");

    Click({5, 5});
    // A click on the corner folds the pane up to a square of 28 pixels.
    EXPECT_EQ(pane.GetRect(), MakeRect({}, {28, 28}));
    pane.Toggle();
    EXPECT_FALSE(pane.GetRect().Valid);
}

}  // namespace
}  // namespace UI::Support
