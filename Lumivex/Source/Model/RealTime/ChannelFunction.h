#pragma once

#include <cstdint>

namespace Model::RealTime {

// What a value drives. Files hold these numbers, and may hold others, which drive nothing. Values
// are fractions from 0 to 1 where nothing else is said; a speed of -1 holds still.
enum class FunctionCode : uint32_t {
    None = 0,

    // Of the whole fixture.
    Darkening = 2,  // the light is scaled by 1 - value
    Iris = 4,
    Focus = 8,
    CyanFlag = 20,
    MagentaFlag = 21,
    YellowFlag = 22,
    WarmFlag = 23,
    ColdFlag = 24,
    FilamentAngle = 25,
    ShutterRotation = 54,  // of all framing shutters together, degrees
    XScale = 70,
    YScale = 71,
    XKeystone = 72,
    YKeystone = 73,
    MediaSegment1 = 74,
    MediaSegment2 = 75,
    XShift = 76,
    YShift = 77,

    Frost = 6,  // of frosts 1 to 3

    // Of framing shutters 1 to 4.
    BladeInsertion = 50,
    BladeAngle = 51,  // degrees
    BladeFirstEdge = 52,
    BladeSecondEdge = 53,

    // Of cells.
    Zoom = 5,  // 0 is wide
    Intensity = 111,

    // Of the first or second emitter of cells.
    White = 1,  // the dimmer of a plain lamp
    Red = 100,
    Green = 101,
    Blue = 102,
    Extra1 = 103,
    Extra2 = 104,
    Extra3 = 105,
    Extra4 = 106,
    Extra5 = 107,
    Lamp = 110,
    Master = 119,
    ColorMode = 112,         // chosen by the attribute
    ColorTemperature = 113,  // kelvin; 0 is the emitter's own
    Mix1 = 114,
    Mix2 = 115,
    Mix3 = 116,
    WhitePoint = 117,  // kelvin; 0 is none
    Hue = 120,
    HsiIntensity = 121,
    Saturation = 122,
    CieX = 123,
    CieY = 124,
    CieBrightness = 125,
    Shutter = 3,           // the attribute is the command
    FlashDuration = 7,     // between the fixture's limits
    StrobeFrequency = 26,  // likewise
    StrobeHoldOpen = 27,
    StrobeHoldClosed = 28,
    StrobeDuty = 29,  // the flash as a share of the period

    // Of the first or second input of motion parts. Positions have their centre at 0.5.
    Pan = 10,
    Tilt = 11,
    Pitch = 12,
    MotionFadeTime = 13,  // seconds
    PanKind = 14,
    PanSpeed = 15,
    PanDirection = 19,
    TiltKind = 16,
    TiltSpeed = 17,
    TiltDirection = 9,
    PanTiltSpeed = 18,

    // Of wheels.
    WheelKind = 30,
    WheelSlot = 31,  // counted from 1
    WheelSpeed = 32,
    WheelDirection = 33,
    WheelInsertion = 34,  // of an animation wheel into the beam
    WheelApproach = 35,   // the side that it comes from, degrees
    RotationKind = 40,
    RotationAngle = 41,  // degrees
    RotationSpeed = 42,
    RotationDirection = 43,

    // Marks the DMX range whose overrides end when the level leaves it. Drives nothing itself.
    ReleaseRange = 190,
    FreeValue = 200,  // means what the owner of the state makes of it
};

// What a function selects, or what must be selected for it to count. Files hold these numbers too.
enum class FunctionAttribute : uint32_t {
    None = 0,

    // Commands of FunctionCode::Shutter.
    Open = 30,
    Close = 31,
    Strobe = 32,
    Pulse = 33,
    RandomPerFixture = 34,  // the cells of a fixture flash together
    RandomInStep = 35,      // all that were started together flash together
    RandomPerEmitter = 36,
    SecondRandomInStep = 37,  // these two only start the pattern anew
    ThirdRandomInStep = 38,

    // Kinds of motion of an axis or a wheel. A mode may have several ranges that position the same
    // wheel; their kinds tell them apart.
    Position = 40,
    SecondPosition = 42,
    ThirdPosition = 44,
    Spin = 47,

    // Directions of a spin.
    Forward = 60,
    Backward = 61,

    // Colour modes of an emitter. A second one mixes like the first, from other channels.
    Additive = 80,
    Temperature = 81,
    Mix = 82,
    Hsi = 83,
    SecondMix = 84,
    SecondHsi = 85,
    SecondTemperature = 86,
    CieXy = 87,
};

// One range of a DMX channel and what it drives. Without the ranges it also serves to ask for a
// value: {.Function = FunctionCode::Zoom, .FirstCell = 1, .LastCell = 1}.
struct ChannelFunction {
    FunctionCode Function = FunctionCode::None;
    FunctionAttribute Attribute = FunctionAttribute::None;
    uint32_t AttributeFlags = 0;  // the variant of a strobe
    uint8_t Emitter = 0;          // 0 or 1; of a motion part, the input
    // Cells, wheels, motion parts, blades, frosts or free values, counted from 1, both included.
    uint16_t FirstCell = 0, LastCell = 0;
    bool Override = false;  // shuts out functions without this flag until it is released
    uint16_t DmxFrom = 0, DmxTo = 0;
    float ValueFrom = 0, ValueTo = 0;

    bool operator==(const ChannelFunction&) const = default;
};

enum class ApplyResult : uint8_t {
    NotAddressed,
    Applied,
    SelectionChanged,  // a kind or a colour mode: functions that did not count before may now
};

}  // namespace Model::RealTime
