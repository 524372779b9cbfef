/*
 * Plays each look of the show and stores the resulting levels as a snapshot. A look is a function
 * that, for a time `t`, describes beams, bars, screen and ring through a `Cue`, which turns them
 * into channel levels on a `Desk`. `RecordLooks` brings the rig to the start of a look with
 * `Prepare`, then calls `Play` for its frames in order. The order matters, because the position of
 * the heads and the ring carries over from one frame to the next.
 */
#include "DemoShow/Looks.h"

#include <cmath>
#include <functional>

#include "DemoShow/Desk.h"
#include "Model/Base/Fixtures/FixtureController.h"

namespace DemoShow {

namespace {

constexpr uint32_t framesPerSecond = 25;
constexpr float fullTurn = 360 * radiansPerDegree;

constexpr Vector3f white{1, 1, 1}, ice{0.35f, 0.85f, 1}, teal{0, 1, 0.7f}, blue{0.03f, 0.3f, 1};
constexpr Vector3f violet{0.5f, 0, 1}, pink{1, 0.05f, 0.6f}, red{1, 0.03f, 0},
    amber{1, 0.45f, 0.03f};

// Each value is a slot of the gobo wheel, so the order must follow `GetGoboPictures`, with the
// open slot first.
enum Gobos : uint8_t { open, dots, rays, leaves, ring };

Vector3f Mix(const Vector3f& a, const Vector3f& b, float share) {
    return a + (b - a) * share;
}

// From -1 to 1, once in a turn.
float Wave(float turns) {
    return std::sin(turns * fullTurn);
}

// From 0 to 1 and back.
float Swell(float turns) {
    return (1 - std::cos(turns * fullTurn)) / 2;
}

// One moment of a look. Functions over a row are given where in it a lamp is, from -1 to 1.
class Cue {
public:
    struct Beam {
        float dimmer;
        Vector3f color;
        float zoom;  // 1 is narrow
        Vector3f target;
        Gobos gobo = open;
        bool prism = false;
    };

    Cue(Desk& desk, const Rig& rig) : desk(desk), rig(rig) {}

    void Point(const Rig::Lamps& row, const std::function<Beam(float)>& getBeam) const {
        for (size_t i = 0; i < row.size(); ++i) {
            const Beam beam = getBeam(Spread(i, row.size()));
            LightingFixture& lamp = *row[i];
            desk.Set(lamp, U"Dimmer", beam.dimmer);
            desk.SetColor(lamp, beam.color);
            desk.Set(lamp, U"Zoom", beam.zoom);
            desk.Aim(lamp, beam.target);
            // Washes have no wheels and none of the channels below; asking for one would fail the
            // assert in `SetLevel`.
            if (lamp.Wheels.IsEmpty())
                continue;
            // This is the first level of the slot: `leaves`, at 3, gives 30. A gobo turns at 128 +
            // 55 = 183; without one the channel rests at 0.
            desk.SetLevel(lamp, U"Gobo", uint8_t(beam.gobo * levelsPerSlot));
            desk.SetLevel(lamp, U"Gobo rotation", beam.gobo != open ? firstSpinLevel + 55 : 0);
            desk.SetLevel(lamp, U"Prism", beam.prism ? levelsPerSlot : 0);
            desk.SetLevel(lamp, U"Prism rotation", beam.prism ? firstSpinLevel + 40 : 0);
        }
    }

    template <typename Row>
    void Set(const Row& row, const String& channel, float value) const {
        for (const Fixture* fixture : row)
            desk.Set(*fixture, channel, value);
    }

    void PaintBars(const std::function<Vector3f(float x)>& getColor) const {
        // Treats the bars as one row of cells: with eight in a bar, 13 is cell 5 of bar 1. The
        // first bar's count stands for all, so the bars have to be alike.
        const size_t cells = rig.Bars[0]->CellCount, count = cells * rig.Bars.size();
        for (size_t i = 0; i < count; ++i)
            desk.SetColor(*rig.Bars[i / cells], getColor(Spread(i, count)), i % cells);
    }

    // The top is at y = -1.
    void PaintScreen(const std::function<Vector3f(float x, float y)>& getColor) const {
        const TextureGenerator& screen = *rig.Screen;
        for (int row = 0; row < screen.Rows; ++row) {
            for (int column = 0; column < screen.Columns; ++column)
                desk.SetPixel(screen, column, row,
                              getColor(Spread(column, screen.Columns), Spread(row, screen.Rows)));
        }
    }

    void LowerRing(float share) const {
        // Splits 16 bits into a coarse and a fine byte: 0.7 gives 45874, sent as 179 and 50.
        // `share` must stay from 0 to 1, as nothing clamps it here.
        const auto level = uint16_t(share * UINT16_MAX);
        desk.SetLevel(*rig.Hoist, U"Drop", uint8_t(level >> 8), 0);
        desk.SetLevel(*rig.Hoist, U"Drop", uint8_t(level), 1);
    }

    Desk& desk;
    const Rig& rig;
};

using Beam = Cue::Beam;

Vector3f OnRing(float x, float radius, float height) {
    // The two ends of a row lie 45 degrees apart across the gap, so eight lamps would share the
    // circle evenly.
    const float angle = 157.5f * radiansPerDegree * x;
    return {radius * std::sin(angle), height, ringCentre.z + radius * std::cos(angle)};
}

// `t` runs from 0 to 1, and all ends as it began.
void NorthernLights(const Cue& cue, float t) {
    // `t` enters `Wave` and `Swell` with whole factors throughout, so each is back at its start
    // when `t` is 1; a factor of 2.5 would make the loop jump.
    const float warmth = Swell(t);
    const Vector3f lead = Mix(ice, amber, warmth), ground = Mix(blue, red, warmth * warmth);
    const Vector3f accent = Mix(pink, violet, warmth);
    cue.Point(cue.rig.BackSpots, [&](float x) {
        const float reach = 1 - Swell(2 * t);
        const Vector3f target{x * (3.5f + 5.5f * reach) + 2 * Wave(4 * t), stageHeight,
                              3 + 3 * Wave(4 * t + std::abs(x) / 2)};
        return Beam{0.6f, lead, 0.98f - 0.25f * warmth, target, t > 0.3f && t < 0.7f ? rays : open};
    });
    cue.Point(cue.rig.FloorSpots, [&](float x) {
        // At `t` = 0 the row fans out to 12.5 * x; a sixth of the loop later it is at -7.5 * x,
        // and the beams cross.
        return Beam{1,
                    accent,
                    0.97f,
                    {x * (2.5f + 10 * Wave(3 * t + 0.25f)), 12, 1 + 3 * Wave(6 * t + x / 3)}};
    });
    cue.Point(cue.rig.RingWashes, [&](float x) {
        return Beam{1, Mix(teal, ground, 0.4f), 1,
                    OnRing(x, 2.6f + 2.2f * Wave(2 * t), stageHeight)};
    });
    cue.Point(cue.rig.SideWashes, [&](float x) {
        return Beam{1, ground, 0.45f, {3 * x, stageHeight, 0}};
    });
    cue.LowerRing(0.6f * warmth);
    cue.Set(cue.rig.FrontLight, U"Dimmer", 0.5f);
    cue.PaintBars([&](float x) { return Mix(ground, accent, Swell(std::abs(x) - 4 * t)); });
    cue.PaintScreen([&](float x, float y) {
        // `veil` is the distance from a moving curve. The exponential is 1 on the curve and 0.37
        // at a distance of 0.5, which draws a soft band on a darker ground.
        const float veil = y - 0.45f * Wave(0.55f * x + 3 * t) - 0.15f * Wave(1.3f * x - 5 * t);
        return Mix(ground * 0.35f, Mix(teal, amber, warmth), std::exp(-4 * veil * veil));
    });
}

void Ballad(const Cue& cue, float) {
    cue.Point(cue.rig.BackSpots, [](float x) {
        return Beam{0.8f, white, 0.55f, {4.5f * x, stageHeight, 1.5f}, leaves};
    });
    cue.Point(cue.rig.RingWashes, [](float) { return Beam{0.5f, amber, 1, {0, stageHeight, 2}}; });
    cue.Point(cue.rig.SideWashes, [](float x) {
        return Beam{0.8f, blue, 0.2f, {4 * x, stageHeight, -1}};
    });
    cue.LowerRing(0.7f);
    // Takes the third and fourth front lights, so the row needs at least four; the others stay at
    // 0.
    cue.Set(std::span(cue.rig.FrontLight).subspan(2, 2), U"Dimmer", 0.55f);
    cue.Set(cue.rig.Fountains, U"Level", 1);
    cue.PaintBars([](float) { return blue * 0.6f; });
    cue.PaintScreen([](float, float y) { return Mix(blue * 0.15f, violet * 0.5f, (y + 1) / 2); });
}

void Furnace(const Cue& cue, float) {
    cue.Point(cue.rig.BackSpots, [](float x) {
        return Beam{1, amber, 0.85f, {-5 * x, stageHeight, 4}, dots, true};
    });
    cue.Point(cue.rig.FloorSpots, [](float x) { return Beam{1, red, 0.85f, {12 * x, 12, 0}}; });
    cue.Point(cue.rig.RingWashes, [](float x) {
        return Beam{1, red, 0.5f, OnRing(x, 4, stageHeight)};
    });
    cue.Set(cue.rig.FrontLight, U"Dimmer", 0.45f);
    cue.Set(cue.rig.Blinders, U"Dimmer", 0.2f);
    cue.Set(cue.rig.Flames, U"Level", 1);
    cue.PaintBars([](float x) { return Mix(amber, red, std::abs(x)); });
    // Amber is strongest at the middle of the bottom edge, where x = 0 and y = 1; at the middle of
    // the top its share is exp(-4), about 0.02.
    cue.PaintScreen([](float x, float y) {
        return Mix(red * 0.3f, amber, std::exp(-2 * x * x - (y - 1) * (y - 1)));
    });
}

void LaserRoof(const Cue& cue, float) {
    cue.Point(cue.rig.FloorSpots, [](float x) {
        return Beam{1, blue, 0.85f, {-7 * x, 12, -1}, ring};
    });
    cue.Point(cue.rig.RingWashes, [](float x) {
        return Beam{1, violet, 1, OnRing(x, ringRadius, stageHeight)};
    });
    cue.Set(cue.rig.Lasers, U"Dimmer", 1);
    // The argument runs from -4 to 4, eight turns, which gives eight bright bands. Nothing paints
    // the screen in this look, so its levels stay at 0.
    cue.PaintBars([](float x) { return teal * (0.3f * Swell(4 * x)); });
}

void Finale(const Cue& cue, float) {
    cue.Point(cue.rig.BackSpots, [](float x) {
        return Beam{0.45f, white, 0.98f, {13 * x, 0, 11}};
    });
    cue.Point(cue.rig.FloorSpots, [](float x) {
        return Beam{1, ice, 0.95f, {-9 * x, 12, 4}, open, true};
    });
    cue.Point(cue.rig.RingWashes, [](float x) {
        return Beam{1, amber, 0.9f, OnRing(x, 7, stageHeight)};
    });
    cue.Point(cue.rig.SideWashes, [](float x) {
        return Beam{1, pink, 0.5f, {2 * x, stageHeight, 1}};
    });
    cue.Set(cue.rig.FrontLight, U"Dimmer", 0.6f);
    cue.Set(cue.rig.Blinders, U"Dimmer", 0.25f);
    cue.Set(cue.rig.Strobes, U"Dimmer", 0.15f);
    // This is level 79, just 15 of 191 steps into the strobe range.
    cue.Set(cue.rig.Strobes, U"Shutter", 0.31f);  // below three flashes a second, which harm nobody
    cue.PaintBars([](float) { return white; });
    cue.PaintScreen(
        [](float x, float y) { return Mix(pink, amber, Swell(std::hypot(2.25f * x, y) / 1.5f)); });
}

struct Look {
    String name;
    void (*play)(const Cue&, float t);
    uint32_t seconds = 0;  // of its loop
};

// The first by name plays when the project opens.
const Look looks[] = {{U"1 Northern lights", NorthernLights, 32},
                      {U"2 Ballad", Ballad},
                      {U"3 Furnace", Furnace},
                      {U"4 Laser roof", LaserRoof},
                      {U"5 Finale", Finale}};

std::vector<Snapshot::DmxLevelsRecord> Play(Project& project, const Rig& rig, const Look& look,
                                            float t) {
    // A new desk for each frame, so a channel that a look leaves out is 0 and not what the frame
    // before had.
    Desk desk(project);
    look.play({desk, rig}, t);
    return desk.Go();
}

// Heads take the way that suits where they come from, and are aimed from where the ring is.
void Prepare(Project& project, const Rig& rig, const Look& look) {
    // Sends pan and tilt near the middle of their range, with 128 in the coarse channel, so that
    // the aim does not depend on the look before.
    Desk home(project);
    for (const Rig::Lamps* row :
         {&rig.BackSpots, &rig.FloorSpots, &rig.RingWashes, &rig.SideWashes}) {
        for (const String& axis : {String(U"Pan"), String(U"Tilt")})
            Cue(home, rig).Set(*row, axis, 0.5f);
    }
    home.Go();
    // Twice, because the lamps are aimed before `Go` moves the hoist. The first pass brings the
    // ring to its height, the second aims from there.
    Play(project, rig, look, 0);
    Play(project, rig, look, 0);
}

}  // namespace

void RecordLooks(Project& project, const Rig& rig) {
    for (const Look& look : looks) {
        Prepare(project, rig, look);
        // 32 seconds give 800 frames; a look of 0 seconds stands still and gets one.
        std::vector<Snapshot::Frame> frames(std::max(look.seconds * framesPerSecond, 1u));
        for (uint32_t i = 0; i < frames.size(); ++i) {
            frames[i].TimeOffset = i * 1000 / framesPerSecond;
            // `t` stops at 799 / 800, as 1 would repeat the first frame when the loop starts over.
            frames[i].DmxLevelsRecords = Play(project, rig, look, float(i) / float(frames.size()));
        }
        auto snapshot = std::make_unique<Snapshot>(&project, framesPerSecond, std::move(frames),
                                                   look.seconds * 1000);
        snapshot->Name.Edit() = look.name;
        project.Snapshots.AddWithoutUndo(std::move(snapshot));
    }
    // Leaves the rig in the first look, not in the last one recorded.
    Prepare(project, rig, looks[0]);
}

}  // namespace DemoShow
