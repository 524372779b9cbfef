#pragma once

#include <cstdint>
#include <vector>

#include "Model/RealTime/ChannelFunction.h"
#include "Model/RealTime/EmitterColorimetry.h"

namespace Model::RealTime {

// All that the simulation knows of a device, which never looks at the document. Times are seconds.
struct FixtureDescription {
    struct Cell {
        uint32_t Calibration = 0;          // index; a cell without one is dark
        bool IndependentShutters = false;  // else each emitter's shutter darkens both
        FunctionAttribute ColorModes[2] = {FunctionAttribute::Additive,
                                           FunctionAttribute::Additive};
    };
    struct Wheel {
        uint32_t SlotCount = 0;
        bool LinearTravel = false;  // a scroller, which cannot take the way round its end
        // For once through all slots: when positioning, and when spinning at the speeds 1 and 0.
        float FullCycleTime = 0, FastestSpinTime = 0, SlowestSpinTime = 0;
        // The same for one turn of what is in the slots.
        float FullTurnTime = 0, FastestTurnTime = 0, SlowestTurnTime = 0;
    };
    struct Axis {
        float FastestTravelTime = 2, SlowestTravelTime = 120;  // over the whole range
        float SpinWrap = 1;                                    // one turn, in ranges
    };
    struct MotionPart {
        Axis Pan, Tilt;
        float PitchTravelTime = 2;
    };
    struct StrobeLimits {
        float MinFrequency = 1, MaxFrequency = 11;  // hertz
        float MinDuration = 0.06f, MaxDuration = 0.06f;
    };
    // Of two opposite framing shutters, which one pushes the other back.
    enum class BladeArrangement : uint32_t {
        Independent,
        FirstAndSecondPush,
        FirstAndFourthPush,
        ThirdAndSecondPush,
        ThirdAndFourthPush,
    };

    std::vector<Cell> Cells;
    std::vector<EmitterColorimetry> Calibrations;
    std::vector<Wheel> Wheels;
    std::vector<MotionPart> MotionParts;
    uint32_t FreeValueCount = 0;

    StrobeLimits Strobe;
    float IrisTravelTime = 0.2f;
    float FrostTravelTime = 0.2f;
    float FocusTravelTime = 0.2f;
    float ZoomTravelTime = 0;
    float FlagTravelTime = 0.2f;

    bool DirectFramingShutters = false;  // insertion and angle count as they are; else these four:
    float ShutterLimit = 2;              // how deep an edge goes; 0 is no limit
    float ShutterPlaneAngle = 45;        // how far a blade leans, degrees
    BladeArrangement ShutterArrangement = BladeArrangement::Independent;
    float ShutterOverlap = 0;
};

}  // namespace Model::RealTime
