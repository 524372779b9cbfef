#pragma once

#include <array>
#include <vector>

#include "Core/Types/Composite/Vector3f.h"

namespace Model::RealTime {

// What a device looks like at this moment, as its owner reads it from the simulation. Keep one and
// have it filled again: then nothing is allocated.
struct OpticalState {
    using Vector3f = Core::Types::Composite::Vector3f;

    // In place of a cell's frequency.
    static constexpr float strobeClosed = -1, strobeOpen = -2;

    struct Cell {
        Vector3f Color;     // linear AP1, with intensity and shutters in it
        float Closure = 0;  // the share of the last frames for which the shutters were closed
        float Strobe = strobeOpen;  // hertz
        float Zoom = 0;
        bool operator==(const Cell&) const = default;
    };
    struct Wheel {
        float Position = 0;   // in slots from 0
        float Rotation = 0;   // degrees
        float Insertion = 1;  // of an animation wheel into the beam
        float Approach = 0;   // the side that it comes from, degrees
        bool operator==(const Wheel&) const = default;
    };
    struct Blade {
        float Position = 0;
        float Angle = 0;  // degrees
        bool operator==(const Blade&) const = default;
    };
    struct MediaValues {
        float Segment1 = 0, Segment2 = 0;
        float XScale = 1, YScale = 1;
        float XKeystone = 0, YKeystone = 0;
        float XShift = 0, YShift = 0;
        bool operator==(const MediaValues&) const = default;
    };
    struct MotionPart {
        float Pan = 0, Tilt = 0, Pitch = 0;  // the range is -1 to 1; a spin goes beyond 1
        bool Spinning = false;               // the pan
        bool operator==(const MotionPart&) const = default;
    };
    enum Flag { Cyan, Magenta, Yellow, Warm, Cold, FlagCount };
    using FlagColors = std::array<Vector3f, FlagCount>;

    std::vector<Cell> Cells;
    float Darkening = 0;
    std::array<float, 3> Frosts{};
    float Focus = 1;
    float Iris = 0;  // 1 is closed
    float FilamentAngle = 0;
    std::vector<Wheel> Wheels;
    std::array<Blade, 4> Blades{};
    float ShutterRotation = 0;  // degrees
    MediaValues Media;
    std::array<float, FlagCount> Flags{};  // how far each is inserted
    std::vector<MotionPart> MotionParts;
    std::vector<float> FreeValues;

    bool operator==(const OpticalState&) const = default;

    // Adds what an accessory does to the light. Colours, wheels and free values stay.
    void Combine(const OpticalState& other);

    // The share of the light that passes darkening, iris and flags, which have the given
    // transmissions. All of it for a cell that is not `active`, that is, not behind them.
    Vector3f ComputeFilteredColor(bool active, const FlagColors& colors, bool insertionOpens) const;
};

}  // namespace Model::RealTime
