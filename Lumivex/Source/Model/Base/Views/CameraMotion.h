#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>

#include "Model/Base/Views/CameraPose.h"
#include "Model/RealTime/MechanicalHandler.h"
#include "Model/RealTime/MechanicalState.h"

namespace Model::RealTime {
class MechanicalStateScope;
}

namespace Model::Base {

class Camera;
class CameraPosition;

// Flies a patched camera. The legacy modes give its place channel by channel; the others recall
// stored positions, to which it then travels.
//
//   levels --HandleDmx--> free values of a simulated state --tick--> the camera's properties
//
// Only what changes is passed on, so a view can be moved by hand until the console speaks again.
class CameraMotion final : private RealTime::MechanicalHandler {
public:
    explicit CameraMotion(Camera& camera);

    // Into the tick and out of it.
    void Register() { state.Register(); }
    void Unregister() { state.Unregister(); }

    // Both with the document held for writing.
    void HandleDmx();
    void StopTransition();

private:
    // The free values, all from 0 to 1.
    enum Value { X, Y, Z, Pan, Tilt, Roll, FieldOfView, Ambient, Exposure, ValueCount };
    static constexpr Value Progress = X;  // of a transition, in proportion to its time
    using Values = std::array<float, ValueCount>;
    using Levels = std::span<const uint8_t>;

    struct Viewpoint {
        CameraPose pose;
        float fieldOfView;
    };
    struct Transition {
        Viewpoint from, to;
        float dampening;  // the share of the time in which it gathers speed and brakes
        float curvature;  // 0 goes straight; 1 keeps its distance from the focus point
    };

    void Write(Value value, float target, RealTime::MechanicalStateScope& scope);
    void ApplyLegacyValues(Levels levels, bool is16Bit);
    void ApplyPositionValues(Levels levels);
    void StartPositionTransition(const CameraPosition& position, Levels levels,
                                 RealTime::MechanicalStateScope& scope);
    void SelectFilterAndScene(int32_t filter, int32_t scene);

    void HandleMechanicalStateChanged(RealTime::MechanicalState&) override;
    void Show(const Values& values);
    void ShowTransition(float progress);
    void ShowPlacement(const Values& values);

    Camera& camera;
    std::array<std::optional<float>, ValueCount> written;
    std::optional<Values> shown;
    std::optional<int32_t> lastCatalog, lastPosition, lastFilter, lastScene;
    std::optional<Transition> transition;
    bool forceUpdate = false;  // a recall may end at the progress that was shown last
    RealTime::MechanicalState state{*this};
};

}  // namespace Model::Base
