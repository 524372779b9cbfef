#pragma once

#include <algorithm>
#include <array>
#include <cstdint>

#include "Core/Types/Composite/Matrix4f.h"
#include "Model/Base/Optics/BeamProfile.h"
#include "Model/Base/Optics/FrameState.h"
#include "Model/RealTime/OpticalState.h"

namespace Model::Base {

// The look of one beam at this moment, as a lighting fixture hands it to the renderers. A plain
// value without a lock: the beam guards its own.
struct LightBeamRealTimeParameters {
    using Vector3f = Core::Types::Composite::Vector3f;

    static constexpr uint32_t maxCellCount = 512;
    static constexpr uint32_t maxPhaseCount = 256;
    static constexpr uint32_t maxSlotFrameCount = 10;
    static constexpr uint32_t maxOwnWheelCount = 10;  // as many of the front mount follow them

    // Most beams use few of the entries, and the record is copied in every frame: so an assignment
    // takes only as many as either side uses.
    template <typename T, uint32_t capacity>
    struct CountedArray : std::array<T, capacity> {
        explicit CountedArray(const T& value) { this->fill(value); }
        CountedArray(const CountedArray&) = default;
        CountedArray& operator=(const CountedArray& other) {
            const uint32_t used = std::min(std::max(Count, other.Count), capacity);
            Count = other.Count;
            if (this != &other)
                std::copy_n(other.begin(), used, this->begin());
            return *this;
        }

        uint32_t Count = 0;
    };

    struct Wheel {
        FrameState Slot, NextSlot;
        float Blend = 0;     // how far it has gone from the one to the other
        float Rotation = 0;  // degrees
        float Insertion = 1, Approach = 0;
    };

    // At the present zoom: the field angle over the tail or cutoff angle, 1 where that is 0.
    float GetZoomedAngleRatio(bool useTailAngle) const;
    // One of the profiles' angles at the present zoom: GetZoomedAngle(&BeamProfile::TailAngle).
    float GetZoomedAngle(float BeamProfile::*angle) const {
        return WideProfile.*angle - (WideProfile.*angle - NarrowProfile.*angle) * Zoom;
    }

    Core::Types::Composite::Matrix4f Transform;  // of the beam's origin, into the world
    BeamProfile NarrowProfile, WideProfile;
    float PhaseScale = 1;  // of the beam's angle, while there are phases
    float IntensityScale = 1;
    CountedArray<Vector3f, maxCellCount> CellColors{{1, 1, 1}};  // by cell index, linear AP1
    CountedArray<float, maxPhaseCount> CellPhases{0.f};          // by aperture, -1 to 1
    float Zoom = 0;                                              // 1 is narrow
    float Iris = 0;                                              // 1 is closed
    float Focus = 1;
    float Frost = 0;
    CountedArray<FrameState, maxSlotFrameCount> SlotFrames{{}};
    float SlotFramesAngle = 0;  // degrees
    float FilamentAngle = 0;
    RealTime::OpticalState::MediaValues Media;
    CountedArray<Wheel, 2 * maxOwnWheelCount> Wheels{{}};
    std::array<RealTime::OpticalState::Blade, 4> Shutters;  // at position 1 a blade is fully in
    float ShutterRotation = 0;                              // degrees
};

}  // namespace Model::Base
