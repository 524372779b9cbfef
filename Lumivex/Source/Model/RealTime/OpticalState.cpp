/*
 * Merges the optics of an accessory into those of a device and works out how much light passes
 * them. Combine picks a rule for each value: shares of light stack, offsets add up, scales
 * multiply, and for others the stronger one wins. The defaults of an untouched state are neutral
 * under these rules.
 */
#include "Model/RealTime/OpticalState.h"

#include <algorithm>

namespace Model::RealTime {

using Core::Types::Composite::Vector3f;

namespace {

// Of two things in a row that each take a share of the light.
float Stack(float a, float b) {
    // Two halves give 0.75, since the second takes half of what the first lets through. The result
    // stays within 0 to 1 if both are.
    return 1 - (1 - a) * (1 - b);
}

void CombineMedia(OpticalState::MediaValues& media, const OpticalState::MediaValues& other) {
    media.Segment1 += other.Segment1;
    media.Segment2 += other.Segment2;
    media.XScale *= other.XScale;
    media.YScale *= other.YScale;
    media.XKeystone += other.XKeystone;
    media.YKeystone += other.YKeystone;
    media.XShift += other.XShift;
    media.YShift += other.YShift;
}

// Zero counts as not set, so an accessory can replace a position but cannot bring it back to the
// centre.
void CombineMotion(OpticalState::MotionPart& part, const OpticalState::MotionPart& other) {
    part.Pan = other.Pan != 0 ? other.Pan : part.Pan;
    part.Tilt = other.Tilt != 0 ? other.Tilt : part.Tilt;
    part.Pitch = other.Pitch != 0 ? other.Pitch : part.Pitch;
    part.Spinning |= other.Spinning;
}

}  // namespace

void OpticalState::Combine(const OpticalState& other) {
    for (size_t i = 0; i < std::min(Cells.size(), other.Cells.size()); ++i) {
        Cells[i].Closure = Stack(Cells[i].Closure, other.Cells[i].Closure);
        // The order of the special values matters: closed (-1) beats open (-2), and a frequency
        // beats both.
        Cells[i].Strobe = std::max(Cells[i].Strobe, other.Cells[i].Strobe);
        Cells[i].Zoom = std::max(Cells[i].Zoom, other.Cells[i].Zoom);
    }
    Darkening = Stack(Darkening, other.Darkening);
    for (size_t i = 0; i < Flags.size(); ++i)
        Flags[i] = Stack(Flags[i], other.Flags[i]);
    for (size_t i = 0; i < Frosts.size(); ++i)
        Frosts[i] = std::min(Frosts[i] + other.Frosts[i], 1.f);
    Focus = std::min(Focus, other.Focus);
    Iris = std::max(Iris, other.Iris);
    FilamentAngle += other.FilamentAngle;
    for (size_t i = 0; i < Blades.size(); ++i) {
        Blades[i].Position = std::max(Blades[i].Position, other.Blades[i].Position);
        Blades[i].Angle += other.Blades[i].Angle;
    }
    ShutterRotation += other.ShutterRotation;
    CombineMedia(Media, other.Media);

    // A plain spotlight has no motion parts, and its yoke must still move it.
    MotionParts.resize(std::max(MotionParts.size(), other.MotionParts.size()));
    for (size_t i = 0; i < other.MotionParts.size(); ++i)
        CombineMotion(MotionParts[i], other.MotionParts[i]);
}

Vector3f OpticalState::ComputeFilteredColor(bool active, const FlagColors& colors,
                                            bool insertionOpens) const {
    constexpr Vector3f clear{1, 1, 1};
    if (!active)
        return clear;
    // Only a fully closed iris matters here; one that is partly closed does not dim the colour.
    if (Iris == 1)
        return {};
    Vector3f light = clear * (1 - Darkening);
    for (size_t i = 0; i < Flags.size(); ++i) {
        // If insertion opens, a flag inserted by 0.25 covers 0.75 of the light. A cover of 0.5
        // with a transmission of (0, 1, 1) passes (0.5, 1, 1), and the flags multiply.
        const float covered = insertionOpens ? 1 - Flags[i] : Flags[i];
        const Vector3f passed = colors[i] * covered + clear * (1 - covered);
        light = {light.x * passed.x, light.y * passed.y, light.z * passed.z};
    }
    return light;
}

}  // namespace Model::RealTime
