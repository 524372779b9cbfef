/*
 * Hangs and patches the lamps and effects in rows, then moves their symbols and labels so that the
 * drawings can be read. Hang does the common work for a row, while the functions above it in the
 * call chain supply a maker and a placement. HangRig takes over the hoist and the screen from the
 * venue first, because the ring washes are attached to the hoist. The tidying comes last, since it
 * reads the positions and channels of what has been hung.
 */
#include "DemoShow/Rig.h"

#include <cmath>
#include <functional>

#include "DemoShow/Artwork.h"
#include "Model/Base/Drafting/Symbol.h"
#include "Model/Base/Fixtures/FixtureAnnotation.h"
#include "Model/Base/Fixtures/FixtureController.h"
#include "Model/Base/Fixtures/FixtureGroup.h"
#include "Model/Base/Lighting/LightingFixturePart.h"
#include "Model/Base/Media/MediaPlayer.h"

namespace DemoShow {

namespace {

// Height of the lower face of the grid trusses, from which the lamps hang.
constexpr float underGrid = gridHeight - trussSize / 2;

// Fixtures of one type, patched one behind the other. From the side the label of the first covers
// the others, so all their addresses have three digits.
struct Row {
    String name;
    size_t count;
    int32_t firstChannel;
    uint32_t universe;
    uint16_t address;  // both from 1
    String location = U"";
};

// `place` is given where in the row a fixture is, from -1 to 1.
template <typename Make>
auto Hang(Project& project, const Row& row, Make make,
          const std::function<Matrix4f(float)>& place) {
    auto& group = *project.FixtureGroups.AddWithoutUndo(std::make_unique<FixtureGroup>(&project));
    // The count is taken after the group was added, so numbering starts at 1 in a project without
    // groups.
    group.Number.SetWithoutUndo(int32_t(project.FixtureGroups.GetCount()));
    group.Name.SetWithoutUndo(row.name);

    // The operand of decltype is not evaluated, so this makes no fixture and does not advance a
    // maker that keeps state.
    std::vector<decltype(make(project).get())> fixtures;
    for (int32_t i = 0; size_t(i) < row.count; ++i) {
        auto& fixture = Place(project, make(project), place(Spread(i, row.count)));
        fixture.Purpose.SetWithoutUndo(row.name);
        fixture.Unit.SetWithoutUndo(Number(U"{0}", i + 1));
        fixture.InheritedText.SetWithoutUndo(row.location);
        fixture.Channel.SetWithoutUndo(row.firstChannel + i);
        // Neighbours share a circuit in pairs: in group 5 the first two fixtures get 5/1, the next
        // two 5/2.
        fixture.Circuit.SetWithoutUndo(
            String::FormatWithInt(U"{0}/{1}", group.Number).AppendInt(i / 2 + 1).ToString());
        FixtureController& input = *fixture.Controllers[0];
        // Universe and address count from 1 in the row but from 0 here, so address 101 starts at
        // 100 and each further fixture follows by its channel count. Rows of one universe have to
        // leave each other room: six front lights from 201 have ten addresses before the blinders
        // at 211.
        input.Patch.Set(project.DmxUniverses[row.universe - 1],
                        uint16_t(row.address - 1 + i * input.GetChannelCount()), false);
        group.Entries.AddWithoutUndo(
            std::make_unique<FixtureGroup::FixtureEntry>(&project, fixture));
        fixtures.push_back(&fixture);
    }
    return fixtures;
}

// A lamp hangs and shines downwards; at 90 degrees it faces the audience, at 180 it stands.
Matrix4f Tilted(float degrees, const Vector3f& position) {
    // The turn comes first and the move second, so the lamp tilts about its own origin and not
    // about that of the stage.
    return Turn(xAxis, -degrees) * At(position);
}

void HangMovingLights(Project& project, Rig& rig) {
    BeginLayer(project, U"Moving lights", {255, 210, 90}, {{0, 0, 0}, {255, 236, 170}});
    rig.BackSpots = Hang(project, {U"Back spots", 8, 101, 1, 101, U"LX 2"}, MakeSpot, [](float x) {
        return Turn(yAxis, 180) * At({6.8f * x, underGrid, -stageFront});
    });
    rig.FloorSpots =
        Hang(project, {U"Floor spots", 6, 111, 1, 301, U"Floor"}, MakeSpot, [](float x) {
            return Turn(yAxis, 180) * Tilted(180, {6.5f * x, stageHeight, -4.1f});
        });
    // Moved out to the radius, turned about the centre, then carried to the ring. Eight washes at
    // 157.5 times -1 to 1 stand 45 degrees apart, and the last and the first are 45 degrees apart
    // as well. Another count needs another angle to close the circle evenly.
    rig.RingWashes =
        Hang(project, {U"Ring washes", 8, 201, 2, 301, U"Ring"}, MakeWash, [](float x) {
            return At({0, -trussSize / 2, ringRadius}) * Turn(yAxis, 157.5f * x) * At(ringCentre);
        });
    // Ties the washes to the hoist, as FlyRing does with the trusses they hang from.
    for (LightingFixture* wash : rig.RingWashes)
        wash->MotionFixture.Set(rig.Hoist, false);
    // The sign of x picks the side and its size the depth. Six washes have x at -1, -0.6, -0.2,
    // 0.2, 0.6 and 1, which puts three on each side at z = 2.4, 0 and -2.4. The count has to be
    // even for both sides to match.
    rig.SideWashes =
        Hang(project, {U"Side washes", 6, 211, 2, 101, U"Side trusses"}, MakeWash, [](float x) {
            return Turn(yAxis, std::copysign(90.f, x)) *
                   At({std::copysign(stageHalfWidth, x), underGrid, 6 * (std::abs(x) - 0.6f)});
        });
}

void HangFixedLights(Project& project, Rig& rig) {
    BeginLayer(project, U"Fixed lights", {255, 150, 110}, {{0, 0, 0}, {225, 235, 245}});
    // Alternates between two gels, starting with the pale gold, because the flag flips before it
    // is read. Hang takes the maker by value and calls it once for each fixture, which keeps the
    // colours in step with the order of the row.
    const auto makeProfile = [isWarm = false](Project& owner) mutable {
        isWarm = !isWarm;
        return isWarm ? MakeProfile(owner, U"Pale gold", {255, 238, 220})
                      : MakeProfile(owner, U"Steel", {205, 225, 255});
    };
    // The FOH truss is 1 above the grid, so these lamps are 0.2 below its lower face.
    rig.FrontLight =
        Hang(project, {U"Front light", 6, 1, 2, 201, U"FOH"}, makeProfile, [](float x) {
            return At({5.5f * x, underGrid + 0.8f, frontOfHouse});
        });
    // Each of the front row has a warm lamp from the left and a cold one from the right.
    const Vector3f faces[] = {{-3.6f, 2.2f, 1}, {0, 2.2f, 2}, {3.6f, 2.2f, 1}};
    const String players[] = {U"Guitar", U"Singer", U"Bass"};
    // Two lamps share a face: 0 and 1 go to the guitar, 2 and 3 to the singer, 4 and 5 to the
    // bass. Even lamps are the pale gold ones. More than six lamps would read past the end of both
    // arrays.
    for (size_t i = 0; i < rig.FrontLight.size(); ++i) {
        rig.FrontLight[i]->AimAt(faces[i / 2], nullptr, false);
        rig.FrontLight[i]->PlotSymbolFocus.SetWithoutUndo(players[i / 2]);
    }

    rig.Blinders = Hang(project, {U"Blinders", 4, 11, 2, 211, U"LX 1"}, MakeBlinder, [](float x) {
        return Tilted(65, {6 * x, underGrid - 0.12f, stageFront});
    });
    rig.Strobes = Hang(project, {U"Strobes", 4, 21, 2, 221, U"LX 2"}, MakeStrobe, [](float x) {
        return Tilted(60, {5.83f * x, underGrid - 0.12f, -stageFront});
    });
    // Four degrees past upright, so the bars lean slightly away from the audience.
    rig.Bars = Hang(project, {U"Bars", 8, 301, 3, 301, U"Upstage edge"}, MakeBar, [](float x) {
        return Tilted(184, {7.2f * x, stageHeight + 0.07f, stageBack + 0.12f});
    });
}

void HangEffects(Project& project, Rig& rig) {
    BeginLayer(project, U"Effects", {255, 110, 110}, {{170, 30, 30}, {255, 215, 210}});
    rig.Flames = Hang(project, {U"Flames", 4, 401, 3, 201}, MakeFlame, [](float x) {
        return At({5.7f * x, stageHeight, stageFront - 0.4f});
    });
    rig.Fountains = Hang(project, {U"Fountains", 2, 411, 3, 211}, MakeFountain, [](float x) {
        return At({6.2f * x, stageHeight, 0});
    });
    // The placement ignores its argument, as a single laser has no row to spread along.
    rig.Lasers = Hang(project, {U"Laser", 1, 421, 3, 221, U"Upstage edge"}, MakeLaser, [](float) {
        return Tilted(90, {0, 7.5f, stageBack + 0.4f});
    });

    auto player = std::make_unique<MediaPlayer>(&project);
    player->Name.Edit() = U"Laser";
    player->Playlist.AddWithoutUndo(
        std::make_unique<MediaPlayer::PlaylistEntry>(&project, String::FromUtf8(laserFileName)));
    project.MediaPlayers.AddWithoutUndo(std::move(player));
    // The path ends in the name of the player above, so the two have to be changed together.
    rig.Lasers[0]->VideoStream.SetWithoutUndo({{}, U"VideoPlayers/Laser", {}});
}

// The label of a symbol that has no drawing.
Symbol& AddNote(Project& project, const Vector3f& position, const String& text) {
    Symbol& note = Place<Symbol>(project, At(position));
    // With a symbol of its own and the instrument number switched off, the note is left with its
    // text in Unit.
    note.PlotSymbol.Set(std::make_unique<PlotSymbol>(&project), false);
    note.PlotSymbol->FixtureShowInstrumentNumber.SetWithoutUndo(false);
    note.Unit.SetWithoutUndo(text);
    return note;
}

// The symbols of effects carry no number.
Symbol& AddChannelNumber(Project& project, const Fixture& effect) {
    // A little above the effect and upstage of it.
    const Vector3f beside{0, 0.45f, -0.65f};
    return AddNote(project, effect.GetSceneTransformation().GetTranslation() + beside,
                   Number(U"{0}", effect.Channel));
}

// Upstage all stands or hangs above each other, so the plan draws the rows apart. The numbers of
// lamps move off their trusses, to where there is room.
void TidyPlan(Project& project, const Rig& rig) {
    // The notes made below belong to this layer, which keeps them apart from the lamps they
    // describe.
    BeginLayer(project, U"Notes", {160, 160, 160}, notePen);
    // Negative distances move upstage. The floor spots stand at z = -4.1, so they are drawn at
    // -7.4, close to their note at -7.6.
    const std::pair<const Rig::Lamps&, float> rows[] = {
        {rig.FloorSpots, -3.3f}, {rig.Lasers, -2.8f}, {rig.Bars, -4.3f}};
    for (const auto& [row, distance] : rows) {
        for (LightingFixture* lamp : row)
            ShiftInPlan(*lamp, zAxis * distance);
    }
    const std::pair<float, String> notes[] = {{-9.3f, U"Bars on the upstage edge"},
                                              {-7.6f, U"Floor spots below LX 2"},
                                              {-7.1f, U"Laser above the wall"}};
    // The notes go below stage level at depths of 0.7, 1.2 and 1.7, so they do not cover each
    // other from the front.
    for (float depth = 0.7f; const auto& [z, text] : notes) {
        Symbol& note = AddNote(project, {-11, 0, z}, text);
        LiftFromFront(note, -depth);
        // From the side the notes line up at the z of the first: the second moves by -9.3 + 7.6 =
        // -1.7. Their different depths then make them a list.
        ShiftInPlot(TransformationTarget::PlotSection, note, {0, -depth, notes[0].first - z});
        depth += 0.5f;
    }
    for (const auto* row : {&rig.Flames, &rig.Fountains}) {
        for (const EffectFixture* effect : *row)
            AddChannelNumber(project, *effect);
    }
    // The number is read from the hoist, so HangRig has to set its channel before this runs.
    Symbol& hoistNumber = AddChannelNumber(project, *rig.Hoist);
    LiftRing(hoistNumber);
    ShiftInPlot(TransformationTarget::PlotFront, hoistNumber, {0.9f, 0.15f, 0});
    ShiftInPlot(TransformationTarget::PlotSection, hoistNumber, {0, 0.15f, 0});
    const std::pair<const Rig::Lamps&, float> blocks[] = {{rig.BackSpots, -1.8f},
                                                          {rig.Strobes, -1.6f}};
    for (const auto& [row, distance] : blocks) {
        for (LightingFixture* lamp : row)
            ShiftInPlan(*lamp->PlotBlock.Get(), zAxis * distance);
    }
    for (LightingFixture* lamp : rig.SideWashes) {
        const float x = lamp->GetSceneTransformation().GetTranslation().x;
        // The flipped sign moves the block towards the middle of the stage: a lamp on the left,
        // with negative x, gets +0.75.
        ShiftInPlan(*lamp->PlotBlock.Get(), {std::copysign(0.75f, -x), 0, -0.45f});
    }
}

// From the front and the side lamps are drawn as bodies. With the number in its middle, the nearest
// hides those behind it. That of a moving head is where its arms hold it.
void NumberBody(LightingFixture& lamp) {
    // Runs once for each elevation; the axis is the direction in which that view looks.
    for (const auto& [plot, view, depth] :
         {std::tuple{TransformationTarget::PlotFront, ViewClass::Front, zAxis},
          {TransformationTarget::PlotSection, ViewClass::Section, xAxis}}) {
        const ExtentQuery query{view, {}, ModelSpace::Plot};
        const auto getMiddle = [&query](const Object& part) {
            const Core::Types::BoundingBox box = part.GetExtent(query);
            return (box.minimum + box.maximum) / 2;
        };
        FixtureAnnotation& number = *lamp.SecondAnnotation.Get();
        // The last part is taken as the head, so this relies on the order in which the fixture's
        // parts were added.
        const LightingFixturePart& head = *lamp.Parts[lamp.Parts.GetCount() - 1];
        const Vector3f middle =
            lamp.CanMove() ? lamp.GetSceneTransformation().TransformPoint(head.HostAxisOrigin)
                           : getMiddle(lamp);
        const Vector3f offset = middle - getMiddle(number);
        // Removes the part of the offset along the line of sight, which the view cannot show. From
        // the front, (0.2, -0.5, 0.3) becomes (0.2, -0.5, 0).
        ShiftInPlot(plot, number, offset - depth * depth.Dot(offset));
    }
}

void TidyElevations(const Rig& rig) {
    // The numbers are centred before the loops below lift any lamp, so lamp and number are
    // measured in the same state. Flames and fountains are left out, as TidyPlan has given them
    // notes instead.
    for (const Rig::Lamps* row :
         {&rig.BackSpots, &rig.FloorSpots, &rig.RingWashes, &rig.SideWashes, &rig.FrontLight,
          &rig.Blinders, &rig.Strobes, &rig.Lasers, &rig.Bars}) {
        for (LightingFixture* lamp : *row)
            NumberBody(*lamp);
    }
    for (LightingFixture* lamp : rig.FrontLight) {
        lamp->FirstAnnotation->Style.SetWithoutUndo(Annotation::Styles::Opaque);
        LiftFromFront(*lamp, frontOfHouseLift);
        LiftFromFront(*lamp->PlotBlock.Get(), -0.8f);  // below what it lights
    }
    for (LightingFixture* lamp : rig.Blinders)
        LiftFromFront(*lamp, frontTrussLift);
    for (LightingFixture* lamp : rig.RingWashes)
        LiftRing(*lamp);
    for (LightingFixture* lamp : rig.Bars)
        LiftFromFront(*lamp->PlotBlock.Get(), -1.75f);
    const std::pair<const Rig::Lamps&, Vector3f> blocksFromTheSide[] = {
        {rig.Strobes, {0, 2.6f, 0}}, {rig.Lasers, {0, 0, -1}}, {rig.Bars, {0, 0, -0.9f}}};
    for (const auto& [row, offset] : blocksFromTheSide) {
        for (LightingFixture* lamp : row)
            ShiftInPlot(TransformationTarget::PlotSection, *lamp->PlotBlock.Get(), offset);
    }
}

}  // namespace

Rig HangRig(Project& project, const Venue& venue) {
    Rig rig{};
    rig.Hoist = venue.Hoist;
    rig.Hoist->Channel.SetWithoutUndo(431);
    // Offset 230 from 0 is address 231 of the third universe, ten after the laser at 221.
    rig.Hoist->Controllers[0]->Patch.Set(project.DmxUniverses[2], 230, false);
    rig.Screen = venue.Screen;
    // The screen starts at the first address of the fourth universe, which no row uses.
    rig.Screen->Patch.Set(project.DmxUniverses[3], 0, false);
    HangMovingLights(project, rig);
    HangFixedLights(project, rig);
    HangEffects(project, rig);
    TidyPlan(project, rig);
    TidyElevations(rig);
    return rig;
}

}  // namespace DemoShow
