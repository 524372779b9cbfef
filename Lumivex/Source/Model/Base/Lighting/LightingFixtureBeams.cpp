/*
 * Carries a fixture's optical and mechanical settings into the state of its beams and into the
 * generated bodies of its lenses and its accessory. UpdateLightBeamSettings pairs each beam with
 * the light source of the same index and works out its lens and its placement. UpdateLensBodies
 * and UpdateAccessoryBody rebuild meshes from the housings of the parts, so they have to run again
 * when a housing, the optics or a shutter setting changes. The length of a front mount moves both
 * the origin of the light and the accessory towards negative y.
 */
#include <algorithm>

#include "Model/Base/Fixtures/Rotations.h"
#include "Model/Base/Lighting/LightingFixture.h"
#include "Model/Base/Lighting/LightingFixtureAccessoryBody.h"
#include "Model/Base/Lighting/LightingFixturePart.h"
#include "Model/Base/Optics/LightingFixtureLightSource.h"

// The beams of a lighting fixture, and the lenses and accessories that are made to fit it.
namespace Model::Base {

using AccessoryKinds = LightingFixtureAccessoryBody::Kinds;
using LightSource = LightingFixtureLightSource;

namespace {

constexpr float usualDoorAngle = 35;  // degrees

// Relies on the order of HousingType: an enumerator placed between Tube and Panel gets a lens as
// well.
bool HasLens(const Housing& housing) {
    return housing.BodyModel >= HousingType::Tube && housing.BodyModel <= HousingType::Panel;
}

// A zero divisor gives 1, which leaves the scaled side as it was instead of making it infinite.
float GetRatio(float a, float b) {
    return b != 0 ? a / b : 1;
}

// Is 0 without a mount or when the mount has no part, so callers can subtract the result
// unconditionally.
float GetFrontMountLength(const LightingFixture& fixture) {
    const LightingFixturePart* part =
        fixture.FrontMount ? fixture.FrontMount->FindPart(0) : nullptr;
    return part ? part->Body->Housing.BodyLength : 0;
}

void UpdateLens(const LightSource& source, const LightingFixturePart* part, float extent,
                LightBeamState& state) {
    // The flat defaults are written first because the state is edited in place: a beam whose part
    // has lost its lens must not keep the old one.
    state.OpticsBody = false;
    state.OpticsBodySize = {extent, extent};
    state.OpticsBodyAngle = 0;
    if (!part || !HasLens(part->Body->Housing))
        return;

    const Housing& housing = part->Body->Housing;
    const float length = housing.BodyApertureWidth;
    const float angle = source.GetActiveOptics() ? source.GetActiveOptics()->EmissionAngle : 0;
    const bool isTube = housing.BodyModel == HousingType::Tube;
    // Without an emission angle the lens stays flat and takes the proportions of the housing. An
    // aperture width of 0.2 on a housing 0.6 wide and 0.3 high gives 0.2 by 0.1.
    if (!isTube && angle == 0) {
        state.OpticsBodySize = {length, length * GetRatio(housing.BodyHeight, housing.BodyWidth)};
        return;
    }
    state.OpticsBody = true;
    state.OpticsBodySize = {length, housing.BodyHeight / 2};
    // The emission angle counts here for a tube alone. A tube without one, and any other curved
    // lens, gets 180 degrees, which is stored in radians.
    state.OpticsBodyAngle = (isTube && angle != 0 ? angle : 180) * radiansPerDegree;
}

void UpdatePlacement(const LightingFixture& fixture, const LightSource& source,
                     LightBeamState& state) {
    using Locations = LightSource::Locations;
    // A custom location is taken as it stands and needs no host part. Otherwise the part decides,
    // and if there is none the state keeps its earlier placement.
    if (source.Location == Locations::Custom) {
        state.Center = source.CustomLocationCenter;
        state.Direction = source.CustomLocationDirection;
        state.Normal = source.CustomLocationNormal;
    } else if (const LightingFixturePart* part = fixture.FindPart(source.HostPartIndex)) {
        state.Center = source.Location == Locations::SecondPoint ? part->Body->GetSecondPoint()
                                                                 : part->Body->GetAperturePoint();
        state.Direction = -yAxis;
    } else {
        return;
    }

    // A front mount affects just the light that leaves straight along negative y. The comparison
    // is exact, so a custom direction that is slightly tilted passes by the mount unchanged.
    if (source.Location == Locations::SecondPoint || state.Direction != -yAxis)
        return;
    // The light leaves a scroller at its front, and a mirror in its middle, back towards the lens.
    if (const LightingFixture* mount = fixture.FrontMount.Get();
        mount && mount->CanMove() && !mount->Parts.IsEmpty()) {
        // With the aperture at y = -0.3 and a mount 0.1 long, the beam of a mirror starts at -0.35
        // and points to positive y, while that of a scroller starts at -0.4 and keeps its
        // direction.
        state.Center.y -= GetFrontMountLength(fixture) / 2;
        state.Direction = yAxis;
    } else {
        state.Center.y -= GetFrontMountLength(fixture);
    }
}

AccessoryKinds GetAccessoryKind(LightingFixture::AccessoryTypes accessory) {
    using enum LightingFixture::AccessoryTypes;
    switch (accessory) {
        case TopHat:
            return AccessoryKinds::TopHat;
        case HalfHat:
            return AccessoryKinds::HalfHat;
        case ColorExtender:
            return AccessoryKinds::Snoot;
        case Barndoors:
            return AccessoryKinds::BarnDoors;
        case SoftBox:
            return AccessoryKinds::Horn;
        // Accessories without a body of their own become None, which makes UpdateAccessoryBody
        // drop the mesh of an earlier one.
        default:
            return AccessoryKinds::None;
    }
}

}  // namespace

void LightingFixture::UpdateLightBeamSettings() {
    const auto beams = GetBeams();
    // The index is used for LightSources too, so the beams must be in the order of the light
    // sources and must not outnumber them.
    for (uint32_t i = 0; i < beams.size(); ++i) {
        LightBeam& beam = *beams[i];
        beam.EditState([&](LightBeamState& state) {
            state.Photometry = Photometry;
            // A video panel is seen but lights nothing, even when the override asks for light.
            state.ThrowsLight = ThrowsLightOverride && beam.Kind != LightSourceKind::VideoPanel;
            state.ExternalShutters =
                HasBarndoors() && GetApertureShape(beam.ApertureType) != ApertureShape::Annular;
            state.DisplayTestCard = DisplayTestCard;
            UpdateLens(*LightSources[i], FindPart(LightSources[i]->HostPartIndex), beam.Extent,
                       state);
            UpdatePlacement(*this, *LightSources[i], state);
        });
    }
}

void LightingFixture::RefreshSlotFrames() {
    // The first beam alone receives the frames. Without beams there is no state to edit.
    if (GetBeams().empty())
        return;
    GetBeams().front()->EditState([&](LightBeamState& state) {
        const auto& frames = SlotFrames->Frames;
        // Every entry is written, not just those in use: after a change from five frames to three,
        // the fourth and fifth are overwritten from a null frame.
        for (uint32_t i = 0; i < Parameters::maxSlotFrameCount; ++i)
            state.Parameters.SlotFrames[i] =
                FrameState::FromFrame(i < frames.GetCount() ? frames[i] : nullptr);
        state.Parameters.SlotFrames.Count =
            std::min(frames.GetCount(), Parameters::maxSlotFrameCount);
        state.Parameters.SlotFramesAngle = SlotFramesAngle;
    });
}

LightingFixturePart* LightingFixture::GetFrontMountHostPart() const {
    const LightSource* only = nullptr;
    for (const LightSource* source : LightSources) {
        // The exchange hands back the source found before. That is null for the first one that
        // isn't a glow, so a second one ends the search: the mount needs a single source to sit in
        // front of.
        if (source->Kind != LightSourceKind::Glow && std::exchange(only, source))
            return nullptr;
    }
    return AcceptsFrontMount && only ? FindPart(only->HostPartIndex) : nullptr;
}

void LightingFixture::UpdateLensBodies() {
    for (uint32_t i = 0; i < Parts.GetCount(); ++i) {
        const Housing& housing = Parts[i]->Body->Housing;
        if (!HasLens(housing))
            continue;
        LightingFixtureLensBody& lens = *Parts[i]->LensBody.Get();
        lens.Kind = LightingFixtureLensBody::Kinds::Generated;
        lens.Offset = Parts[i]->Body->GetAperturePoint().y;
        lens.Width = housing.BodyWidth;
        lens.Depth = housing.BodyHeight / 2;
        // The index is cast because HostPartIndex is signed. A part that hosts no light source
        // still gets a lens, with an angle of 0 unless it is a tube.
        const LightSource* source = LightSources.Find(
            [&](const LightSource& each) { return each.HostPartIndex == int32_t(i); });
        lens.Angle =
            source && source->GetActiveOptics() ? source->GetActiveOptics()->EmissionAngle : 0;
        if (lens.Angle == 0 && housing.BodyModel == HousingType::Tube)
            lens.Angle = 360;  // none is given
        lens.BuildBodyModel();
    }
}

void LightingFixture::UpdateAccessoryBody() {
    // The accessory is fitted to the housing of part 0, so a fixture with several parts or with
    // none keeps its accessory body untouched.
    if (Type != Types::Conventional || Parts.GetCount() != 1)
        return;
    LightingFixtureAccessoryBody& accessory = *AccessoryBody.Get();
    const AccessoryKinds kind = GetAccessoryKind(ExternalAccessory);
    // Nothing was there and nothing is wanted, so there is no mesh to build. A change from barn
    // doors to None passes this test and rebuilds the body, or the doors would stay visible.
    if (kind == AccessoryKinds::None && accessory.Kind == kind)
        return;

    const Housing& housing = Parts[0]->Body->Housing;
    accessory.Kind = kind;
    accessory.Color = housing.BodyColor;
    accessory.AperturePoint =
        Parts[0]->Body->GetAperturePoint() - yAxis * GetFrontMountLength(*this);
    // Both sides are set afresh on each call because UpdateBarndoorLeaves scales them in place.
    // Without this the doors would shrink with every update.
    accessory.Width = accessory.Height = housing.BodyApertureWidth;
    if (HasBarndoors())
        UpdateBarndoorLeaves(housing);
    accessory.BuildBodyModel();
}

void LightingFixture::UpdateBarndoorLeaves(const Housing& housing) {
    LightingFixtureAccessoryBody& doors = *AccessoryBody.Get();
    // The count is tested before LightSources[0] is read, which keeps a fixture without light
    // sources from indexing an empty list.
    const bool isFlood =
        housing.BodyModel == HousingType::Box && LightSources.GetCount() == 1 &&
        GetApertureShape(LightSources[0]->ApertureType) == ApertureShape::Rectangular;
    // The longer side keeps the aperture width and the other shrinks in proportion: an aperture of
    // 0.3 on a housing 0.4 wide and 0.2 high gives doors 0.3 by 0.15.
    if (isFlood && housing.BodyWidth > housing.BodyHeight)
        doors.Height *= GetRatio(housing.BodyHeight, housing.BodyWidth);
    else if (isFlood)
        doors.Width *= GetRatio(housing.BodyWidth, housing.BodyHeight);

    const LightingFixtureOptics* optics = GetActiveOptics();
    // The doors start at half of the widest field, so that they just clear the beam: a mean angle
    // of 50 degrees gives 25.
    doors.DoorBaseAngle = optics ? optics->MaxField.GetMeanAngle() / 2 : usualDoorAngle;
    // Barn doors share their values with the framing shutters, which is why SetFeatureValue calls
    // UpdateAccessoryBody after an insertion or a rotation.
    doors.DoorInsertions = FramingShutterDepths;
    doors.Rotation = FramingShuttersAngle;
}

}  // namespace Model::Base
