/*
 * Builds what the lamps hang from and shine on: stage, drapes, haze, band, speakers, screen and
 * trusses. Small helpers make a material, slab, staircase or run of trusses, and the larger
 * functions place them around the shared stage measures. Objects go into the layer begun last, so
 * BuildVenue starts a new one before each group of them. It returns the hoist and the texture
 * generator of the screen, which the rig patches afterwards.
 */
#include "DemoShow/Venue.h"

#include "DemoShow/FixtureTypes.h"
#include "Model/Base/Bodies/Material.h"
#include "Model/Base/Scenery/ReflectionPlane.h"
#include "Model/Base/Scenery/Smoke.h"
#include "Model/Base/Scenery/Truss.h"
#include "Model/Wizards/Actor.h"
#include "Model/Wizards/Box.h"
#include "Model/Wizards/Curtain.h"
#include "Model/Wizards/Panel.h"
#include "Model/Wizards/Speaker.h"
#include "Model/Wizards/StageDeck.h"
#include "Model/Wizards/Staircase.h"

namespace DemoShow {

using namespace Model::Wizards;

namespace {

// The stage reaches from stageBack to stageFront along z, with positive z towards the audience,
// and its middle need not be at 0.
constexpr float stageDepth = stageFront - stageBack, stageMiddle = (stageFront + stageBack) / 2;
constexpr float riserHeight = 0.6f;

Material& AddMaterial(Project& project, const String& name, Color color, float roughness) {
    auto material = std::make_unique<Material>(&project);
    material->Name.Edit() = name;
    material->BaseColor.Edit() = MaterialColor::FromRgb(color);
    material->Roughness.Edit() = roughness;
    return *project.Materials.AddWithoutUndo(std::move(material));
}

void Cover(Wizard::Part& part, const Material& material) {
    // The part gets a clone, so changes to the material after this call do not reach what it
    // covers. Finish a material before passing it here.
    part->MaterialSlot.Material.Set(material.Clone(material.GetProject(), false), false);
}

// `top` is the middle of the upper face. The box is placed by its centre, half its height lower:
// the concrete, 0.2 thick with its top at 0, is centred at -0.1.
void AddSlab(Project& project, const Vector3f& size, const Vector3f& top,
             const Material& material) {
    Box& box = Place<Box>(project, At(top - yAxis * (size.y / 2)));
    box.Width.SetWithoutUndo(size.x);
    box.Height.SetWithoutUndo(size.y);
    box.Depth.SetWithoutUndo(size.z);
    Cover(box.Surface, material);
}

void AddStairs(Project& project, const Matrix4f& placement, float height,
               const Material& material) {
    Staircase& stairs = Place<Staircase>(project, placement);
    stairs.Height.SetWithoutUndo(height);
    // The length follows from the height to keep the slope: a height of 0.6 gives a length of 0.84
    // and, at 0.2 each, three steps.
    stairs.Length.SetWithoutUndo(1.4f * height);
    stairs.StartWidth.SetWithoutUndo(1.4f);
    stairs.EndWidth.SetWithoutUndo(1.4f);
    // Rounded and not cut off, as 0.6f / 0.2f may come out just below 3.
    stairs.Sections.SetWithoutUndo(int32_t(std::lround(height / 0.2f)));
    Cover(stairs.Surface, material);
}

void BuildStage(Project& project) {
    const Material& concrete = AddMaterial(project, U"Concrete", {52, 52, 56}, 0.7f);
    const Material& gloss = AddMaterial(project, U"Gloss floor", {84, 84, 90}, 0.12f);
    const Material& paint = AddMaterial(project, U"Stage paint", {62, 62, 66}, 0.6f);
    AddSlab(project, {40, 0.2f, 40}, {0, 0, 10}, concrete);
    // The painted body ends 0.02 below the stage level, and the gloss slab fills that gap. Their
    // upper faces would otherwise lie in one plane.
    AddSlab(project, {2 * stageHalfWidth, stageHeight - 0.02f, stageDepth},
            {0, stageHeight - 0.02f, stageMiddle}, paint);
    AddSlab(project, {2 * stageHalfWidth, 0.02f, stageDepth}, {0, stageHeight, stageMiddle}, gloss);
    // Level with the top of the gloss slab and as large as the stage, so reflections end where the
    // floor does.
    ReflectionPlane& mirror = Place<ReflectionPlane>(project, At({0, stageHeight, stageMiddle}));
    mirror.Width.SetWithoutUndo(2 * stageHalfWidth);
    mirror.Depth.SetWithoutUndo(stageDepth);

    for (const float x : {-1.f, 1.f}) {
        for (const float z : {-3.f, -2.f}) {
            StageDeck& deck = Place<StageDeck>(project, At({x, stageHeight, z}));
            deck.TotalHeight.SetWithoutUndo(riserHeight);
            Cover(deck.Deck, paint);
            Cover(deck.Support, paint);
        }
        // The offset of 2.42 is the riser's edge at 2 plus 0.42, half the length of stairs 0.6
        // high. Another riser height changes that length and so needs another offset.
        AddStairs(project, Turn(yAxis, 90 * x) * At({x * 2.42f, stageHeight, -2.5f}), riserHeight,
                  paint);
        // Here 0.84 has to be half of 1.4 times the stage height for the stairs to meet the stage
        // edge.
        AddStairs(project, At({x * 7, 0, stageFront + 0.84f}), stageHeight, paint);
    }
}

void HangDrapes(Project& project) {
    const Material& velvet = AddMaterial(project, U"Velvet", {96, 92, 104}, 1);
    const auto hang = [&](float x, float z, float width) {
        // Placed by the centre, so 5.25 with a height of 10.5 brings the hem down to the floor at
        // 0.
        Curtain& curtain = Place<Curtain>(project, At({x, 5.25f, z}));
        curtain.Width.SetWithoutUndo(width);
        curtain.Height.SetWithoutUndo(10.5f);
        curtain.WaveLength.SetWithoutUndo(0.4f);
        Cover(curtain.Surface, velvet);
    };
    hang(0, stageBack - 0.5f, 22);
    // Behind all lamps, whose beams they would cut
    for (const float side : {-1.f, 1.f})
        hang(side * (stageHalfWidth + 3), stageBack + 0.2f, 4.5f);
}

void HangSpeakers(Project& project) {
    const Material& cabinet = AddMaterial(project, U"Cabinet", {30, 30, 32}, 0.55f);
    const auto add = [&](const Matrix4f& placement, float height) {
        Speaker& speaker = Place<Speaker>(project, placement);
        speaker.FrontWidth.SetWithoutUndo(1.1f);
        speaker.BackWidth.SetWithoutUndo(1);
        speaker.Height.SetWithoutUndo(height);
        speaker.Depth.SetWithoutUndo(0.6f);
        Cover(speaker.Cabinet, cabinet);
        Cover(speaker.Front, cabinet);
    };
    for (const float side : {-1.f, 1.f}) {
        // A line array bends towards the front rows.
        Matrix4f hanger = At({side * (stageHalfWidth + 1.1f), gridHeight - 0.3f, stageFront - 1});
        for (int box = 0; box < 8; ++box) {
            add(hanger, 0.36f);
            // Applied before the old placement, so the step and the turn are relative to the box
            // above and the angles add up. The second box is tilted by 1 degree, the third by 1 +
            // 2 = 3 and the eighth by 28. Boxes 0.36 high at steps of 0.38 leave a gap of 0.02.
            hanger = At({0, -0.38f, 0}) * Turn(xAxis, 1 + float(box)) * hanger;
        }
        // Two boxes 0.9 high on the ground: one from 0 to 0.9, the other from 0.91 to 1.81.
        for (const float y : {0.45f, 1.36f})
            add(At({side * (stageHalfWidth + 0.8f), y, stageFront}), 0.9f);
    }
}

void AddBand(Project& project) {
    using Arms = Actor::ArmPoses;
    using Legs = Actor::LegPoses;
    using Hair = Actor::HairStyles;
    // Positions are relative to the stage floor, whose height is added on placing. The first three
    // match the points at which HangFixedLights aims the front light in x and z, so move both
    // together. The fourth stands on the riser.
    const struct {
        Vector3f position;
        float facing;
        Arms arms;
        Legs legs;
        Hair hair;
        Color shirt;
    } band[] = {
        {{0, 0, 2}, 0, Arms::Singing, Legs::Resting, Hair::Long, {235, 230, 220}},
        {{-3.6f, 0, 1}, 20, Arms::Holding, Legs::Walking, Hair::Short, {150, 40, 40}},
        {{3.6f, 0, 1}, -20, Arms::Holding, Legs::Resting, Hair::Bald, {60, 90, 140}},
        {{0, riserHeight, -2.5f}, 0, Arms::Forward, Legs::Straight, Hair::Short, {190, 190, 190}},
    };
    const Material& skin = AddMaterial(project, U"Skin", {205, 155, 125}, 0.6f);
    const Material& dark = AddMaterial(project, U"Dark cloth", {48, 42, 44}, 0.8f);
    for (int32_t number = 1; const auto& member : band) {
        Actor& actor = Place<Actor>(
            project, Turn(yAxis, member.facing) * At(member.position + yAxis * stageHeight));
        actor.ArmsPose.SetWithoutUndo(member.arms);
        actor.LegsPose.SetWithoutUndo(member.legs);
        actor.HairStyle.SetWithoutUndo(member.hair);
        Cover(actor.Skin, skin);
        Cover(actor.Shirt,
              AddMaterial(project, Number(U"Shirt {0}", number++), member.shirt, 0.8f));
        for (Wizard::Part* part : {&actor.Hair, &actor.Pants, &actor.Shoes})
            Cover(*part, dark);
    }
}

TextureGenerator& HangScreen(Project& project) {
    auto generator = std::make_unique<TextureGenerator>(&project, TextureGenerator::Types::Matrix);
    // 18 by 8 cells with three colours take 18 * 8 * 3 = 432 channels, which fit the 512 of one
    // universe. On a wall of 9 by 4 each cell is a square of 0.5.
    generator->Columns.Edit() = 18;
    generator->Rows.Edit() = 8;
    generator->PatchMode.Edit() = TextureGenerator::PatchModes::RGB;
    // The project owns the generator from here on; the reference serves the material below and the
    // rig later.
    TextureGenerator& picture = *project.TextureGenerators.AddWithoutUndo(std::move(generator));

    constexpr float width = 9, height = 4;
    Material& material = AddMaterial(project, U"Screen", {20, 20, 20}, 0.8f);
    material.Width.Edit() = width;
    material.Height.Edit() = height;
    // Has to be set before the wall is covered, as the wall gets a clone of the material.
    material.TextureGenerator.Set(&picture, false);

    // Centred at 5.2 with a height of 4, the wall spans 3.2 to 7.2, which leaves the laser at 7.5
    // free above it.
    Panel& wall = Place<Panel>(project, At({0, 5.2f, stageBack + 0.1f}));
    wall.Name.SetWithoutUndo(U"LED wall");
    wall.Width.SetWithoutUndo(width);
    wall.Height.SetWithoutUndo(height);
    wall.Luminance.SetWithoutUndo(70);
    wall.Rating.SetWithoutUndo(18'000);
    wall.Weight.SetWithoutUndo(1100);
    Cover(wall.Face, material);
    return picture;
}

std::unique_ptr<Truss> MakeTruss(Project& project, TrussType type, float weight) {
    auto truss = std::make_unique<Truss>(&project, type);
    truss->Make.Edit() = U"Spanwell";
    truss->Name.Edit() = U"Q40";
    truss->Weight.Edit() = weight;
    truss->SectionWidth.Edit() = truss->SectionHeight.Edit() = trussSize;
    return truss;
}

// Along the x axis of the placement, about its origin. Gives the first piece.
Truss& AddTrussRun(Project& project, const Matrix4f& placement, float length, size_t pieces,
                   float liftFromFront = 0) {
    // The index that the first piece will get, since placed objects are appended to the project's
    // list.
    const uint32_t first = project.Objects.GetCount();
    const float piece = length / float(pieces);
    for (size_t i = 0; i < pieces; ++i) {
        // Weight grows with length, at 7 for each metre: a piece of 3 weighs 21.
        auto truss = MakeTruss(project, TrussType::Square, 7 * piece);
        truss->SectionLength.Edit() = piece;
        // Spreads the centres so that the outer ends of the pieces meet the ends of the run. A
        // length of 12 in four pieces gives pieces of 3 at -4.5, -1.5, 1.5 and 4.5, which cover -6
        // to 6. The offset is applied before the placement, so the run follows its turn.
        LiftFromFront(Place(project, std::move(truss),
                            At(xAxis * (Spread(i, pieces) * (length - piece) / 2)) * placement),
                      liftFromFront);
    }
    // Needs at least one piece; with none, the index would not belong to a truss of this run.
    return static_cast<Truss&>(*project.Objects[first]);
}

// With its height: in the plan beside the truss, and from the side above its end.
void NamePosition(Truss& truss, const String& name, float aside, float downstage = 0) {
    truss.Annotation.SetWithoutUndo(name);
    truss.ShowHeight.SetWithoutUndo(true);
    ShiftInPlan(*truss.Label.Get(), {aside, 0, 0});
    ShiftInPlot(TransformationTarget::PlotSection, *truss.Label.Get(), {0, 0.45f, downstage});
}

void BuildGrid(Project& project) {
    // The grid is centred on z = 0 and reaches as far upstage as downstage. The runs end one leg
    // short at both sides, where the corner pieces take over.
    constexpr float halfWidth = stageHalfWidth, halfDepth = stageFront, leg = 0.5f;
    for (const float side : {-1.f, 1.f}) {
        // The front run is lifted in the front view so that it does not cover the rear one;
        // HangRig lifts the blinders by the same amount.
        Truss& across = AddTrussRun(project, At({0, gridHeight, side * halfDepth}),
                                    2 * (halfWidth - leg), 5, side > 0 ? frontTrussLift : 0);
        if (side > 0)
            NamePosition(across, U"LX 1", -4.8f);
        else
            NamePosition(across, U"LX 2", -4.8f, 1.1f);  // clear of the strobes' numbers
        AddTrussRun(project, Turn(yAxis, 90) * At({side * halfWidth, gridHeight, 0}),
                    2 * (halfDepth - leg), 2);
    }
    // Their legs point to -z and +x, which suits the first.
    const Vector3f corners[] = {{-halfWidth, gridHeight, halfDepth},
                                {halfWidth, gridHeight, halfDepth},
                                {halfWidth, gridHeight, -halfDepth},
                                {-halfWidth, gridHeight, -halfDepth}};
    // The corners are listed in the order of the quarter turns: 0 at the front left, 90 at the
    // front right, 180 and 270 at the back. Their legs then point inwards along the two runs that
    // meet there, so a different order would turn them outwards.
    for (int i = 0; i < 4; ++i) {
        auto corner = MakeTruss(project, TrussType::SquareCorner, 12);
        corner->LegLengths[0].Edit() = corner->LegLengths[1].Edit() = leg;
        Place(project, std::move(corner), Turn(yAxis, 90 * float(i)) * At(corners[i]));
    }
    NamePosition(
        AddTrussRun(project, At({0, gridHeight + 1, frontOfHouse}), 12, 4, frontOfHouseLift),
        U"FOH", -2.9f);
}

MotionFixture& FlyRing(Project& project) {
    // Placed first, because the arcs refer to it.
    MotionFixture& hoist = Place(project, MakeHoist(project), At(ringCentre));
    LiftRing(hoist);
    for (int quarter = 0; quarter < 4; ++quarter) {
        auto arc = MakeTruss(project, TrussType::Square, 32);
        arc->CircleAngle.Edit() = 90;
        // Half a truss width is added on either side of ringRadius, the radius at which the ring
        // washes hang.
        arc->CircleDiameter.Edit() = 2 * ringRadius + trussSize;
        Truss& hung =
            Place(project, std::move(arc), Turn(yAxis, 90 * float(quarter)) * At(ringCentre));
        // Without this the arc would stay where it is when the hoist moves.
        hung.MotionFixture.Set(&hoist, false);
        LiftRing(hung);
    }
    return hoist;
}

void AddHaze(Project& project) {
    // Placed by its centre, the haze spans -14 to 14 in x, -2 to 13 in y and -9 to 13 in z.
    Smoke& haze = Place<Smoke>(project, At({0, 5.5f, 2}));
    haze.Width.SetWithoutUndo(28);
    haze.Height.SetWithoutUndo(15);
    haze.Depth.SetWithoutUndo(22);
    haze.Density.SetWithoutUndo(0.25f);
    haze.Variation.SetWithoutUndo(0.5f);
    haze.EdgeSoftness.SetWithoutUndo(0.2f);
}

}  // namespace

Venue BuildVenue(Project& project) {
    // Stage, drapes and haze go into the layer that BuildEmptyStage has begun, so no layer is
    // started for them here.
    BuildStage(project);
    HangDrapes(project);
    AddHaze(project);
    BeginLayer(project, U"Band and sound", {120, 200, 140},
               {.line = {185, 200, 190}, .weight = 0.25f});
    AddBand(project);
    HangSpeakers(project);
    BeginLayer(project, U"Video", {200, 130, 230}, {{140, 80, 170}, {235, 220, 245}});
    TextureGenerator& screen = HangScreen(project);
    BeginLayer(project, U"Rigging", {120, 170, 255}, {.line = {110, 140, 185}, .weight = 0.35f});
    BuildGrid(project);
    return {&FlyRing(project), &screen};
}

}  // namespace DemoShow
