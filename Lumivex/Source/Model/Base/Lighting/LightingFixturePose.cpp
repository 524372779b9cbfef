/*
 * Turns the motion values of a fixture into matrices for its parts, and finds the axes that its
 * pan is measured from. OrderParts lists the carried parts with hosts before the parts they carry,
 * and the rest and live passes walk that list once, multiplying the rotation of a part by the
 * finished matrix of its host. UpdatePose begins with the yoke that holds the fixture and goes on
 * to the parts without a host, the carried parts and the front mount, because the later steps read
 * matrices that the earlier ones write.
 */
#include <algorithm>
#include <cmath>

#include "Model/Base/Fixtures/Rotations.h"
#include "Model/Base/Lighting/LightingFixture.h"
#include "Model/Base/Lighting/LightingFixtureOutput.h"
#include "Model/Base/Lighting/LightingFixturePart.h"
#include "Model/Base/Optics/LightingFixtureLightSource.h"

// How pan, tilt and pitch turn the parts of a lighting fixture and its beams.
namespace Model::Base {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Axes = LightingFixturePart::Axes;
using Motion = RealTime::OpticalState::MotionPart;

namespace {

// Far more than any fixture has: base, yoke, head and lenses.
constexpr int maxPartDepth = 64;

// Degrees from the middle of the range, when the value runs between the limits only.
float GetTravel(float value, float range, float startLimit, float endLimit) {
    // Without this, the limits would still shift a part that has no range to move in.
    if (range == 0)
        return 0;
    // The limits are cut from the two ends, so the middle moves when they differ. With a range of
    // 540 and limits of 90 and 30, the value -1 gives -180, 0 gives 30 and 1 gives 240.
    return (range - startLimit - endLimit) * value / 2 + (startLimit - endLimit) / 2;
}

float GetSign(bool negative) {
    return negative ? -1 : 1;
}

// Poses change in every frame. Renderers hear of it; the history and the panes do not.
bool SetSilently(DocumentProperty<Matrix4f>& property, const Matrix4f& matrix) {
    // A matrix with a NaN or an infinity is dropped and the previous one stays. An equal one
    // counts as no change, so that callers do not notify for nothing.
    if (property.Get() == matrix || !matrix.IsFinite())
        return false;
    property.Edit() = matrix;
    return true;
}

void Publish(DocumentProperty<Matrix4f>& property, const Matrix4f& matrix) {
    if (SetSilently(property, matrix))
        property.GetOwner().NotifyPropertyChanged({.id = property.GetId(), .fire = false});
}

}  // namespace

// InvertPan flips the travel alone, before the trim is added, while PanInverse sets the sign of
// the sum. With both off, a travel of 30 and a trim of 5 give -35, which GetPartRotation negates
// again to turn the part by 35.
float LightingFixture::PanAngleFromValue(float value, float range) const {
    const float travel = GetTravel(value, range, LimitPanStart, LimitPanEnd);
    return (GetSign(InvertPan) * travel + PanTrim) * GetSign(!PanInverse);
}

// Unlike pan, the sum keeps its sign while TiltInverse is off, and GetPartRotation takes it as it
// is.
float LightingFixture::TiltAngleFromValue(float value, float range) const {
    const float travel = GetTravel(value, range, LimitTiltStart, LimitTiltEnd);
    return (GetSign(InvertTilt) * travel + TiltTrim) * GetSign(TiltInverse);
}

// Depth is the number of hosts above a part: base, yoke and head in a chain have 0, 1 and 2, so
// the yoke and the head are listed in that order. The list holds plain pointers and has to be made
// again when parts or their host indices change.
bool LightingFixture::OrderParts() {
    std::vector<std::pair<int, LightingFixturePart*>> byDepth;
    for (LightingFixturePart* part : Parts) {
        int depth = 0;
        for (auto* host = FindPart(part->HostPartIndex); host;
             host = FindPart(host->HostPartIndex)) {
            // Parts that carry each other in a circle would keep this loop running for ever. On
            // failure the former list is left as it was.
            if (++depth > maxPartDepth)
                return false;
        }
        // A part whose host is not found stays out of the list, which lets the passes below index
        // Parts with HostPartIndex unchecked.
        if (depth > 0)
            byDepth.emplace_back(depth, part);
    }
    std::ranges::stable_sort(byDepth, {}, [](const auto& entry) { return entry.first; });
    carriedParts.clear();
    for (const auto& [depth, part] : byDepth)
        carriedParts.push_back(part);
    return true;
}

Matrix4f LightingFixture::GetPartRotation(const LightingFixturePart& part,
                                          std::span<const Motion> motions) const {
    // An index of 0 wraps round to the largest size_t, lies outside the span and so gets a default
    // Motion, as does an index beyond the simulated motions.
    const size_t index = size_t(part.HostAxisIndex) - 1;
    const Motion motion = index < motions.size() ? motions[index] : Motion();
    const float range = part.HostAxisRange;
    float degrees = 0;
    if (part.HostAxis == Axes::Pan)
        degrees = -PanAngleFromValue(motion.Pan, range);
    else if (part.HostAxis == Axes::Tilt)
        degrees = TiltAngleFromValue(motion.Tilt, range);
    else if (part.HostAxis == Axes::Pitch)
        degrees = GetSign(InvertPitch == PitchInverse) * motion.Pitch * range / 2;
    // The axis is given in the frame of the fixture, not in that of the turned host. That is why
    // callers put this rotation to the left of the host's matrix.
    return MakeRotation(part.HostAxisDirection, degrees * radiansPerDegree, part.HostAxisOrigin);
}

// Empty motions give each part the default Motion. Parts without a host are not touched here;
// MountOnHost sets them for a front mount.
void LightingFixture::UpdateRestPoseTransforms() {
    for (LightingFixturePart* part : carriedParts) {
        Publish(part->RestPoseTransformation,
                GetPartRotation(*part, {}) * Parts[part->HostPartIndex]->RestPoseTransformation);
    }
}

// True when any has turned. Nobody has heard of it then.
bool LightingFixture::UpdateLivePoseTransforms(std::span<const Motion> motions) {
    bool haveTurned = false;
    for (LightingFixturePart* part : carriedParts) {
        // The assignment with |= still runs the call once a part has turned; a short-circuiting ||
        // would leave the remaining parts in their old pose.
        haveTurned |= SetSilently(
            part->LivePoseTransformation,
            GetPartRotation(*part, motions) * Parts[part->HostPartIndex]->LivePoseTransformation);
    }
    return haveTurned;
}

LightingFixturePart* LightingFixture::GetYokeArms() const {
    const bool isYoke = Type == Types::YokeAccessory && Parts.GetCount() == 2;
    return isYoke && Parts[1]->HostPartIndex == 0 ? Parts[1] : nullptr;
}

void LightingFixture::MountOnHost() {
    if (const LightingFixturePart* arms = GetYokeArms()) {
        // Upwards, until the lamp's pivot is between the ends of its arms.
        const Housing& housing = arms->Body->Housing;
        // With a base 0.1 long and arms 0.5 long and 0.2 high, the drop is 0.1 + 0.5 - 0.1 = 0.5.
        const float drop =
            Parts[0]->Body->Housing.BodyLength + housing.BodyLength - housing.BodyHeight / 2;
        for (LightingFixturePart* part : Parts)
            Publish(part->MountOffset, Matrix4f::FromTranslation(yAxis * drop));
    } else if (const LightingFixturePart* anchor = Host->GetFrontMountHostPart();
               anchor && Type == Types::FrontMountAccessory) {
        // The accessory follows the part that it sits on, so the poses of the anchor have to be up
        // to date before this runs.
        for (LightingFixturePart* part : Parts) {
            Publish(part->MountOffset, Matrix4f::FromTranslation(anchor->Body->GetAperturePoint()));
            Publish(part->RestPoseTransformation, anchor->RestPoseTransformation);
            Publish(part->LivePoseTransformation, anchor->LivePoseTransformation);
        }
    }
}

void LightingFixture::UpdatePose() {
    // The yoke is moved by the motions of the fixture that it holds, but with its own ranges,
    // limits and trims.
    const std::span<const Motion> motions = output->GetState().MotionParts;
    Matrix4f inYoke;
    if (Yoke) {
        if (Yoke->UpdateLivePoseTransforms(motions))
            Yoke->NotifyPropertyChanged({.id = posesChanged, .fire = false});
        if (const LightingFixturePart* arms = Yoke->GetYokeArms(); arms && !motions.empty()) {
            const float tilt = Yoke->TiltAngleFromValue(motions.front().Tilt, Yoke->TiltRange);
            // The tilt of the lamp between the arms comes first, then the pan of the arms. Without
            // arms or motions, inYoke stays a default matrix.
            inYoke = MakeRotation(xAxis, tilt * radiansPerDegree) * arms->LivePoseTransformation;
        }
    }
    for (LightingFixturePart* part : Parts) {
        if (part->HostPartIndex == -1)
            Publish(part->LivePoseTransformation, inYoke);
    }
    Publish(MountTransformation, inYoke);
    const bool haveTurned = UpdateLivePoseTransforms(motions);
    if (FrontMount)
        FrontMount->MountOnHost();
    // The light notification goes out even if no part has turned, and takes the place of the one
    // for poses, so at most one is sent for this fixture.
    if (IsAttached() && AffectsLight && !IsHidden())
        NotifyPropertyChanged({.id = lightChanged, .fire = false});
    else if (haveTurned)
        NotifyPropertyChanged({.id = posesChanged, .fire = false});
}

const LightingFixture* LightingFixture::GetMirror() const {
    if (Type == Types::Mirror)
        return this;
    // A conventional lamp has a mirror just when its front mount can move.
    return Type == Types::Conventional && FrontMount && FrontMount->CanMove() ? FrontMount.Get()
                                                                              : nullptr;
}

Vector3f LightingFixture::GetMirrorPanAxis() const {
    return Type == Types::Mirror ? zAxis : yAxis;
}

LightingFixture::Head LightingFixture::FindHead() const {
    Head head;
    if (Type != Types::MovingHead || LightSources.IsEmpty())
        return head;
    // Climbs from the part with the first light source towards the base and takes the nearest tilt
    // axis, then the first pan axis above it. A pan axis met before any tilt is passed over, and
    // tilting can be set while panning stays null.
    const LightingFixturePart* part = FindPart(LightSources[0]->HostPartIndex);
    for (; part && !head.panning && FindPart(part->HostPartIndex);
         part = Parts[part->HostPartIndex]) {
        if (!head.tilting && part->HostAxis == Axes::Tilt)
            head.tilting = part;
        else if (head.tilting && part->HostAxis == Axes::Pan)
            head.panning = part;
    }
    return head;
}

LightingFixture::PanReference LightingFixture::GetPanReference() const {
    const auto [panning, tilting] = FindHead();
    const Vector3f panAxis = panning ? panning->HostAxisDirection : -yAxis;
    Vector3f tiltAxis = tilting ? tilting->HostAxisDirection : xAxis;
    // This is the turn that GetPartRotation makes for the trim alone, so the reference moves with
    // the trimmed head.
    if (PanTrim != 0)
        tiltAxis.Transform(MakeRotation(panAxis, GetSign(PanInverse) * PanTrim * radiansPerDegree));
    tiltAxis *= GetSign(TiltInverse);

    // A pan axis that points up and PanInverse each reverse the sense of turning, and together
    // they cancel out. With the fallback axes and no trim or inversion, the result is not mirrored
    // and the angle is 0.
    const bool mirrored = PanInverse != (panAxis.y > 0);
    return {tilting ? tilting->HostAxisOrigin : Vector3f(), mirrored,
            GetSign(mirrored) * std::atan2(tiltAxis.z, tiltAxis.x)};
}

Vector3f LightingFixture::GetPanReferenceAngles() const {
    const PanReference reference = GetPanReference();
    // The same sign is already in the angle, so this takes it out again and leaves the plain
    // direction of the tilt axis.
    const float angle = GetSign(reference.Mirrored) * reference.Angle;
    return (MakeRotation(yAxis, angle) * GetSceneTransformation()).GetEulerAngles();
}

}  // namespace Model::Base
