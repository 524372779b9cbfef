/*
 * Builds a figure from tubes and ready-made models, part by part. Joints are given for the right
 * side of a figure of height 1, and a pose yields one matrix for each segment of a limb, which
 * turns at its own joint and then follows the segment above. Left limbs are posed as right ones
 * and then mirrored. The builder's transform adds the lift of the heels and the actor's height;
 * models change it for a moment and must put it back for the tubes that follow.
 */
#include "Model/Wizards/ActorFigure.h"

#include <algorithm>
#include <numbers>
#include <span>

#include "Model/Wizards/Actor.h"

namespace Model::Wizards {

using Base::ModelResources;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

constexpr float maxHeight = 1e6f;  // keeps the mesh of a damaged file finite
// A share of the height: at 1.75 it lifts the figure by 0.042.
constexpr float heelLift = 0.024f;
constexpr float resourceHeight = 1.75f;  // of the figure that heads and hands were made for

// Shares of the height as well: the elbow of a figure of 1.75 is at 0.64 * 1.75 = 1.12.
constexpr Vector3f shoulder{-0.11f, 0.82f, 0}, elbow{-0.144f, 0.64f, 0}, wrist{-0.144f, 0.46f, 0};
constexpr Vector3f hip{-0.053f, 0.476f, 0}, knee{-0.059f, 0.258f, 0}, ankle{-0.06f, 0.06f, 0};
// The origins of the models; that of the head is in their own metres.
constexpr Vector3f head{0, 1.53f, 0.02f}, hand{-0.145f, 0.468f, 0.005f}, foot{-0.06f, 0.077f, 0};

// In degrees: each pose has the right side, then the left.
struct ArmAngles {
    // raise is applied before yaw, and elbowBend before forearmTwist. A raise of 90 makes the
    // hanging arm level, as in the second row.
    float yaw, raise, forearmTwist, elbowBend, handTwist, handBend;
};
constexpr ArmAngles armPoses[][2] = {
    {{0, 5, 0, 5, 0, 0}, {0, 5, 0, 5, 0, 0}},                    // straight
    {{0, 90, 0, 0, -90, 0}, {0, 90, 0, 0, -90, 0}},              // out
    {{30, 90, 0, 5, 0, 0}, {-30, 90, 0, 5, 0, 0}},               // ballet
    {{30, 70, 110, 50, -10, -30}, {30, 70, 110, 50, -10, -30}},  // forward
    {{5, 15, 0, 65, 0, 0}, {-40, 30, -30, 40, 0, 10}},           // walking
    {{45, 65, 55, 125, 30, 0}, {0, 15, 50, 85, 0, 0}},           // singing
    {{20, 35, -10, 80, 30, 20}, {-20, 25, 50, 110, -20, 60}},    // holding
    {{15, 125, 70, 30, 5, -20}, {10, 110, 70, 30, 10, -18}},     // climbing
    {{30, 25, 30, 70, 80, -40}, {30, 35, 30, 70, 110, -30}},     // resting
};
struct LegAngles {
    // Angles add up down the leg: a sitting right thigh is 85 forwards, and its shin 85 - 80 = 5.
    float hip, knee, ankle;  // forwards
};
constexpr LegAngles legPoses[][2] = {
    {{0, 0, 0}, {0, 0, 0}},            // straight
    {{-85, 5, -45}, {85, 5, -45}},     // ballet
    {{85, -80, 0}, {85, -85, 0}},      // sitting
    {{-25, -5, 10}, {30, -25, 20}},    // walking
    {{-20, -10, -10}, {55, -45, 20}},  // climbing
    {{0, 0, 0}, {10, -30, 11}},        // resting
};

// Tubes follow each other from ring to ring.
struct Ring {
    Vector3f centre;
    float diameter;
};
struct Tubes {
    std::span<const Ring> rings;
    float flattening = 0;
    bool isClosedAtStart = true, isClosedAtEnd = true;
    // Follows isClosedAtEnd unless given; the shin has a rim without a cap, for the open hem.
    bool hasRimAtEnd = isClosedAtEnd;
};

// The neck starts at 0.841, inside the trunk that ends at 0.86, so that end can stay open.
constexpr Ring trunk[] = {{{0, 0.45f, 0}, 0.13f},  {{0, 0.476f, 0}, 0.22f}, {{0, 0.651f, 0}, 0.22f},
                          {{0, 0.826f, 0}, 0.27f}, {{0, 0.849f, 0}, 0.20f}, {{0, 0.86f, 0}, 0.06f}};
constexpr Ring neck[] = {{{0, 0.841f, 0}, 0.088f}, {{0, 0.9f, 0}, 0.071f}};
// These lie 0.01 beyond the joints, on the line through shoulder and elbow, so that the tube
// tapers off past them.
constexpr Vector3f aboveShoulder{-0.108144f, 0.829826f, 0}, belowElbow{-0.145856f, 0.630174f, 0};
// Indexed by side; only the first diameter differs, 0.035 against 0.031.
constexpr Ring upperArms[2][4] = {
    {{aboveShoulder, 0.035f}, {shoulder, 0.062f}, {elbow, 0.048f}, {belowElbow, 0.030f}},
    {{aboveShoulder, 0.031f}, {shoulder, 0.062f}, {elbow, 0.048f}, {belowElbow, 0.030f}}};
constexpr Ring forearm[] = {
    {{-0.144f, 0.65f, 0}, 0.030f}, {elbow, 0.048f}, {{-0.144f, 0.47f, 0}, 0.034f}, {wrist, 0.017f}};
// Thigh and shin both have a ring of 0.090 at the knee and run on past it. As the knee is also the
// pivot, the rings keep a common centre at any bend.
constexpr Ring thigh[] = {{{-0.052725f, 0.485996f, 0}, 0.070f},
                          {hip, 0.102f},
                          {knee, 0.090f},
                          {{-0.059413f, 0.243006f, 0}, 0.070f},
                          {{-0.059550f, 0.238008f, 0}, 0.030f}};
constexpr Ring shin[] = {{{-0.059f, 0.278f, 0}, 0.030f},
                         {{-0.059f, 0.273f, 0}, 0.070f},
                         {knee, 0.090f},
                         {{-0.059f, 0.068f, 0}, 0.063f}};

// `pose` moves the rings; the transform of the builder scales their diameters too.
void AddTubes(Base::BodyModelBuilder& builder, const Tubes& tubes, const Matrix4f& pose = {}) {
    // Each pair of neighbours makes one cylinder, so the six rings of the trunk make five, and
    // fewer than two rings make none.
    for (size_t index = 1; index < tubes.rings.size(); ++index) {
        const Ring &from = tubes.rings[index - 1], &to = tubes.rings[index];
        // Caps and rims belong to the outer ends alone; between cylinders they would show as discs
        // and lines inside the tube.
        const bool closesStart = index == 1 && tubes.isClosedAtStart;
        const bool isLast = index + 1 == tubes.rings.size();
        builder.AddCylinder({.from = pose.TransformPoint(from.centre),
                             .to = pose.TransformPoint(to.centre),
                             .fromDiameter = from.diameter,
                             .toDiameter = to.diameter,
                             .flattening = tubes.flattening,
                             .noFromCap = !closesStart,
                             .noToCap = !(isLast && tubes.isClosedAtEnd),
                             .noFromRimEdge = !closesStart,
                             .noToRimEdge = !(isLast && tubes.hasRimAtEnd),
                             .segments = 20});
    }
}

Matrix4f Scale(float factor) {
    return Matrix4f::FromScale(factor, factor, factor);
}
Matrix4f MirrorIf(bool mirrors) {
    return Matrix4f::FromScale(mirrors ? -1 : 1, 1, 1);
}

// About z first, then y, then x.
Matrix4f TurnAbout(const Vector3f& pivot, const Vector3f& degrees) {
    Matrix4f turn;
    turn.SetEulerRotation(degrees * (std::numbers::pi_v<float> / 180));
    // The leftmost matrix acts first: the pivot moves to the origin, the turn is made, and the
    // pivot moves back.
    return Matrix4f::FromTranslation(-pivot) * turn * Matrix4f::FromTranslation(pivot);
}

}  // namespace

ActorFigure::ActorFigure(const Actor& actor, Base::BodyModelBuilder& builder)
    : actor(actor), builder(builder) {
    const float lift = actor.ShoeType == Actor::ShoeStyles::HighHeel ? heelLift : 0;
    // The lift comes before the scaling, and so grows with the figure.
    toBody = Matrix4f::FromTranslation({0, lift, 0}) *
             Scale(std::clamp(actor.Height.Get(), -maxHeight, maxHeight));
    builder.SetTransform(toBody);
}

ActorFigure::Limb ActorFigure::GetArm(Side side) const {
    // The wrist adds the same angle that the elbow takes off, so with no bend or twist the hand
    // keeps the direction of the upper arm.
    constexpr float elbowTwist = 45;  // at rest it bends forwards and inwards
    const auto pose = size_t(actor.ArmsPose.Get());
    // A pose beyond the table gets zero angles, which lets the arm hang.
    const ArmAngles angles = pose < std::size(armPoses) ? armPoses[pose][side] : ArmAngles();
    const Matrix4f upper =
        TurnAbout(shoulder, {0, angles.yaw, -angles.raise}) * MirrorIf(side == Left);
    // Pivots are places in the unposed figure, so the forearm has to turn about the elbow before
    // the upper arm carries it along. In the other order the elbow would have moved off its pivot.
    const Matrix4f lower =
        TurnAbout(elbow, {0, -angles.forearmTwist - elbowTwist, angles.elbowBend}) * upper;
    return {upper, lower,
            TurnAbout(wrist, {0, angles.handTwist + elbowTwist, angles.handBend}) * lower};
}

ActorFigure::Limb ActorFigure::GetLeg(Side side) const {
    const auto pose = size_t(actor.LegsPose.Get());
    const LegAngles angles = pose < std::size(legPoses) ? legPoses[pose][side] : LegAngles();
    // The mirror comes after the turn, so the same angles mean forwards on both sides.
    const Matrix4f upper = TurnAbout(hip, {-angles.hip, 0, 0}) * MirrorIf(side == Left);
    const Matrix4f lower = TurnAbout(knee, {-angles.knee, 0, 0}) * upper;
    return {upper, lower, TurnAbout(ankle, {-angles.ankle, 0, 0}) * lower};
}

void ActorFigure::AddResource(Resource resource, const Matrix4f& placement) {
    const ModelResources* const resources = ModelResources::Get();
    // Without the models their shapes are left out, and the tubes are still built.
    if (!resources)
        return;
    // The placement leads into the figure of height 1, and toBody from there to the actor.
    builder.SetTransform(placement * toBody);
    builder.AddModel(*(resources->*resource));
    builder.SetTransform(toBody);
}

void ActorFigure::AddToHead(Resource resource) {
    // The offset is in metres and so precedes the scaling: 1.53 / 1.75 puts the head at about
    // 0.874 of the height.
    AddResource(resource, Matrix4f::FromTranslation(head) * Scale(1 / resourceHeight));
}

void ActorFigure::AddToFoot(Resource resource, Side side) {
    // Unlike heads and hands, these models are not scaled down, so their measures count as shares
    // of the height.
    AddResource(resource, Matrix4f::FromTranslation(foot) * GetLeg(side).back());
}

void ActorFigure::AddHair() {
    if (actor.HairStyle == Actor::HairStyles::Short)
        AddToHead(&ModelResources::ActorHeadHairShort);
    else if (actor.HairStyle == Actor::HairStyles::Long)
        AddToHead(&ModelResources::ActorHeadHairLong);
    // Independent of the hair style, so a bald figure can have both.
    if (actor.Moustache)
        AddToHead(&ModelResources::ActorHeadMoustache);
    if (actor.Beard)
        AddToHead(&ModelResources::ActorHeadBeard);
}

void ActorFigure::AddSkin() {
    AddTubes(
        builder,
        {.rings = neck, .flattening = 0.15f, .isClosedAtStart = false, .isClosedAtEnd = false});
    AddToHead(&ModelResources::ActorHeadBase);
    for (const Side side : {Right, Left}) {
        // Around a microphone. The only closed hand there is, is a left one.
        const bool isClosed = side == Right && actor.ArmsPose == Actor::ArmPoses::Singing;
        // The mirror makes a right hand of the closed left one, before the offset and the pose of
        // the right arm apply. An open hand gets its mirroring for the left side from GetArm.
        AddResource(
            isClosed ? &ModelResources::ActorHandClosedLeft : &ModelResources::ActorHandOpenRight,
            MirrorIf(isClosed) * Scale(1 / resourceHeight) * Matrix4f::FromTranslation(hand) *
                GetArm(side).back());
    }
}

void ActorFigure::AddEyes() {
    AddToHead(&ModelResources::ActorHeadEyes);
}

void ActorFigure::AddLips() {
    AddToHead(&ModelResources::ActorHeadLips);
}

void ActorFigure::AddShirt() {
    AddTubes(builder, {.rings = trunk, .flattening = 0.5f, .isClosedAtEnd = false});
    for (const Side side : {Right, Left}) {
        const Limb arm = GetArm(side);
        // The upper arm and forearm are separate closed tubes that overlap at the elbow, each
        // moved by its own matrix.
        AddTubes(builder, {upperArms[side]}, arm[0]);
        AddTubes(builder, {forearm}, arm[1]);
    }
}

void ActorFigure::AddPants() {
    for (const Side side : {Right, Left}) {
        const Limb leg = GetLeg(side);
        AddTubes(builder, {thigh}, leg[0]);
        AddTubes(builder, {.rings = shin, .isClosedAtEnd = false, .hasRimAtEnd = true}, leg[1]);
        // With plain shoes this model gets the material of the pants; with high heels the foot is
        // built by AddShoes instead.
        if (actor.ShoeType == Actor::ShoeStyles::Plain)
            AddToFoot(&ModelResources::ActorShoePlainRightFoot, side);
    }
}

void ActorFigure::AddShoes() {
    for (const Side side : {Right, Left}) {
        if (actor.ShoeType == Actor::ShoeStyles::Plain) {
            // Placed as for the right foot; the matrix of the left leg mirrors it.
            AddToFoot(&ModelResources::ActorShoePlainRight, side);
            AddToFoot(&ModelResources::ActorShoePlainRightHeel, side);
        } else if (actor.ShoeType == Actor::ShoeStyles::HighHeel) {
            AddToFoot(&ModelResources::ActorShoeHighHeelRightFoot, side);
            AddToFoot(&ModelResources::ActorShoeHighHeelRight, side);
        }
    }
}

}  // namespace Model::Wizards
