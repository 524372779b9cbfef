/*
 * Works out which controls a fixture offers and how each of them turns a slider position into a
 * value. A static table lists wells and rows in display order, and a Deriver holds one fixture
 * against it: CanHave and GetRowCount narrow the candidates, MakeRow finds targets and a range or
 * steps, and Name adds the label. Channels of the active mode decide first for most features; what
 * has no channel can still get a row from the fixture's own data. An empty range or fewer than two
 * steps means no row.
 */
#include "UI/Support/Control/FixtureFeatures.h"

#include <algorithm>
#include <cmath>

#include "Application/Settings/Translator.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Fixtures/EffectFixture.h"
#include "Model/Base/Fixtures/MotionFixture.h"
#include "Model/Base/Lighting/LightingFixture.h"
#include "Model/Base/Lighting/LightingFixturePart.h"
#include "Model/Base/Objects/As.h"
#include "Model/Base/Optics/Filter.h"
#include "Model/Base/Optics/FrameList.h"
#include "Model/Base/Optics/Gobo.h"
#include "Model/Base/Optics/LightingFixtureLightSource.h"
#include "Model/Base/Optics/LightingFixtureWheel.h"

namespace UI::Support {

using namespace Model::Base;
using Application::Translator;
using Core::Types::Color;
using Core::Types::String;
using Model::RealTime::ChannelFunction;
using Model::RealTime::FunctionAttribute;
using Unit = Core::Types::Units::Kind;

namespace {

// Keeps section and key instead of the translated text, so the static table does not freeze the
// language in which it was first used.
struct Phrase {
    String Translate() const { return Translator::Translate(section, key); }

    String section, key;
};

struct RowRule {
    Feature feature;
    Phrase label;  // "{0}" is the number of the row, where there are several of the feature
    Unit unit = Unit::Percentage;
    // MakeRow replaces this with black to the fixture's own colour where the fixture has one for
    // the feature.
    std::optional<FeatureRow::Gradient> gradient{};
};

struct WellRule {
    const char* icon;
    Phrase title;
    std::vector<RowRule> rows;
};

constexpr Color black{0, 0, 0}, white{255, 255, 255}, warm{255, 170, 80}, cold{150, 190, 255};
// These are also the numbers of rows tried for these features, so FrostNames must hold at least
// three names.
constexpr uint32_t frostCount = 3, bladeCount = 4;

RowRule Fade(Feature feature, Phrase label, Color from, Color to) {
    return {feature, std::move(label), Unit::Percentage, FeatureRow::Gradient{from, to}};
}

// In the order in which the pane shows them.
const std::vector<WellRule>& GetWellRules() {
    using enum Feature;
    // Built on the first call and shared from then on; Found keeps pointers to its rows. A feature
    // that is missing here gets no row, whatever the fixture can do. Wells may share an icon.
    static const std::vector<WellRule> rules{
        {"ControlPane/DimmerIcon.png",
         {U"ControlPane", U"Dimmer"},
         {Fade(Intensity, {U"ControlPane", U"Intensity"}, black, white),
          Fade(Lamp, {U"ControlPane", U"Lamp"}, black, white),
          Fade(Dimmer, {U"ControlPane", U"Dimmer"}, black, white)}},
        {"ControlPane/ShutterIcon.png",
         {U"ControlPane", U"Shutter"},
         {{Shutter, {U"ControlPane", U"Shutter"}}}},
        {"ControlPane/ShutterIcon.png",
         {U"ControlPane", U"Blinder"},
         {Fade(Blinder, {U"ControlPane", U"Blinder"}, white, black)}},
        {"ControlPane/LightIcon.png",
         {U"ControlPane", U"Direct"},
         {Fade(Red, {U"ControlPane", U"Red"}, black, {255, 40, 30}),
          Fade(Green, {U"ControlPane", U"Green"}, black, {40, 255, 60}),
          Fade(Blue, {U"ControlPane", U"Blue"}, black, {50, 90, 255}),
          {Extra1, {U"ControlPane", U"Extra1"}},
          {Extra2, {U"ControlPane", U"Extra2"}},
          {Extra3, {U"ControlPane", U"Extra3"}},
          {Extra4, {U"ControlPane", U"Extra4"}},
          {Extra5, {U"ControlPane", U"Extra5"}}}},
        {"ControlPane/CtoFlagIcon.png",
         {U"ControlPane", U"Cti"},
         {{ColorTemperature, {U"ControlPane", U"Cti"}, Unit::ColourTemperature, {{warm, cold}}}}},
        {"ControlPane/LightIcon.png",
         {U"ControlPane", U"Hsi"},
         {{Mix1, {U"ControlPane", U"Mix1"}},
          {Mix2, {U"ControlPane", U"Mix2"}},
          {Mix3, {U"ControlPane", U"Mix3"}},
          {Hue, {U"ControlPane", U"Hue"}},
          {Saturation, {U"ControlPane", U"Saturation"}},
          Fade(HsiIntensity, {U"ControlPane", U"Intensity"}, black, white),
          {CieX, {U"ControlPane", U"CieX"}},
          {CieY, {U"ControlPane", U"CieY"}},
          Fade(CieBrightness, {U"ControlPane", U"Brightness"}, black, white)}},
        {"ControlPane/CmyFlagIcon.png",
         {U"ControlPane", U"CmyFlag"},
         {Fade(CyanFlag, {U"ControlPane", U"Cyan"}, white, {0, 220, 255}),
          Fade(MagentaFlag, {U"ControlPane", U"Magenta"}, white, {255, 0, 220}),
          Fade(YellowFlag, {U"ControlPane", U"Yellow"}, white, {255, 230, 0})}},
        {"ControlPane/CtoFlagIcon.png",
         {U"ControlPane", U"CtcFlag"},
         {Fade(WarmFlag, {U"ControlPane", U"WarmFlag"}, white, warm),
          Fade(ColdFlag, {U"ControlPane", U"ColdFlag"}, white, cold)}},
        {"ControlPane/WheelIcon.png",
         {U"ControlPane", U"Wheels"},
         {{WheelSlot, {U"ControlPane", U"Wheel"}}}},
        {"ControlPane/WheelIcon.png",
         {U"ControlPane", U"GoboRotation"},
         {{GoboRotation, {U"ControlPane", U"GoboRotation"}, Unit::Angle}}},
        {"ControlPane/SpeedIcon.png",
         {U"ControlPane", U"Pump"},
         {{EffectLevel, {U"ControlPane", U"Pump"}}}},
        {"ControlPane/AxisIcon.png",
         {U"ControlPane", U"Axis"},
         {{Pan, {U"ControlPane", U"Pan"}, Unit::Angle},
          {Tilt, {U"ControlPane", U"Tilt"}, Unit::Angle},
          {Pitch, {U"ControlPane", U"Pitch"}, Unit::Angle}}},
        {"ControlPane/AxisIcon.png",
         {U"ControlPane", U"Motion"},
         {{MotionX, {U"ControlPane", U"MotionX"}, Unit::SignedLength},
          {MotionY, {U"ControlPane", U"MotionY"}, Unit::SignedLength},
          {MotionZ, {U"ControlPane", U"MotionZ"}, Unit::SignedLength}}},
        {"ControlPane/SpeedIcon.png",
         {U"Common", U"Rotation"},
         {{MotionRotation, {U"Common", U"Rotation"}, Unit::Angle}}},
        {"ControlPane/ZoomIcon.png",
         {U"ControlPane", U"Zooms"},
         {{ZoomAngle, {U"ControlPane", U"Zoom"}, Unit::Angle}}},
        {"ControlPane/IrisIcon.png",
         {U"ControlPane", U"Iris"},
         {{Iris, {U"ControlPane", U"Iris"}}}},
        {"ControlPane/FocusIcon.png",
         {U"ControlPane", U"Focus"},
         {{Focus, {U"ControlPane", U"Focus"}}}},
        {"ControlPane/FrostIcon.png",
         {U"ControlPane", U"Frosts"},
         {{Frost, {U"ControlPane", U"Frost"}}}},
        {"ControlPane/LightIcon.png",
         {U"ControlPane", U"FilamentAngle"},
         {{FilamentAngle, {U"ControlPane", U"FilamentAngle"}, Unit::Angle}}},
        {"ControlPane/FramingIcon.png",
         {U"ControlPane", U"FramingShutters"},
         {{BladeInsertion, {U"ControlPane", U"Blade"}},
          {BladeAngle, {U"ControlPane", U"BladeAngle"}, Unit::Angle},
          {BladeFirstEdge, {U"ControlPane", U"BladeFirstEdge"}},
          {BladeSecondEdge, {U"ControlPane", U"BladeSecondEdge"}},
          {ShutterRotation, {U"Common", U"Rotation"}, Unit::Angle}}},
        {"ControlPane/ZoomIcon.png",
         {U"ControlPane", U"Segment"},
         {{MediaSegment1, {U"ControlPane", U"Segment1"}},
          {MediaSegment2, {U"ControlPane", U"Segment2"}}}},
        {"ControlPane/ZoomIcon.png",
         {U"ControlPane", U"Scale"},
         {{XScale, {U"Common", U"Width"}}, {YScale, {U"Common", U"Height"}}}},
        {"ControlPane/ZoomIcon.png",
         {U"ControlPane", U"Keystone"},
         {{XKeystone, {U"ControlPane", U"XKeystone"}},
          {YKeystone, {U"ControlPane", U"YKeystone"}}}},
        {"ControlPane/AxisIcon.png",
         {U"ControlPane", U"Shift"},
         {{XShift, {U"ControlPane", U"XShift"}}, {YShift, {U"ControlPane", U"YShift"}}}},
    };
    return rules;
}

struct Range {
    // Equal ends leave nothing to set and would make GetPosition divide by zero. An infinite or
    // undefined end counts as empty too. Descending ranges are allowed: 50 to 10 is not empty.
    bool IsEmpty() const { return !(first != last && std::isfinite(last - first)); }

    float first = 0, last = 0;
};

// Around(45) gives -45 to 45, while 0 or less gives an empty range. Callers use that to say that
// the fixture lacks the feature.
Range Around(float extent) {
    return extent > 0 ? Range{-extent, extent} : Range();
}

// Without the feature this is 0 to 0, which IsEmpty takes as no range.
Range FractionIf(bool exists) {
    return {0, exists ? 1.0f : 0.0f};
}

// Depends on the order of the enumerators, as do IsFeatureOfBlade and CanHave: a feature put in
// between these two becomes one of a cell.
bool IsFeatureOfCell(Feature feature) {
    return feature >= Feature::Shutter && feature <= Feature::CieBrightness;
}

bool IsFeatureOfBlade(Feature feature) {
    return feature >= Feature::BladeInsertion && feature <= Feature::BladeSecondEdge;
}

// The value is the slot, counted from 0, and the name falls back to the number counted from 1:
// slot 2 without a display name reads "3". A frame with neither filter nor gobo reads as open.
// With both, the filter gives the name and colour.
FeatureRow::Step DescribeFrame(const FrameList::Frame& frame, uint32_t slot) {
    FeatureRow::Step step{.name = Translator::Translate(U"ControlPane", U"Open"),
                          .value = float(slot)};
    if (frame.Filter) {
        step.name = frame.Filter->GetDisplayName();
        step.color = frame.Filter->GetDisplayColor();
    } else if (frame.Gobo) {
        step.name = frame.Gobo->GetDisplayName();
    }
    if (step.name.IsEmpty())
        step.name = String::FormatWithUnsigned(U"{0}", slot + 1).ToString();
    return step;
}

// Holds one fixture against the table.
class Deriver {
public:
    explicit Deriver(const Fixture& fixture)
        : fixture(fixture),
          lamp(As<LightingFixture>(fixture)),
          jet(As<EffectFixture>(fixture)),
          mover(As<MotionFixture>(fixture)) {
        fixture.ForEachActiveCommand([this](const ChannelFunction& command) {
            // Emitters from 2 up are left out, which FindCells relies on, since it keeps two flags
            // for each cell. Commands with an override do not count as channels for the feature.
            if (!command.Override && command.Emitter < 2)
                commands.push_back(&command);
        });
    }

    std::vector<FeatureRow> MakeRows(const WellRule& well) const;

private:
    bool CanHave(Feature feature) const;
    uint32_t GetRowCount(Feature feature) const;
    std::optional<FeatureRow> MakeRow(const RowRule& rule, uint32_t index) const;
    void Name(FeatureRow& row, const RowRule& rule, uint32_t index, bool isNumbered) const;

    std::vector<const ChannelFunction*> FindCommands(const ChannelFunction& request) const;
    bool Carries(Feature feature) const;
    std::vector<FeatureRow::Target> FindCells(Feature feature) const;
    Range GetCarriedRange(Feature feature, uint32_t index) const;
    Range GetOwnRange(Feature feature, uint32_t index) const;
    Range GetManualRange(Feature feature) const;
    float GetAxisRange(Feature feature, uint32_t index) const;
    std::vector<FeatureRow::Step> GetSteps(Feature feature, uint32_t index) const;
    bool HasSource(LightSourceKind kind) const;
    bool HasManualBlades() const;
    // An effect that is not water is only switched on and off, so its level gets two steps instead
    // of a slider.
    bool HasValve() const { return jet && jet->EffectKind != EffectFixture::EffectKinds::Water; }

    const Fixture& fixture;
    const LightingFixture* const lamp;
    const EffectFixture* const jet;
    const MotionFixture* const mover;
    // Points at commands of the fixture itself, so a Deriver must not outlast a change to them.
    // DeriveFeatures keeps it as a local.
    std::vector<const ChannelFunction*> commands;
};

// By number first, so that the rows of one blade or one head stand together.
std::vector<FeatureRow> Deriver::MakeRows(const WellRule& well) const {
    struct Found {
        uint32_t index;
        const RowRule* rule;
        FeatureRow row;
    };
    std::vector<Found> found;
    for (const RowRule& rule : well.rows) {
        const uint32_t count = CanHave(rule.feature) ? GetRowCount(rule.feature) : 0;
        for (uint32_t index = 0; index < count; ++index) {
            if (std::optional<FeatureRow> row = MakeRow(rule, index))
                found.push_back({index, &rule, std::move(*row)});
        }
    }
    // The sort is stable, so rows with the same number keep the order of the table: insertion 1,
    // angle 1, insertion 2, angle 2. ShutterRotation has index 0 but turns the whole set, so it
    // sorts as 4, behind the blades 0 to 3.
    std::ranges::stable_sort(found, {}, [](const Found& each) {
        return each.row.feature == Feature::ShutterRotation ? bladeCount : each.index;
    });
    // True as soon as one row has an index above 0. A lamp with one head gets "Pan", one with two
    // gets "Pan 1" and "Pan 2". This needs all rows of the well, so naming waits until they are
    // found.
    const bool isNumbered = std::ranges::any_of(found, &Found::index);
    std::vector<FeatureRow> rows;
    for (Found& each : found) {
        Name(each.row, *each.rule, each.index, isNumbered);
        rows.push_back(std::move(each.row));
    }
    return rows;
}

// The first filter, by kind of fixture. It also protects the code behind it: GetOwnRange and Name
// use mover and lamp without a test for features that only such a fixture may have.
bool Deriver::CanHave(Feature feature) const {
    if (lamp)
        return feature <= Feature::WheelSlot;
    if (jet)
        return feature == Feature::Pan || feature == Feature::Tilt ||
               feature == Feature::EffectLevel;
    if (mover)
        return feature >= Feature::MotionX && feature <= Feature::MotionRotation;
    return feature >= Feature::Lamp && feature <= Feature::Extra5;
}

uint32_t Deriver::GetRowCount(Feature feature) const {
    if (!lamp)
        return 1;
    if (IsFeatureOfAxis(feature)) {
        // The description is read under the lock of the mechanical state. A lamp without motion
        // parts gets 0 and so no axis rows.
        const auto lock = lamp->GetMechanicalState().Lock();
        return uint32_t(lamp->GetMechanicalState().GetDescription().MotionParts.size());
    }
    if (feature == Feature::ZoomAngle)
        return lamp->LightSources.GetCount();
    if (feature == Feature::WheelSlot)
        return lamp->Wheels.GetCount();
    // These are upper limits. MakeRow still drops the numbers for which it finds neither a channel
    // nor a range of the fixture's own.
    return feature == Feature::Frost ? frostCount : IsFeatureOfBlade(feature) ? bladeCount : 1;
}

std::optional<FeatureRow> Deriver::MakeRow(const RowRule& rule, uint32_t index) const {
    const Feature feature = rule.feature;
    // By default a row has one target, its own number: the head, wheel, frost or blade. For
    // features of a cell the list is replaced by the cells that have a channel, and without any
    // there is no row.
    FeatureRow row{.feature = feature, .targets = {{index}}, .unit = rule.unit};
    if (IsFeatureOfCell(feature))
        row.targets = FindCells(feature);
    if (row.targets.empty())
        return {};
    if (feature == Feature::Shutter || feature == Feature::WheelSlot ||
        (feature == Feature::EffectLevel && HasValve())) {
        row.steps = GetSteps(feature, index);
        // A single step leaves no choice, and GetPosition divides by the number of steps less one.
        // A shutter with just an Open channel therefore gets no row.
        return row.steps.size() >= 2 ? std::optional(row) : std::nullopt;
    }

    // These are set in measures of their own, whatever the values of their channels are.
    const bool hasOwnMeasure = IsFeatureOfAxis(feature) || feature == Feature::ZoomAngle || mover;
    const Range carried = GetCarriedRange(feature, index);
    // The range of the channels wins unless there is none or the feature has its own measure. An
    // iris with a channel from 0.2 to 1 keeps those ends; one without falls back to 0 to 1 if the
    // lamp has an iris fitted.
    Range range = hasOwnMeasure || carried.IsEmpty() ? GetOwnRange(feature, index) : carried;
    if (IsFeatureOfAxis(feature) && !range.IsEmpty()) {
        // The slider of an axis runs from -1 to 1, and the scale holds half the travel: a pan of
        // 540 degrees gives 270.
        row.scale = GetAxisRange(feature, index) / 2;
    } else if (IsFeatureOfAxis(feature) && !carried.IsEmpty()) {
        // The axis has a channel but its travel is not known, so there are no degrees to show. The
        // row still runs from -1 to 1, as a percentage.
        range = Around(1);
        row.unit = Unit::Percentage;
    }
    if (range.IsEmpty())
        return {};
    row.first = range.first;
    row.last = range.last;
    row.gradient = rule.gradient;
    if (const std::optional<Color> color = fixture.GetFeatureColour(feature))
        row.gradient = {black, *color};
    return row;
}

// A name from the fixture comes first, then the phrase of the table. Wheels and frosts take theirs
// from the lamp without a null test, so CanHave must offer these features to lamps alone.
void Deriver::Name(FeatureRow& row, const RowRule& rule, uint32_t index, bool isNumbered) const {
    const Feature feature = row.feature;
    if (feature == Feature::WheelSlot)
        row.label = lamp->Wheels[index]->Name;
    else if (feature == Feature::Frost)
        row.label = lamp->FrostNames[index];
    else if (feature == Feature::Dimmer && Carries(Feature::Red))
        row.label = Translator::Translate(U"ControlPane", U"White");
    else if (feature == Feature::EffectLevel && HasValve())
        row.label = Translator::Translate(U"ControlPane", U"Valve");
    if (!row.label.IsEmpty())
        return;
    row.label = rule.label.Translate();
    // Blades are numbered in any case, counted from 1: index 1 turns "Blade {0}" into "Blade 2".
    // Elsewhere the placeholder goes together with the space before it, so a phrase needs that
    // space to read well without a number.
    if (isNumbered || IsFeatureOfBlade(feature))
        row.label = String::FormatWithUnsigned(row.label, index + 1).ToString();
    else
        row.label.Replace(U" {0}", U"");
}

// Whatever their cells and emitters are.
std::vector<const ChannelFunction*> Deriver::FindCommands(const ChannelFunction& request) const {
    std::vector<const ChannelFunction*> found;
    std::ranges::copy_if(commands, std::back_inserter(found), [&](const ChannelFunction* command) {
        // A request without an attribute matches every attribute of the function; with one, both
        // must agree.
        return command->Function == request.Function &&
               (request.Attribute == FunctionAttribute::None ||
                command->Attribute == request.Attribute);
    });
    return found;
}

bool Deriver::Carries(Feature feature) const {
    return !FindCommands(GetChannelFunction(feature)).empty();
}

std::vector<FeatureRow::Target> Deriver::FindCells(Feature feature) const {
    ChannelFunction request = GetChannelFunction(feature);
    if (feature == Feature::Shutter)
        request.Attribute = FunctionAttribute::None;  // any of its steps
    // For other features and other fixtures, a channel on the second emitter gives no target.
    const bool takesSecondEmitter = lamp && IsFeatureOfEmitter(feature);
    const uint32_t cellCount = lamp ? std::min(lamp->CellCount, lamp->maxCellCount) : 1;
    // Two flags for each cell, one for each emitter. With 2 cells, a command for cells 1 to 2 on
    // emitter 1 sets flags 1 and 3, which become the targets {0, true} and {1, true}. Several
    // commands for the same cell merge into one target.
    std::vector<bool> isCarried(2 * cellCount);
    for (const ChannelFunction* command : FindCommands(request)) {
        // Commands count cells from 1 and may reach past the fixture, so both ends are limited. A
        // last cell of 10 on a lamp with 4 ends at 4, and a first cell of 0 starts at 1.
        const uint32_t last = std::min<uint32_t>(command->LastCell, cellCount);
        for (uint32_t cell = std::max<uint32_t>(command->FirstCell, 1); cell <= last; ++cell)
            isCarried[2 * (cell - 1) + command->Emitter] = true;
    }
    std::vector<FeatureRow::Target> targets;
    for (uint32_t i = 0; i < isCarried.size(); ++i) {
        const bool isSecond = i % 2;
        if (isCarried[i] && (!isSecond || takesSecondEmitter))
            targets.push_back({i / 2, isSecond});
    }
    return targets;
}

Range Deriver::GetCarriedRange(Feature feature, uint32_t index) const {
    const ChannelFunction request = GetChannelFunction(feature, index);
    if (request.Function == Model::RealTime::FunctionCode::None)
        return {};
    std::optional<Range> range;
    for (const ChannelFunction* command : FindCommands(request)) {
        // A request whose first cell is 0 is not tied to a number. Otherwise the command has to
        // span it: 1 to 4 holds a request for 2, while 3 to 4 does not.
        const bool holdsIndex =
            request.FirstCell == 0 ||
            (command->FirstCell <= request.FirstCell && request.LastCell <= command->LastCell);
        // Features of a cell skip this test, as FindCells has already chosen their cells and
        // emitters.
        if (!IsFeatureOfCell(feature) && (!holdsIndex || command->Emitter != 0))
            continue;
        // Channels may run backwards, so the ends are put in order first. The result spans all
        // matching commands: 0 to 0.5 and 0.8 to 1 give 0 to 1, with the gap between them
        // included.
        const auto [least, greatest] = std::minmax(command->ValueFrom, command->ValueTo);
        range = range ? Range{std::min(range->first, least), std::max(range->last, greatest)}
                      : Range{least, greatest};
    }
    return range.value_or(Range());
}

// Of what needs no channel; empty when the fixture lacks it.
Range Deriver::GetOwnRange(Feature feature, uint32_t index) const {
    // A mover of the other type gets 0 to 0, which is empty, so a rotator has no linear rows and
    // the other way round.
    const auto travel = [this](MotionFixture::Types type, float range) {
        return Range{0, mover->Type == type ? range : 0};
    };
    switch (feature) {
        case Feature::Pan:
        case Feature::Tilt:
        case Feature::Pitch:
            // Only says whether the axis can turn; the degrees go into the scale of the row.
            return Around(GetAxisRange(feature, index) > 0 ? 1 : 0);
        // Each light source has its own zoom. Optics whose two fields have the same angle give an
        // empty range and therefore no row.
        case Feature::ZoomAngle: {
            const LightingFixtureOptics* optics = lamp->GetActiveOptics(index);
            return optics ? Range{optics->MinField.GetMeanAngle(), optics->MaxField.GetMeanAngle()}
                          : Range();
        }
        case Feature::MotionX:
            return travel(MotionFixture::Types::Linear, mover->XRange);
        case Feature::MotionY:
            return travel(MotionFixture::Types::Linear, mover->YRange);
        case Feature::MotionZ:
            return travel(MotionFixture::Types::Linear, mover->ZRange);
        case Feature::MotionRotation:
            return travel(MotionFixture::Types::Rotator, mover->AlphaRange);
        // Reached for effects without a valve; the others have got their steps in MakeRow before.
        case Feature::EffectLevel:
            return {0, 1};
        default:
            return lamp ? GetManualRange(feature) : Range();
    }
}

// For lamps only. These features can be set by hand on the real fixture or belong to its light
// source, so they need no channel. BladeFirstEdge and BladeSecondEdge are not listed, so without
// channels they get no row.
Range Deriver::GetManualRange(Feature feature) const {
    const LightingFixtureOptics* optics = lamp->GetActiveOptics();
    const auto isOval = [](const auto& field) {
        return field.HorizontalAngle != field.VerticalAngle;
    };
    const auto projects = [this] { return HasSource(LightSourceKind::Video); };
    switch (feature) {
        case Feature::Iris:
            return FractionIf(lamp->InternalAccessory == LightingFixture::AccessoryTypes::Iris);
        case Feature::Focus:
            return FractionIf(lamp->IsManuallyFocusable);
        case Feature::BladeInsertion:
            return FractionIf(HasManualBlades());
        case Feature::BladeAngle:
            return Around(HasManualBlades() ? 45 : 0);
        case Feature::ShutterRotation:
            return Around(HasManualBlades() ? 180 : 0);
        case Feature::GoboRotation:
            return Around(lamp->SlotFrames->HasGobos() ? 180 : 0);
        // Turning a filament shows only in a beam that is not round. A field of 10 by 20 degrees
        // at either end of the zoom is enough to offer -90 to 90.
        case Feature::FilamentAngle:
            return Around(optics && (isOval(optics->MinField) || isOval(optics->MaxField)) ? 90
                                                                                           : 0);
        case Feature::MediaSegment1:
        case Feature::MediaSegment2:
            return FractionIf(HasSource(LightSourceKind::VideoPanel));
        case Feature::XScale:
        case Feature::YScale:
            return FractionIf(projects() || HasSource(LightSourceKind::VideoPanel));
        case Feature::XKeystone:
        case Feature::YKeystone:
            return Around(projects() ? 1 : 0);
        // Without a video source, without optics or with a shift range of 0 this is empty, and the
        // row is left out.
        case Feature::XShift:
            return Around(projects() && optics ? optics->HorizontalShiftRange : 0);
        case Feature::YShift:
            return Around(projects() && optics ? optics->VerticalShiftRange : 0);
        default:
            return {};
    }
}

// Degrees. That of the part which turns, as a mirror has none.
float Deriver::GetAxisRange(Feature feature, uint32_t index) const {
    using Axes = LightingFixturePart::Axes;
    const Axes axis = feature == Feature::Pan    ? Axes::Pan
                      : feature == Feature::Tilt ? Axes::Tilt
                                                 : Axes::Pitch;
    if (jet)
        return axis == Axes::Pan ? jet->PanRange : jet->TiltRange;
    // Parts count their axes from 1 and rows from 0, so index 0 looks for axis 1. The first part
    // that matches decides.
    for (const LightingFixturePart* part : lamp->Parts) {
        if (part->HostAxis == axis && part->HostAxisIndex == int32_t(index + 1))
            return part->HostAxisRange;
    }
    // The lamp's own ranges stand for the first head only. A second head without a matching part
    // has no known travel.
    if (index > 0)
        return 0;
    return axis == Axes::Pan    ? lamp->PanRange
           : axis == Axes::Tilt ? lamp->TiltRange
                                : lamp->PitchRange;
}

std::vector<FeatureRow::Step> Deriver::GetSteps(Feature feature, uint32_t index) const {
    const String closed = Translator::Translate(U"ControlPane", U"Closed");
    const String open = Translator::Translate(U"ControlPane", U"Open");
    if (feature == Feature::EffectLevel)
        return {{closed, 0}, {open, 1}};

    std::vector<FeatureRow::Step> steps;
    if (feature == Feature::WheelSlot) {
        if (const FrameList* slots = lamp->Wheels[index]->Slots.Get()) {
            // The size before the push is the number of the slot, so the values run 0, 1, 2 in the
            // order of the frames. A wheel without a list of slots leaves the steps empty and gets
            // no row.
            for (const FrameList::Frame* frame : slots->Frames)
                steps.push_back(DescribeFrame(*frame, uint32_t(steps.size())));
        }
        return steps;
    }
    // A step without a channel would go past the levels, and no other step could take it back.
    const auto addIfCarried = [&](FunctionAttribute command, const String& name, float value) {
        if (!FindCommands({GetChannelFunction(feature).Function, command}).empty())
            steps.push_back({name, value});
    };
    // The order here is the order along the slider. GetPosition finds a step by its value, so the
    // three values have to differ.
    addIfCarried(FunctionAttribute::Close, closed, shutterClosed);
    addIfCarried(FunctionAttribute::Open, open, shutterOpen);
    addIfCarried(FunctionAttribute::Strobe, Translator::Translate(U"ControlPane", U"Strobe"), 0);
    return steps;
}

bool Deriver::HasSource(LightSourceKind kind) const {
    return lamp->LightSources.Find(
        [kind](const LightingFixtureLightSource& source) { return source.Kind == kind; });
}

// One channel for any of the five turns setting by hand off for all of them. A lamp with a channel
// for the blade angle alone gets no row for insertion, as the blades are then driven from the
// desk. Barndoors count as blades.
bool Deriver::HasManualBlades() const {
    using enum Feature;
    constexpr Feature all[] = {BladeInsertion, BladeAngle, BladeFirstEdge, BladeSecondEdge,
                               ShutterRotation};
    const bool hasBlades = lamp->FramingShutters != LightingFixture::FramingShutterTypes::None;
    return (hasBlades || lamp->HasBarndoors()) &&
           std::ranges::none_of(all, [this](Feature feature) { return Carries(feature); });
}

}  // namespace

float FeatureRow::GetPosition(float value) const {
    // On -45 to 45 the value 0 lies at 0.5. It works for descending ranges too: 40 on 50 to 10
    // gives -10 / -40 = 0.25. Values outside end up at 0 or 1.
    if (steps.empty())
        return std::clamp((value - first) / (last - first), 0.0f, 1.0f);
    const auto nearest = std::ranges::min_element(
        steps, {}, [value](const Step& step) { return std::abs(step.value - value); });
    // The steps are spread evenly whatever their values are: the second of three lies at 0.5. If
    // two are equally near, the earlier one wins.
    return float(nearest - steps.begin()) / float(steps.size() - 1);
}

// The way back from GetPosition: 0.75 on -45 to 45 gives 22.5. With steps the result is the value
// of the nearest one, so it jumps.
float FeatureRow::GetValue(float position) const {
    return steps.empty() ? std::lerp(first, last, position) : GetStep(position).value;
}

const FeatureRow::Step& FeatureRow::GetStep(float position) const {
    // Needs at least one step and a position from 0 to 1, as nothing limits the index. With 4
    // steps, 0.4 gives 1.2 and so step 1; a half rounds up, so 0.25 with 3 steps also gives step
    // 1.
    return steps[std::lround(position * float(steps.size() - 1))];
}

FixtureFeatures DeriveFeatures(const Fixture& fixture) {
    const Deriver deriver(fixture);
    FixtureFeatures wells;
    for (const WellRule& rule : GetWellRules()) {
        // Wells without rows are dropped, so a fixture with nothing to set gives an empty list,
        // which ControlPane::Rebuild passes over.
        if (std::vector<FeatureRow> rows = deriver.MakeRows(rule); !rows.empty())
            wells.push_back({rule.icon, rule.title.Translate(), std::move(rows)});
    }
    return wells;
}

}  // namespace UI::Support
