#pragma once

#include <cstdint>

#include "Model/RealTime/ChannelFunction.h"

namespace Model::Base {

// What the user can read and set on a fixture, whatever its mode. Values are fractions from 0 to 1
// where nothing else is said. Most come with an index, which counts from 0.
enum class Feature : uint32_t {
    Blinder = 0,

    // By cell.
    Shutter,  // hertz, or shutterClosed or shutterOpen
    Intensity,
    Lamp,
    Dimmer,
    Red,
    Green,
    Blue,
    Extra1,
    Extra2,
    Extra3,
    Extra4,
    Extra5,
    ColorTemperature,  // kelvin
    Mix1,
    Mix2,
    Mix3,
    Hue,
    Saturation,
    HsiIntensity,
    CieX,
    CieY,
    CieBrightness,

    // By motion part, from -1 to 1.
    Pan = 23,
    Tilt,
    Pitch,

    // By light source.
    ZoomAngle = 26,  // degrees
    Zoom,            // 0 is wide

    MediaSegment1 = 28,
    MediaSegment2,
    XScale,
    YScale,
    XKeystone,
    YKeystone,
    XShift,
    YShift,
    Iris = 36,
    FilamentAngle,

    // By blade.
    BladeInsertion = 38,
    BladeAngle,  // degrees
    BladeFirstEdge,
    BladeSecondEdge,

    ShutterRotation = 42,  // degrees
    GoboRotation,          // of what is in the fixture's own slots, degrees
    Focus,
    Frost,  // by frost
    CyanFlag,
    MagentaFlag,
    YellowFlag,
    WarmFlag,
    ColdFlag,

    // By wheel.
    WheelValue = 51,
    WheelSlot,  // counted from 0

    // Of motion fixtures: metres and degrees.
    MotionX = 53,
    MotionY,
    MotionZ,
    MotionRotation,

    EffectLevel = 57,  // the pump or valve of a jet
};

constexpr float shutterClosed = -1, shutterOpen = -2;

// The request that drives a feature; its function is None where there is no such thing.
RealTime::ChannelFunction GetChannelFunction(Feature feature, uint32_t index = 0);

// Whether each of a cell's two emitters has it.
bool IsFeatureOfEmitter(Feature feature);

// Its function runs from 0 to 1 where it runs from -1 to 1.
inline bool IsFeatureOfAxis(Feature feature) {
    return feature >= Feature::Pan && feature <= Feature::Pitch;
}

}  // namespace Model::Base
