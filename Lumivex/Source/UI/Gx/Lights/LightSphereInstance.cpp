/*
 * Turns a glowing sphere or a pixel tube into one record for the device. Snapshot builds a fresh
 * record and compares it with the last, Derive adds what depends on visibility and shadow casters,
 * and Upload sends the record if either has found a change. They run in this order, and the stale
 * flag gathers changes until an upload takes them.
 */
#include "UI/Gx/Lights/LightSphereInstance.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <numbers>

#include "Model/Base/Fixtures/Fixture.h"
#include "UI/Gx/Bodies/BodyShadowCasters.h"
#include "UI/Gx/Lights/BeamChanges.h"

namespace UI::Gx {

using namespace Model::Base;
using Core::Types::Composite::Sphere;
using Core::Types::Composite::Vector3f;

namespace {

constexpr float pi = std::numbers::pi_v<float>;
constexpr float minRadius = 0.001f;
constexpr float faintestLux = 0.1f;  // where its light ends

}  // namespace

LightSphereInstance::LightSphereInstance(const Fixture& shape, Core::Types::Ref<LightSphere> sphere)
    : LightInstance(shape, nullptr), sphere(std::move(sphere)) {
    category.kind = LightSourceCategory::Kinds::Sphere;
}

LightSphereInstance::LightSphereInstance(const Fixture& fixture, const LightBeam& tube)
    : LightInstance(fixture, &tube), tubeStates(new LightBeamState[2]) {
    category.kind = LightSourceCategory::Kinds::PixelTube;
}

float LightSphereInstance::SnapshotSphere(OmniLight& light) {
    const LightSphereRealTimeParameters now = sphere->Snapshot();
    throwsLight = now.ThrowsLight;
    color = now.Color;
    light.position = now.Transformation.GetTranslation();
    light.radius = now.Radius;
    light.candela = now.Color * (now.Lumen / (4 * pi));
    return now.Lumen;
}

float LightSphereInstance::SnapshotTube(OmniLight& light) {
    constexpr float flatEmissionAngle = 2 * pi / 2.4f;
    // Taken before current flips: the two states swap roles at each snapshot, so the last one can
    // be compared without a copy.
    const LightBeamState& before = tubeStates[current];
    LightBeamState& now = tubeStates[current ^= 1];
    modelBeam->Snapshot(now);
    const BeamParameters& beam = now.Parameters;
    if (isNew || CellsDiffer(beam, before.Parameters)) {
        for (LightCell& cell : cells)
            cell.size.y = now.OpticsBodySize.y;
        color = ColorCells(beam);
    }
    throwsLight = now.ThrowsLight;
    light.position = beam.Transform.TransformPoint(now.Center);
    light.radius = modelBeam->Extent;
    light.along = beam.Transform.GetRow(0).Normalized();
    light.front = -beam.Transform.GetRow(1).Normalized();
    light.emissionAngle =
        now.OpticsBody ? std::clamp(now.OpticsBodyAngle, 0.1f, 2 * pi) : flatEmissionAngle;
    light.tubeRadius = now.OpticsBody ? now.OpticsBodySize.y : 0;
    const float lumen = beam.GetZoomedAngle(&BeamProfile::Lumen) * beam.IntensityScale;
    // A wedge of a sphere with angle a covers 2a steradians; a full turn gives 4 pi, as for the
    // sphere above.
    light.candela = Vector3f{1, 1, 1} * (lumen / (2 * light.emissionAngle));
    const float width =
        now.OpticsBody ? light.tubeRadius * light.emissionAngle : now.OpticsBodySize.y;
    // Luminance of a diffuse surface: 314 lumens from 1 m by 0.02 m give about 5000 candela per
    // square metre. The lower bound keeps a body without area from dividing by zero.
    light.lensLuminance = lumen / (pi * std::max(now.OpticsBodySize.x * width, 1e-6f));
    return lumen;
}

void LightSphereInstance::Snapshot() {
    OmniLight light;
    const bool threwLight = throwsLight;
    const float lumen = sphere ? SnapshotSphere(light) : SnapshotTube(light);
    light.radius = std::max(minRadius, light.radius);
    // By the inverse square law 1257 lumens fall to 0.1 lux at 31.6 m from the centre, and the
    // radius is taken off that. Without lumens the range is 0.
    light.range = std::max(0.0f, std::sqrt(lumen / (4 * pi * faintestLux)) - light.radius);
    hasMoved |= light.position != record.position || light.range != record.range;
    // Bytes are compared, so a record that holds a NaN still equals itself. Upload sets the
    // emitters and isShown in a copy, which keeps them out of this comparison.
    isRecordStale |= throwsLight != threwLight || areCellsStale ||
                     std::memcmp(&light, &record, sizeof light) != 0;
    record = light;
}

void LightSphereInstance::Derive(bool hidden, const BodyShadowCasters& casters,
                                 bool recheckShadow) {
    isNew = false;
    // Added to the flag, since Derive can run twice in a frame and the second call sees no change
    // in hidden.
    isRecordStale |= std::exchange(wasHidden, hidden) != hidden;
    isLit = !hidden && color != Vector3f();
    emits = isLit && throwsLight && record.range > 0 && std::isfinite(record.range) &&
            record.position.IsFinite();
    CheckShadow(recheckShadow, [&] {
        return casters.ComputeOmniShadowCasterHash({record.position, record.range}, &fixture);
    });
}

void LightSphereInstance::Upload(LightList& list) {
    UploadCells(list);
    if (!std::exchange(isRecordStale, false))
        return;
    OmniLight shown = record;
    shown.emitters = emitters;
    shown.isShown = !wasHidden;
    list.SetLight(slot, shown,
                  emits ? LightReach(Sphere{record.position, record.range}) : LightReach());
}

}  // namespace UI::Gx
