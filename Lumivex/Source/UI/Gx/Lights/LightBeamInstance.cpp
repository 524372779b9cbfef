/*
 * Follows one beam of a fixture from the model's state to the record that is handed to the light
 * list. Snapshot fetches the state, compares it with the last one and raises flags for what
 * differs; Derive recomputes the flagged parts; Upload passes the record on if it is stale. They
 * have to run in that order, and flags pile up until Derive has dealt with them. Within Derive,
 * geometry comes first, since the doors take their angle and tangent from it.
 */
#include "UI/Gx/Lights/LightBeamInstance.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <tuple>

#include "Model/Base/Lighting/LightingFixture.h"
#include "UI/Gx/Bodies/BodyShadowCasters.h"
#include "UI/Gx/Lights/BeamArithmetic.h"
#include "UI/Gx/Lights/BeamChanges.h"
#include "UI/Gx/Lights/LaserBeams.h"
#include "UI/Gx/Lights/ShadowMapRenderer.h"

namespace UI::Gx {

using namespace Model::Base;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;
using Core::Types::Composite::Vector4f;
using ApertureModes = LightSourceCategory::ApertureModes;
using Kinds = LightSourceCategory::Kinds;

namespace {

constexpr float pi = std::numbers::pi_v<float>;
constexpr float minAngle = 0.1f, maxAngle = 178;  // degrees; beyond them no apex can be found
// A lens without size would put the apex on the lens itself and the near plane at 0.
constexpr float minLensSize = 0.01f;              // metres

// The angle is a full one, so dividing by 360 both halves it and turns it into radians: 90 degrees
// give 1.
float GetHalfTangent(float degrees) {
    return float(std::tan(degrees * std::numbers::pi / 360));
}

float LimitAngle(float degrees) {
    // The comparison is written so that NaN, too, ends as the smallest angle.
    return degrees > minAngle ? std::min(degrees, maxAngle) : minAngle;
}

float GetDrawnAngle(const BeamProfile& profile, bool withTail) {
    return withTail ? profile.TailAngle : profile.CutoffAngle;
}

ApertureModes ChooseApertureMode(const LightBeam& beam) {
    constexpr float longAspect = 1.15f;
    const ApertureShape shape = GetApertureShape(beam.ApertureType);
    if (ShowsPictures(beam.Kind))
        return ApertureModes::Masked;
    if (beam.Cells.size() > 1) {
        // Several cells count as compact if they are nearly square together, or if there are more
        // than four and the beam is marked so; a row of three with an aspect of 3 is long.
        const bool isCompact = (beam.SegmentedApertureCompact && beam.Cells.size() > 4) ||
                               beam.AspectRatio < longAspect;
        return isCompact ? ApertureModes::Compact : ApertureModes::Long;
    }
    if (shape == ApertureShape::Rectangular && beam.AspectRatio > longAspect)
        return ApertureModes::Long;
    return shape == ApertureShape::Annular ? ApertureModes::Compact : ApertureModes::Masked;
}

uint32_t ChooseImageSize(const LightingFixture& fixture, const LightBeam& beam) {
    if (beam.Kind == LightSourceKind::Video || beam.Kind == LightSourceKind::Laser)
        return 1024;
    if (beam.Kind == LightSourceKind::VideoPanel)
        return 512;
    if (beam.Kind != LightSourceKind::Light)
        return 128;
    if (beam.ApertureType == ApertureType::Projector)
        return 1024;
    const bool takesGobos = fixture.HasGoboSlot || !fixture.Wheels.IsEmpty();
    return beam.ApertureType == ApertureType::Profile ||
                   (beam.ApertureType == ApertureType::Beam && takesGobos)
               ? 512
               : 128;
}

uint32_t ChooseShadowSize(const LightBeam& beam, const LightBeamState& state) {
    if (beam.Kind == LightSourceKind::Video)
        return 256;
    if (beam.Kind == LightSourceKind::Laser)
        return 512;
    if (beam.Kind != LightSourceKind::Light)
        return 128;
    // A performer 12 m away still takes several texels.
    const float widest = GetDrawnAngle(state.Parameters.WideProfile, state.Photometry);
    // The wide end of the zoom decides, not its present place, so that zooming leaves the size of
    // the map alone. A wide beam spreads its texels thinner: 60 degrees take 256, 120 take 512.
    return widest > 110 ? 512 : widest > 55 ? 256 : 128;
}

BeamLight::Lens GetLens(ApertureType type) {
    if (type == ApertureType::Fresnel)
        return BeamLight::Lens::Fresnel;
    const ApertureShape shape = GetApertureShape(type);
    return shape == ApertureShape::Circular  ? BeamLight::Lens::Round
           : shape == ApertureShape::Annular ? BeamLight::Lens::Ring
                                             : BeamLight::Lens::Rectangular;
}

// How soft shadows are, from 0 to 1, by the face of the lamp and its frost.
float GetShadowSoftness(ApertureType type, float frost) {
    using enum ApertureType;
    if (type == Profile || type == Projector || type == Beam)
        return frost;
    if (type == PlanoConvex || type == Par || type == SymmetricFlood || type == AsymmetricFlood)
        return 0.6f * frost + 0.4f;
    // This relies on the order of the enumerators from Fresnel to FresnelRing. Without frost these
    // start at 0.7, the group above at 0.4; types in no group get 0.
    return type >= Fresnel && type <= FresnelRing ? 0.3f * frost + 0.7f : 0;
}

Vector3f GetPerpendicular(const Vector3f& direction, const Vector3f& wanted) {
    // Takes from `up` what lies along the direction, which must have length 1. If the wanted
    // vector is parallel to it, the y axis is tried; if that is parallel too, the beam is vertical
    // and the z axis is perpendicular.
    for (const Vector3f& up : {wanted, Vector3f{0, 1, 0}}) {
        if (const Vector3f across = up - direction * up.Dot(direction); across.GetLength() > 1e-4f)
            return across.Normalized();
    }
    return {0, 0, -1};
}

// Points are multiplied as rows here, so a column's dot product with a point gives one coordinate
// of the result.
Vector4f GetColumn(const Matrix4f& matrix, int column) {
    return {matrix.m[0][column], matrix.m[1][column], matrix.m[2][column], matrix.m[3][column]};
}

// Each is what a part of the work follows from.
auto GetPlacement(const LightBeamState& state) {
    const BeamParameters& beam = state.Parameters;
    // std::tie holds references, not copies, so the states must outlive the tuple. A value that
    // DeriveGeometry newly reads from the state has to be compared here or in GetOptics, or its
    // changes go unnoticed.
    return std::tie(state.ThrowsLight, state.Center, state.Direction, state.Normal, beam.Transform,
                    beam.PhaseScale, beam.Media.XShift, beam.Media.YShift);
}
auto GetOptics(const LightBeamState& state) {
    const BeamParameters& beam = state.Parameters;
    return std::tie(state.Photometry, beam.Zoom, beam.NarrowProfile, beam.WideProfile,
                    beam.FilamentAngle);
}
auto GetShaping(const LightBeamState& state) {
    const BeamParameters& beam = state.Parameters;
    return std::tie(state.ExternalShutters, beam.Iris, beam.Focus, beam.Frost, beam.Shutters,
                    beam.ShutterRotation);
}
auto GetContent(const LightBeamState& state) {
    // The count is compared as well as the frame, so a new count makes new content even if the
    // frame compares equal.
    return std::tie(state.Image, state.ImageSequence, state.LaserFrame, state.LaserFrameCount,
                    state.Parameters.Media);
}

}  // namespace

LightBeamInstance::LightBeamInstance(const LightingFixture& fixture, const LightBeam& beam)
    : LightInstance(fixture, &beam) {
    category.kind = beam.Kind == LightSourceKind::Glow    ? Kinds::Glow
                    : beam.Kind == LightSourceKind::Laser ? Kinds::Laser
                                                          : Kinds::Beam;
    category.apertureMode = ChooseApertureMode(beam);
    if (category.apertureMode == ApertureModes::Masked)
        category.imageSize = ChooseImageSize(fixture, beam);
}

void LightBeamInstance::Snapshot() {
    const LightBeamState& before = states[current];
    // `before` is bound before the index flips, so it keeps naming the last state while the other
    // slot is overwritten.
    LightBeamState& now = states[current ^= 1];
    modelBeam->Snapshot(now);
    category.hasBarnDoors = now.ExternalShutters;
    // This follows from the kind, the wide profile and the photometry switch. The last two are
    // part of the optics, so a new size comes with new geometry, which places the shadow map
    // again.
    category.shadowSize = ChooseShadowSize(*modelBeam, now);

    const bool optics = GetOptics(now) != GetOptics(before);
    const bool shaping =
        GetShaping(now) != GetShaping(before) || FramesDiffer(now.Parameters, before.Parameters);
    const bool content = GetContent(now) != GetContent(before);
    bool spread = false;
    if (optics || shaping) {
        const std::pair earlier(frost, goboScale);
        frost = ComputeBeamFrost(now.Parameters);
        goboScale = ComputeGoboExtentScale(now.Parameters, now.Photometry);
        // Moving a shutter is shaping, yet often leaves frost and scale as they were; the geometry
        // is then kept.
        spread = earlier != std::pair(frost, goboScale);
    }
    // Flags are added to, not assigned, so a change survives if Snapshot runs again before Derive.
    hasGeometryChanged |= optics || spread || GetPlacement(now) != GetPlacement(before);
    haveColorsChanged |= CellsDiffer(now.Parameters, before.Parameters);
    hasPhotometryChanged |= optics || shaping || content ||
                            now.Parameters.IntensityScale != before.Parameters.IntensityScale;
    needsProfile |= optics || (shaping && now.HasSegmentedGobos() != before.HasSegmentedGobos());
    needsImage |= optics || shaping || content;
}

void LightBeamInstance::Derive(bool hidden, const BodyShadowCasters& casters, bool recheckShadow) {
    // The first call derives everything, whatever Snapshot found. Photometry needs no flag of its
    // own here, since changed colours bring it along.
    if (std::exchange(isNew, false))
        hasGeometryChanged = haveColorsChanged = needsProfile = needsImage = true;
    if (hasGeometryChanged)
        DeriveGeometry();
    if (haveColorsChanged)
        record.meanCellColor = ColorCells(GetState().Parameters);
    // The colour of a masked beam is the mean cell colour, so this must follow ColorCells.
    if (haveColorsChanged || hasPhotometryChanged)
        DerivePhotometry();
    isRecordStale |=
        hasGeometryChanged || haveColorsChanged || hasPhotometryChanged || hidden != wasHidden;
    hasGeometryChanged = haveColorsChanged = hasPhotometryChanged = false;
    wasHidden = hidden;
    // The doors have no flag of their own: a moved shutter marks the photometry as changed and so
    // makes the record stale.
    if (isRecordStale)
        DeriveBarnDoors();

    isLit = !hidden && record.color != Vector3f() && record.meanCellColor != Vector3f();
    // A glow can be lit and seen but throws no light on others, nor does a beam whose apex could
    // not be computed.
    emits = isLit && GetState().ThrowsLight && category.kind != Kinds::Glow && cone.apex.IsFinite();
    CheckShadow(recheckShadow, [&] { return casters.ComputeSpotShadowCasterHash(cone, &fixture); });
}

void LightBeamInstance::DeriveGeometry() {
    const LightBeamState& state = GetState();
    const BeamParameters& beam = state.Parameters;
    const float cellAngle = WidenCone(ComputeDrawnAngle(state, frost), goboScale);
    // The whole beam may be wider than one of its cells: PhaseScale stretches the angle, and the
    // cell's tangent is kept from exceeding the beam's.
    angle = LimitAngle(cellAngle * beam.PhaseScale);
    const float tangent = record.coneTangent = GetHalfTangent(angle);
    record.cellTangent = std::min(GetHalfTangent(LimitAngle(cellAngle)), tangent);
    // One over half the cell's angle in radians: 60 degrees give about 1.91.
    record.profileScale = 360 / (pi * cellAngle);

    const float lensSize = std::max(modelBeam->Extent, minLensSize);
    // The apex lies where the cone just fills the lens: 0.2 m at 90 degrees put it 0.1 m behind, a
    // narrower beam further back.
    const float near = record.apexDistance = lensSize / 2 / tangent;
    record.inset = Vector2f{modelBeam->Extent - modelBeam->ExtentWidth,
                            modelBeam->Extent - modelBeam->ExtentHeight} /
                   (2 * tangent);
    // What lies beside a bar would stand between the wall before it and an apex metres behind it.
    const float thickness = std::min(modelBeam->ExtentWidth, modelBeam->ExtentHeight);
    // Moves the shadow's viewpoint to the apex that the bar's thickness alone would have. A bar of
    // 1 m by 0.1 m at 90 degrees has its apex 0.5 m behind; the setback of 0.45 m leaves 0.05 m.
    record.shadowSetback = category.apertureMode == ApertureModes::Long
                               ? near - std::max(thickness, minLensSize) / 2 / tangent
                               : 0;
    const float far = record.farDistance = category.kind == Kinds::Laser ? 2000 : 500;
    record.direction = beam.Transform.TransformVector(state.Direction).Normalized();
    record.up = GetPerpendicular(record.direction, beam.Transform.TransformVector(state.Normal));
    record.side = record.direction.Cross(record.up);
    record.lensCentre = beam.Transform.TransformPoint(state.Center);
    record.apex = record.lensCentre - record.direction * near;

    // The image is 2 wide, so a shift of 0.5 moves it by 1, half its width.
    const Vector2f shift{2 * beam.Media.XShift, 2 * beam.Media.YShift / modelBeam->VideoAspect};
    view.view.SetLookAt(record.apex, record.apex + record.direction * far, record.up);
    // Depth runs from 0 at the lens to 1 at near + far from the apex. The shifts stand in the row
    // multiplied by z, so they grow with distance and stay constant in the image.
    view.projection = {{{1 / tangent, 0, 0, 0},
                        {0, 1 / tangent, 0, 0},
                        {shift.x, shift.y, -(near + far) / far, -1},
                        {0, 0, -near * (near + far) / far, 0}}};
    view.nearDistance = near;
    view.farDistance = near + far;
    const Matrix4f toBeam = view.view * view.projection;
    record.toX = GetColumn(toBeam, 0);
    record.toY = GetColumn(toBeam, 1);
    record.toW = GetColumn(toBeam, 3);
    record.isRound = modelBeam->FitsCircle && modelBeam->Kind == LightSourceKind::Light;

    // Needs the angle, tangent, apex distance and setback set above, as GetShadowShare reads them.
    PlaceShadowMap();
    // The map spans twice its tangent at distance 1, so the last factors are one texel there. A
    // blur radius of 2 gives 1.1 texels.
    record.shadowBlur = (0.8f + 0.15f * GetShadowBlurRadius()) * 2 * tangent /
                        (GetShadowShare() * category.shadowSize);

    // Cones much narrower than a degree cannot be tested in single precision.
    const float reach =
        std::max(tangent * (record.isRound ? 1 : std::numbers::sqrt2_v<float>), GetHalfTangent(1));
    const Vector3f axis =
        record.direction + (record.side * shift.x + record.up * shift.y) * tangent;
    // The cone takes sine and cosine of its half angle; with the tangent as `reach`, the sine is
    // reach * cosine.
    const float cosine = 1 / std::hypot(1.0f, reach);
    // A beam below one degree gets a cone of one degree, whose apex must move closer to still hold
    // the lens. The factor 1.5 leaves room for the corners of a square one, at 1.41 times its half
    // width.
    const float back = tangent < GetHalfTangent(1) ? lensSize / 2 / GetHalfTangent(1) * 1.5f : near;
    cone = {record.lensCentre - record.direction * back, axis.Normalized(), reach * cosine, cosine};
    hasMoved = true;
}

void LightBeamInstance::PlaceShadowMap() {
    const uint32_t columns = ShadowMapRenderer::GetColumns(category.shadowSize);
    const float radius = 0.5f / columns;
    // Slots fill a row, then a layer: with 4 columns, slot 21 is column 1, row 1 of layer 1,
    // centred at 0.375, 0.375.
    record.shadowCentre = {(2 * (slot % columns) + 1) * radius,
                           (2 * (slot / columns % columns) + 1) * radius,
                           float(slot / (columns * columns))};
    // Stays half a texel inside the tile, so that filtering does not mix in a neighbour's depths.
    record.shadowReach = radius - 0.5f / ShadowMapRenderer::layerSize;
    record.shadowScale = radius * GetShadowShare();
}

void LightBeamInstance::DerivePhotometry() {
    // What a lens scatters to the sides, which lets one see that a lamp is on.
    constexpr float strayShare = 0.01f;
    const LightBeamState& state = GetState();
    const bool isMasked = category.apertureMode == ApertureModes::Masked;
    const bool isSeenDirectly = IsLookedAt(modelBeam->Kind);
    record.color = !isMasked        ? ComputeBeamFilterColor(state.Parameters)
                   : isSeenDirectly ? Vector3f{1, 1, 1}  // each cell shows its own
                                    : record.meanCellColor;
    record.peakCandela = isSeenDirectly ? 0 : GetPeakCandela();
    record.lensArea = std::max(modelBeam->Area, 1e-6f);
    const float lumen =
        state.Parameters.GetZoomedAngle(&BeamProfile::Lumen) * state.Parameters.IntensityScale;
    // A surface that shines evenly to all sides has its lumens over pi times its area as
    // luminance: 10000 lm from 0.01 square metres give about 318000, of which a lamp shows a
    // hundredth.
    record.lensLuminance = lumen / (pi * record.lensArea) * (isSeenDirectly ? 1 : strayShare);
    record.imageSize = float(category.imageSize);
    record.hasDetail = state.HasSegmentedGobos() || category.apertureMode == ApertureModes::Long;
}

float LightBeamInstance::GetPeakCandela() const {
    const LightBeamState& state = GetState();
    const BeamParameters& beam = state.Parameters;
    const float lumen = beam.GetZoomedAngle(&BeamProfile::Lumen) * beam.IntensityScale;
    const float cutoff = LimitAngle(beam.GetZoomedAngle(&BeamProfile::CutoffAngle));
    if (category.kind == Kinds::Laser) {
        if (!state.LaserFrame)
            return 0;
        // Along a line, and far brighter than that, or nobody would see it.
        constexpr float visibility = 16;
        const auto lock = state.LaserFrame->Lock();
        // The light is spread over a strip as wide as a ray and as long as the drawn lines, both
        // in radians.
        return visibility * lumen /
               (laserBeamWidth * cutoff * pi / 180 * state.LaserFrame->GetWeightedLength());
    }
    if (!beam.WideProfile.CoreImage || !beam.NarrowProfile.CoreImage)
        return 0;
    // Without a beam image that shares the light among the facets, a prism only widens the beam.
    const float drawn = ComputeDrawnAngle(state, frost);
    const float widening = category.imageSize > 0 ? 1 : WidenCone(drawn, goboScale) / drawn;
    const float spread = WidenByFrost(cutoff, frost) * widening;
    float solidAngle = beam.WideProfile.CoreImage->GetSolidAngle(spread);
    // Zoom 0 is the wide profile and 1 the narrow one; equal images need no second look.
    if (beam.NarrowProfile.CoreImage != beam.WideProfile.CoreImage)
        solidAngle =
            std::lerp(solidAngle, beam.NarrowProfile.CoreImage->GetSolidAngle(spread), beam.Zoom);
    // A picture fills just part of its square: 16:9 and 9:16 both take 0.5625 of it.
    if (modelBeam->Kind == LightSourceKind::Video)
        solidAngle *= std::min(modelBeam->VideoAspect, 1 / modelBeam->VideoAspect);
    return solidAngle > 0 ? lumen / solidAngle : 0;
}

void LightBeamInstance::DeriveBarnDoors() {
    const BeamParameters& beam = GetState().Parameters;
    constexpr float wideOpen = 4;
    // Doors are measured in the beam's image, where 1 is the rim and 0 the middle, so 4 is well
    // outside the light.
    record.doors.fill(wideOpen);
    if (!category.hasBarnDoors)
        return;
    record.doorSoftness = std::max(GetKindScale(modelBeam->ApertureType, angle), 0.01f);
    for (size_t door = 0; door < record.doors.size(); ++door) {
        const float insertion = std::min(beam.Shutters[door].Position, 2.0f);
        // Insertion 0.5 at 60 degrees gives tan 15 / tan 30, about 0.46; 1 reaches the middle and
        // 2, the limit, the opposite rim at -1.
        if (insertion > 0)
            record.doors[door] = GetHalfTangent((1 - insertion) * angle) / record.coneTangent;
    }
    record.doorTurn = {std::cos(beam.ShutterRotation * pi / 180),
                       -std::sin(beam.ShutterRotation * pi / 180)};
}

void LightBeamInstance::Upload(LightList& list) {
    UploadCells(list);
    if (!std::exchange(isRecordStale, false))
        return;
    // Changes go to a copy, because Derive reads the record's colour again to decide whether the
    // beam is lit.
    BeamLight shown = record;
    shown.emitters = emitters;
    shown.lens = wasHidden ? BeamLight::Lens::Hidden : GetLens(modelBeam->ApertureType);
    if (!isLit)
        shown.color = {};
    // A beam that emits nothing gets an empty reach but keeps its record, so its lens can still be
    // drawn.
    list.SetLight(slot, shown, emits ? LightReach(cone) : LightReach());
}

// How much of its shadow map the beam fills. The lines at the rim of a laser's picture need a map
// around them. One of nearly 180 degrees would have a few texels for the whole stage: the rim of a
// narrower one serves the little light beyond it, and that at the ends of a bar up to its length
// ahead.
float LightBeamInstance::GetShadowShare() const {
    constexpr float widestMap = 140;
    const float ahead = record.apexDistance + std::max(modelBeam->Extent, minLensSize);
    // The beam's half width at that distance, seen from the moved viewpoint. Without a setback
    // this is the plain tangent, and up to 140 degrees the beam fills its map.
    const float beamTangent = record.coneTangent * ahead / (ahead - record.shadowSetback);
    const float mapTangent = category.kind == Kinds::Laser
                                 ? GetHalfTangent(angle + 0.5f)
                                 : std::min(beamTangent, GetHalfTangent(widestMap));
    return record.coneTangent / mapTangent;
}

ViewTransform LightBeamInstance::GetShadowView() const {
    ViewTransform shadowView = view;
    const float share = GetShadowShare();
    // The first two entries of the rows make up x and y, so scaling them shrinks the beam to its
    // share of the map, shift included.
    for (auto& row : shadowView.projection.m) {
        row[0] *= share;
        row[1] *= share;
    }
    // What lies ahead has a negative z, so adding the setback moves the viewpoint forward. Both
    // planes come nearer by as much and stay where they were on the stage; the depth terms are
    // then rebuilt from them.
    shadowView.view.m[3][2] += record.shadowSetback;
    const float near = shadowView.nearDistance -= record.shadowSetback;
    const float far = shadowView.farDistance -= record.shadowSetback;
    shadowView.projection.m[2][2] = -far / (far - near);
    shadowView.projection.m[3][2] = -near * far / (far - near);
    return shadowView;
}

int32_t LightBeamInstance::GetShadowBlurRadius() const {
    if (category.kind == Kinds::Laser)
        return 0;
    // More degrees would smear the shadow of a person until nothing is left of it; fewer texels
    // would show.
    constexpr float mostDegrees = 0.5f;
    constexpr int32_t leastTexels = 2;
    const float softness = GetShadowSoftness(modelBeam->ApertureType, frost);
    // At 512 texels and 60 degrees, half a degree is 4 texels. The upper bound shrinks with the
    // map: for 128 texels and softness 0 it is 2, just the lower one. A smaller map would cross
    // the bounds, which std::clamp does not allow.
    return std::clamp(
        int32_t(std::lround(mostDegrees * category.shadowSize / angle)), leastTexels,
        int32_t(std::lround(21 * softness) + 10) * int32_t(category.shadowSize) / 512);
}

}  // namespace UI::Gx
