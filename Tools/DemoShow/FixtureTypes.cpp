/*
 * Builds each type of fixture for the show, with its plot data, its optics and a single control
 * mode. A maker names the fixture first, since its symbol and mode take identifiers from that
 * name. Then come the parts, the light source that hangs on the last part, and the channels, which
 * read the cell count and the wheels. `Finish` puts the mode in a lamp and completes it. `Desk`
 * finds channels by name, so a channel renamed here must be renamed in the looks too.
 */
#include "DemoShow/FixtureTypes.h"

#include <cmath>

#include "Core/Types/Hash.h"
#include "DemoShow/Artwork.h"
#include "Model/Base/Drafting/PlotSymbol.h"
#include "Model/Base/Fixtures/FixtureController.h"
#include "Model/Base/Lighting/LightingFixturePart.h"
#include "Model/Base/Optics/LightingFixtureLightSource.h"
#include "Model/Base/Optics/LightingFixtureWheel.h"

namespace DemoShow {

using Core::Types::Uuid;
using Core::Types::XyyColor;
using Core::Types::Composite::Vector2f;
using Attribute = Model::RealTime::FunctionAttribute;
using Axes = LightingFixturePart::Axes;
using Code = Model::RealTime::FunctionCode;
using Command = FixtureControllerCommand;
using Frame = FrameList::Frame;
using Mode = FixtureControllerMode;
using Types = LightingFixture::Types;

namespace {

// The same in every build, so that snapshots of one fit the fixtures of the next.
Uuid GetIdentifier(const String& name) {
    // The identifier depends on the text alone, through a hash of 32 bits. Another spelling gives
    // another identifier, and records made under the old one no longer match.
    uint32_t hash = Core::Types::Hash::contentSeed;
    Core::Types::Hash::AddString(hash, name);
    return Uuid::CreateNameBased({}, hash);
}

struct Plate {
    String make, name;
    float watts, kilograms;
};

// The library identifier comes from the name without the make, so two plates must not share a
// name. `SetSymbol` and `SetMode` read what is set here and have to run later.
void Name(Fixture& fixture, const Plate& plate) {
    fixture.LibraryIdentifier = GetIdentifier(plate.name);
    fixture.Make.Edit() = plate.make;
    fixture.Name.Edit() = plate.name;
    fixture.Rating.Edit() = plate.watts;
    fixture.Weight.Edit() = plate.kilograms;
}

void SetMode(Fixture& fixture, Mode mode) {
    mode.Name = U"Standard";
    mode.LibraryIdentifier = GetIdentifier(fixture.FormatMakeAndName());
    fixture.AddController().AddMode(std::move(mode));
}

// The right half of an outline, from the front of the fixture to its back.
void SetSymbol(Fixture& fixture, const std::vector<Vector2f>& half) {
    PlotSymbol::Shape area;
    for (const Vector2f& point : half)
        area.Points.Append(point);
    // Walks back over the same points with x negated, so the left side runs from back to front. A
    // half of (0, 0.28), (0.2, -0.16) goes on with (-0.2, -0.16), (0, 0.28).
    for (auto point = half.rbegin(); point != half.rend(); ++point)
        area.Points.Append({-point->x, point->y});
    PlotSymbol::Shape outline{PlotSymbol::Shape::Types::Polyline, area.Points};
    // The polyline gets its first point again at the end, which closes it.
    outline.Points.Append(half.front());

    auto symbol = std::make_unique<PlotSymbol>(fixture.GetProject());
    symbol->Identifier = symbol->LibraryIdentifier = fixture.LibraryIdentifier;
    symbol->Name.Edit() = fixture.Name;
    symbol->SetShapes({area, outline});
    fixture.PlotSymbol.Set(std::move(symbol), false);
}

void SetBoxSymbol(Fixture& fixture, float width, float depth) {
    SetSymbol(fixture, {{width / 2, depth / 2}, {width / 2, -depth / 2}});
}

// Mechanics.

LightingFixturePart& AddPart(LightingFixture& lamp, const Housing& housing) {
    Project* const project = lamp.GetProject();
    auto body = std::make_unique<LightingFixtureBody>(project, housing);
    return *lamp.Parts.AddWithoutUndo(
        std::make_unique<LightingFixturePart>(project, std::move(body)));
}

// `size` holds width, length and height in x, y and z, so y feeds `BodyLength` and z feeds
// `BodyHeight`. `drop` lowers the origin along y.
Housing MakeHousing(HousingType type, const Vector3f& size, float aperture = 0, float drop = 0) {
    return {.Origin = {0, -drop, 0},
            .BodyModel = type,
            .BodyWidth = size.x,
            .BodyHeight = size.z,
            .BodyLength = size.y,
            .BodyApertureWidth = aperture};
}

// Hangs the part on the one added just before and lets it turn about its own origin. The ranges
// and times are copied from the lamp, which must have them already.
void AddTurningPart(LightingFixture& lamp, const Housing& housing, Axes axis) {
    const bool pans = axis == Axes::Pan;
    LightingFixturePart& part = AddPart(lamp, housing);
    // The new part is already counted, so its own index is the count less 1 and its host's the
    // count less 2: the head, at 2, hangs on the yoke, at 1.
    part.HostPartIndex = int32_t(lamp.Parts.GetCount()) - 2;
    part.HostAxis = axis;
    part.HostAxisIndex = 1;
    part.HostAxisOrigin = housing.Origin;
    part.HostAxisDirection = pans ? -yAxis : xAxis;
    part.HostAxisRange = pans ? lamp.PanRange : lamp.TiltRange;
    part.HostAxisMinTime = pans ? lamp.PanMinTime : lamp.TiltMinTime;
}

// A base, and a yoke that is wide and long enough for the head to turn in it.
std::unique_ptr<LightingFixture> MakeMovingHead(Project& project, const Plate& plate,
                                                HousingType head, float diameter, float length,
                                                float lens) {
    constexpr float baseHeight = 0.11f, armWidth = 0.14f, armThickness = 0.05f;
    // At the end of its range the front corner of the head passes the bar between the arms.
    const float reach = (2 * length / 3 + diameter / 2) * std::cos(45 * radiansPerDegree);
    // For a head 0.56 long and 0.3 across, `reach` is (0.373 + 0.15) * 0.707 = 0.37, and the arm
    // 0.05 + 0.37 + 0.07 = 0.49 long. The tilt axis then lies at a drop of 0.11 + 0.49 - 0.07 =
    // 0.53.
    const float armLength = armThickness + reach + armWidth / 2;
    auto lamp = std::make_unique<LightingFixture>(&project, Types::MovingHead);
    Name(*lamp, plate);
    lamp->PanRange = 540;
    lamp->PanMinTime = 2.4f;
    // This is 135 degrees to each side, which ends 45 degrees short of straight back. The cosine
    // in `reach` is of that angle, so the two must change together.
    lamp->TiltRange = 270;
    lamp->TiltMinTime = 1.3f;
    // Base, yoke and head have to be added in this order, since each turning part takes the one
    // before as its host.
    AddPart(*lamp, MakeHousing(HousingType::Base, {diameter + 0.1f, baseHeight, diameter}));
    AddTurningPart(*lamp,
                   MakeHousing(HousingType::Yoke, {armThickness, armLength, armWidth},
                               diameter + 0.03f, baseHeight),
                   Axes::Pan);
    AddTurningPart(*lamp,
                   MakeHousing(head, {diameter, length, diameter}, lens,
                               baseHeight + armLength - armWidth / 2),
                   Axes::Tilt);
    return lamp;
}

std::unique_ptr<LightingFixture> MakeFixedLamp(Project& project, const Plate& plate,
                                               const Housing& housing) {
    auto lamp = std::make_unique<LightingFixture>(&project, Types::Conventional);
    Name(*lamp, plate);
    AddPart(*lamp, housing);
    return lamp;
}

// Light.

struct Engine {
    ApertureType face;
    float kelvin, lumen;
    // Equal angles mean a fixed beam, for which `AddEngine` takes no light away.
    float narrowAngle, wideAngle;
    Vector2f cellSize;
    uint32_t cellCount = 1;  // in a row
    float cellPitch = 0;
};

LightingFixtureLightSource& AddEngine(LightingFixture& lamp, const Engine& engine) {
    Project* const project = lamp.GetProject();
    auto& source =
        *lamp.LightSources.AddWithoutUndo(std::make_unique<LightingFixtureLightSource>(project));
    source.Kind = LightSourceKind::Light;
    // The last part is the head of a moving lamp or the only body of a fixed one, so the parts
    // must be there before the light.
    source.HostPartIndex = int32_t(lamp.Parts.GetCount()) - 1;
    source.ApertureType = engine.face;
    source.WhiteColor = XyyColor::FromTemperature(engine.kelvin);
    lamp.CellCount = engine.cellCount;
    for (uint32_t i = 0; i < engine.cellCount; ++i) {
        // Centres the row on x = 0: eight cells at a pitch of 0.145 run from -3.5 * 0.145 =
        // -0.5075 to 0.5075. Their numbers begin at 1, as in the channel commands.
        const float x = (float(i) - float(engine.cellCount - 1) / 2) * engine.cellPitch;
        source.Apertures.Append({int32_t(i + 1), {x, 0}, engine.cellSize.x, engine.cellSize.y});
    }
    auto& optics = *source.Optics.AddWithoutUndo(std::make_unique<LightingFixtureOptics>(project));
    // A zoom loses light at its narrow end.
    const float narrowLumen = engine.lumen * (engine.narrowAngle < engine.wideAngle ? 0.6f : 1);
    // The spot, with 24000 lumen from 5 to 45 degrees, keeps 0.6 of them, 14400, at 5 degrees.
    optics.MinField = {engine.narrowAngle, engine.narrowAngle, narrowLumen, nullptr};
    optics.MaxField = {engine.wideAngle, engine.wideAngle, engine.lumen, nullptr};
    source.InitializeActiveOptics(0);
    return source;
}

void UseColoredLeds(LightingFixtureLightSource& source) {
    // Each color is its x and y chromaticity and then its luminance. The luminances 0.22, 0.70 and
    // 0.08 add up to 1, so changing one means changing another to keep that sum.
    source.RedColor = {{0.70f, 0.30f}, 0.22f};
    source.GreenColor = {{0.17f, 0.72f}, 0.70f};
    source.BlueColor = {{0.15f, 0.035f}, 0.08f};
}

Frame& AddFrame(FrameList& list) {
    return *list.Frames.AddWithoutUndo(std::make_unique<Frame>(list.GetProject()));
}

void AddFilter(FrameList& list, const String& name, Color color) {
    auto filter = std::make_unique<Filter>(list.GetProject());
    filter->Name.Edit() = name;
    filter->Color.Edit() = FilterColor::FromSrgb(color);
    AddFrame(list).Filter.Set(std::move(filter), false);
}

// Gives a gobo with no more than a name; the caller adds its image or, for a prism, its type and
// segments.
Gobo& AddGobo(FrameList& list, const String& name) {
    auto gobo = std::make_unique<Gobo>(list.GetProject());
    gobo->Identifier = GetIdentifier(name);
    gobo->Name.Edit() = name;
    return *AddFrame(list).Gobo.Set(std::move(gobo), false);
}

// Its first slot is open.
FrameList& AddWheel(LightingFixture& lamp, const String& name) {
    auto& wheel =
        *lamp.Wheels.AddWithoutUndo(std::make_unique<LightingFixtureWheel>(lamp.GetProject()));
    wheel.Name = name;
    wheel.MinFrameTime = 0.8f;
    wheel.MaxFrameTime = 60;
    FrameList& slots =
        *wheel.Slots.Set(std::make_unique<FrameList>(lamp.GetProject(), false), false);
    slots.Identifier = slots.OriginalIdentifier = GetIdentifier(name);
    slots.Name.Edit() = name;
    // An empty frame, with neither filter nor gobo. Level 0 falls on it, so a wheel whose channel
    // nobody sets stays open.
    AddFrame(slots);
    return slots;
}

// Channels.

Command MakeRange(Code code, Attribute attribute, uint16_t number, std::array<uint16_t, 2> levels,
                  std::array<float, 2> values = {}) {
    // `number` is a wheel for the wheel and rotation functions and a cell for the others, both
    // from 1. Without `values` both ends are 0, which suits commands that only choose a kind or a
    // state.
    return {.Function = code,
            .Attribute = attribute,
            .FirstCell = number,
            .LastCell = number,
            .DmxFrom = levels[0],
            .DmxTo = levels[1],
            .ValueFrom = values[0],
            .ValueTo = values[1]};
}

// Stretches a command from its first cell to the lamp's last one, so `AddEngine` must have set the
// count before.
Command ForAllCells(Command command, const LightingFixture& lamp) {
    command.LastCell = uint16_t(lamp.CellCount);
    return command;
}

// Each pair is two channels of the same name, coarse and then fine, so these fill the first four.
// `Desk` tells them apart by its `cell` argument.
Mode BeginWithPanAndTilt() {
    Mode mode;
    mode.AddChannelPair(U"Pan", Feature::Pan);
    mode.AddChannelPair(U"Tilt", Feature::Tilt);
    return mode;
}

void AddShutter(Mode& mode, LightingFixture& lamp) {
    lamp.MaxStrobeFrequency = 20;
    lamp.MinStrobeDuration = 0.025f;
    lamp.MaxStrobeDuration = 0.06f;
    // Level 0 lies in the open range, so a look that never touches the shutter still gets light.
    // From 64 on, three commands share the levels: one turns strobing on, the others set its
    // frequency and flash length.
    mode.AddChannel(U"Shutter",
                    {MakeRange(Code::Shutter, Attribute::Open, 1, {0, 31}),
                     MakeRange(Code::Shutter, Attribute::Close, 1, {32, 63}),
                     MakeRange(Code::Shutter, Attribute::Strobe, 1, {64, 255}),
                     MakeRange(Code::StrobeFrequency, Attribute::Strobe, 1, {64, 255}, {0, 1}),
                     // Long flashes would leave no dark between fast ones.
                     MakeRange(Code::FlashDuration, Attribute::Strobe, 1, {64, 255}, {1, 0})});
}

// These two are for the wheel that was added last.
void AddSlotChannel(Mode& mode, const LightingFixture& lamp) {
    // Wheels are numbered from 1, so the count is also the number of the last one. Its slots must
    // be filled before this call, as each frame gets its levels here.
    const auto number = uint16_t(lamp.Wheels.GetCount());
    const LightingFixtureWheel& wheel = *lamp.Wheels[number - 1];
    std::vector commands{MakeRange(Code::WheelKind, Attribute::Position, number, {0, 255})};
    // Slot 4, the fifth frame, gets levels 40 to 49 and the value 5. At ten levels each, 25 slots
    // fit into a channel; a 26th would end at 259.
    for (uint32_t slot = 0; slot < wheel.Slots->Frames.GetCount(); ++slot) {
        const auto first = uint16_t(slot * levelsPerSlot),
                   last = uint16_t(first + levelsPerSlot - 1);
        const auto value = float(slot + 1);
        commands.push_back(
            MakeRange(Code::WheelSlot, Attribute::Position, number, {first, last}, {value, value}));
    }
    mode.AddChannel(wheel.Name, commands);
}

// The lower half holds the wheel at an angle, from 0 to 360 over levels 0 to 127. From 128 on it
// turns forward at a speed from 0 to 1; level 183 gives 55 / 127, about 0.43.
void AddRotationChannel(Mode& mode, const LightingFixture& lamp, const String& name) {
    constexpr std::array<uint16_t, 2> indexing{0, firstSpinLevel - 1},
        spinning{firstSpinLevel, 255};
    const auto number = uint16_t(lamp.Wheels.GetCount());
    mode.AddChannel(
        name, {MakeRange(Code::RotationKind, Attribute::Position, number, indexing),
               MakeRange(Code::RotationSpeed, Attribute::Position, number, indexing, {1, 1}),
               MakeRange(Code::RotationAngle, Attribute::Position, number, indexing, {0, 360}),
               MakeRange(Code::RotationKind, Attribute::Spin, number, spinning),
               MakeRange(Code::RotationDirection, Attribute::Forward, number, spinning),
               MakeRange(Code::RotationSpeed, Attribute::Spin, number, spinning, {0, 1})});
}

// Each wheel gets its slots and its channels before the next `AddWheel`, since the channel
// functions work on the last wheel.
void AddSpotWheels(Mode& mode, LightingFixture& lamp) {
    FrameList& colours = AddWheel(lamp, U"Colour");
    AddFilter(colours, U"Red", {255, 20, 10});
    AddFilter(colours, U"Amber", {255, 150, 20});
    AddFilter(colours, U"Green", {30, 255, 70});
    AddFilter(colours, U"Sky", {60, 190, 255});
    AddFilter(colours, U"Blue", {20, 60, 255});
    AddFilter(colours, U"Pink", {255, 70, 190});
    AddSlotChannel(mode, lamp);

    FrameList& gobos = AddWheel(lamp, U"Gobo");
    // The open slot is 0, so the first picture is slot 1. The looks choose gobos by this order.
    for (const GoboPicture& picture : GetGoboPictures())
        AddGobo(gobos, picture.Name).Image.Edit() =
            ImageStoredImage::Create(picture.Image, lamp.GetProject()->GetImageStore());
    AddSlotChannel(mode, lamp);
    AddRotationChannel(mode, lamp, U"Gobo rotation");

    Gobo& prism = AddGobo(AddWheel(lamp, U"Prism"), U"Three facets");
    prism.Type.Edit() = Gobo::Types::ThreeFacets;
    // The segments are made from the type, so the type is set first.
    prism.Segments.Edit() = Gobo::CreateBuiltInSegments(prism.Type);
    AddSlotChannel(mode, lamp);
    AddRotationChannel(mode, lamp, U"Prism rotation");
}

// The names are the same for each cell and `FindChannel` counts them, so cells must be added in
// rising order.
void AddRgbChannels(Mode& mode, uint32_t cell = 0) {
    mode.AddChannel(U"Red", Feature::Red, cell);
    mode.AddChannel(U"Green", Feature::Green, cell);
    mode.AddChannel(U"Blue", Feature::Blue, cell);
}

Mode MakeSingleChannel(const String& name, const Command& command) {
    Mode mode;
    mode.AddChannel(name, {command});
    return mode;
}

// One channel dims all cells together. Call it after `AddEngine`, or the command would cover the
// wrong number of cells.
Mode MakeDimmerMode(const LightingFixture& lamp) {
    return MakeSingleChannel(U"Dimmer",
                             ForAllCells(MakeCommand(Feature::Dimmer, 0, {0, 255}, {0, 1}), lamp));
}

// Takes the lamp over and hands it back complete, so parts, source and wheels are all added
// before. `SetMode` goes first, so that the lamp has its mode when `Complete` runs.
std::unique_ptr<LightingFixture> Finish(std::unique_ptr<LightingFixture> lamp, Mode mode) {
    SetMode(*lamp, std::move(mode));
    lamp->Complete();
    return lamp;
}

std::unique_ptr<EffectFixture> MakeJet(Project& project, EffectFixture::EffectKinds kind,
                                       const Plate& plate, float height, float diameter) {
    auto jet = std::make_unique<EffectFixture>(&project, kind);
    Name(*jet, plate);
    jet->Height.Edit() = height;
    jet->Diameter.Edit() = diameter;
    // Fire gets a triangle with its tip to the front, water a diamond. A point at x = 0 is its own
    // mirror image, so it simply appears twice.
    if (kind == EffectFixture::EffectKinds::Fire)
        SetSymbol(*jet, {{0, 0.28f}, {0.2f, -0.16f}});
    else
        SetSymbol(*jet, {{0, 0.2f}, {0.2f, 0}, {0, -0.2f}});
    SetMode(*jet,
            MakeSingleChannel(U"Level", MakeCommand(Feature::EffectLevel, 0, {0, 255}, {0, 1})));
    return jet;
}

}  // namespace

std::unique_ptr<LightingFixture> MakeSpot(Project& project) {
    auto lamp = MakeMovingHead(project, {U"Halvard", U"Kestrel 700 Profile", 750, 29},
                               HousingType::SpotHead, 0.3f, 0.56f, 0.15f);
    AddEngine(*lamp, {ApertureType::Profile, 6800, 24'000, 5, 45, {0.15f, 0}});
    lamp->FramingShutters = LightingFixture::FramingShutterTypes::Manual;
    SetSymbol(*lamp, {{0.1f, 0.34f}, {0.22f, 0.1f}, {0.22f, -0.16f}, {0.14f, -0.24f}});

    Mode mode = BeginWithPanAndTilt();
    mode.AddChannel(U"Dimmer", Feature::Dimmer);
    AddShutter(mode, *lamp);
    // `SetColor` takes this channel as the sign of a lamp that mixes with flags, and feeds it the
    // complement of red.
    mode.AddChannel(U"Cyan", Feature::CyanFlag);
    mode.AddChannel(U"Magenta", Feature::MagentaFlag);
    mode.AddChannel(U"Yellow", Feature::YellowFlag);
    AddSpotWheels(mode, *lamp);
    mode.AddChannel(U"Iris", Feature::Iris);
    mode.AddChannel(U"Zoom", Feature::Zoom);
    // Runs backwards: level 0 is a focus of 1 and level 255 a focus of 0, so an untouched channel
    // leaves the value at 1.
    mode.AddChannel(U"Defocus", {MakeCommand(Feature::Focus, 0, {0, 255}, {1, 0})});
    mode.AddChannel(U"Frost", Feature::Frost);
    for (int32_t blade = 0; blade < 4; ++blade)
        mode.AddChannel(Number(U"Blade {0}", blade + 1), Feature::BladeInsertion, blade);
    return Finish(std::move(lamp), mode);
}

std::unique_ptr<LightingFixture> MakeWash(Project& project) {
    auto lamp = MakeMovingHead(project, {U"Halvard", U"Plover 19 Wash", 600, 17},
                               HousingType::WashHead, 0.33f, 0.3f, 0.27f);
    UseColoredLeds(AddEngine(*lamp, {ApertureType::RoundLed, 6500, 11'000, 9, 50, {0.27f, 0}}));
    SetSymbol(*lamp, {{0.19f, 0.22f}, {0.23f, 0.05f}, {0.2f, -0.12f}, {0.1f, -0.22f}});

    Mode mode = BeginWithPanAndTilt();
    // The channel named Dimmer works `Intensity` here, while the white has `Feature::Dimmer`. The
    // looks go by the name, so spots and washes take the same calls.
    mode.AddChannel(U"Dimmer", Feature::Intensity);
    AddShutter(mode, *lamp);
    AddRgbChannels(mode);
    mode.AddChannel(U"White", Feature::Dimmer);
    mode.AddChannel(U"Zoom", Feature::Zoom);
    return Finish(std::move(lamp), mode);
}

std::unique_ptr<LightingFixture> MakeProfile(Project& project, const String& gel, Color gelColor) {
    auto lamp = MakeFixedLamp(project, {U"Corvane", U"Ellipse 14°", 750, 8},
                              MakeHousing(HousingType::Ellipsoidal, {0.22f, 0.62f, 0.22f}, 0.15f));
    // Both angles are 14, so there is no zoom, and the full 11500 lumen stay.
    AddEngine(*lamp, {ApertureType::Profile, 3200, 11'500, 14, 14, {0.15f, 0}}).LampTechnology =
        LampTechnology::Incandescent;
    lamp->HasFilterSlot = lamp->HasGoboSlot = lamp->IsManuallyFocusable = true;
    lamp->FramingShutters = LightingFixture::FramingShutterTypes::Manual;
    lamp->Focus = 0.6f;
    AddFilter(*lamp->SlotFrames.Get(), gel, gelColor);
    SetSymbol(*lamp,
              {{0.1f, 0.36f}, {0.1f, 0.05f}, {0.15f, -0.02f}, {0.15f, -0.18f}, {0.06f, -0.28f}});
    const Mode mode = MakeDimmerMode(*lamp);
    return Finish(std::move(lamp), mode);
}

std::unique_ptr<LightingFixture> MakeBar(Project& project) {
    auto lamp = MakeFixedLamp(project, {U"Tessel", U"Line 8", 240, 7},
                              MakeHousing(HousingType::Box, {1.2f, 0.12f, 0.13f}, 1.16f));
    UseColoredLeds(
        AddEngine(*lamp, {ApertureType::RoundLed, 6500, 5200, 28, 28, {0.09f, 0}, 8, 0.145f}));
    SetBoxSymbol(*lamp, 1.2f, 0.2f);
    Mode mode;
    // Three channels for each of eight cells, 24 in all, with no dimmer: brightness is in the
    // colors. The red of cell 2 has the offset 2 * 3 = 6.
    for (uint32_t cell = 0; cell < lamp->CellCount; ++cell)
        AddRgbChannels(mode, cell);
    return Finish(std::move(lamp), mode);
}

std::unique_ptr<LightingFixture> MakeBlinder(Project& project) {
    auto lamp = MakeFixedLamp(project, {U"Corvane", U"Duo 1300", 1300, 4},
                              MakeHousing(HousingType::Box, {0.42f, 0.14f, 0.21f}, 0.38f));
    // Two cells, at x = -0.1 and 0.1, which share one dimmer.
    AddEngine(*lamp, {ApertureType::Par, 3000, 20'000, 50, 50, {0.16f, 0}, 2, 0.2f})
        .LampTechnology = LampTechnology::Incandescent;
    SetBoxSymbol(*lamp, 0.45f, 0.25f);
    const Mode mode = MakeDimmerMode(*lamp);
    return Finish(std::move(lamp), mode);
}

std::unique_ptr<LightingFixture> MakeStrobe(Project& project) {
    auto lamp = MakeFixedLamp(project, {U"Tessel", U"Flare 900", 900, 8},
                              MakeHousing(HousingType::Box, {0.46f, 0.14f, 0.2f}, 0.4f));
    AddEngine(*lamp, {ApertureType::SymmetricFlood, 6500, 60'000, 110, 110, {0.4f, 0.1f}});
    SetSymbol(*lamp, {{0.25f, 0.12f}, {0.17f, -0.12f}});
    Mode mode = MakeDimmerMode(*lamp);
    AddShutter(mode, *lamp);
    return Finish(std::move(lamp), mode);
}

std::unique_ptr<LightingFixture> MakeLaser(Project& project) {
    auto lamp = MakeFixedLamp(project, {U"Tessel", U"Ray 6", 300, 12},
                              MakeHousing(HousingType::Box, {0.26f, 0.36f, 0.18f}, 0.04f));
    // `AddEngine` makes an ordinary light, so the kind is changed afterwards.
    AddEngine(*lamp, {ApertureType::Projector, 6500, 1400, 60, 60, {0.01f, 0.01f}}).Kind =
        LightSourceKind::Laser;
    SetSymbol(*lamp, {{0.03f, 0.26f}, {0.15f, 0.15f}, {0.15f, -0.2f}});
    const Mode mode = MakeDimmerMode(*lamp);
    return Finish(std::move(lamp), mode);
}

std::unique_ptr<EffectFixture> MakeFlame(Project& project) {
    return MakeJet(project, EffectFixture::EffectKinds::Fire, {U"Emberwell", U"Torch 3", 150, 14},
                   3, 0.12f);
}

std::unique_ptr<EffectFixture> MakeFountain(Project& project) {
    return MakeJet(project, EffectFixture::EffectKinds::Water, {U"Emberwell", U"Spring 4", 400, 22},
                   4, 0.03f);
}

std::unique_ptr<MotionFixture> MakeHoist(Project& project) {
    auto hoist = std::make_unique<MotionFixture>(&project, MotionFixture::Types::Linear);
    Name(*hoist, {U"Spanwell", U"Lift 1000", 1500, 60});
    // Only y has a range, and it is negative, so the hoist travels downwards.
    hoist->XRange.Edit() = hoist->ZRange.Edit() = 0;
    hoist->YRange.Edit() = -2.5f;
    Mode mode;
    // One channel would move in steps of 2.5 / 255, about 0.01; the pair makes them some 250 times
    // finer.
    mode.AddChannelPair(U"Drop", Feature::MotionY);
    SetMode(*hoist, mode);
    return hoist;
}

}  // namespace DemoShow
