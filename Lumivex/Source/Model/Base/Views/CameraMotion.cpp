/*
 * Turns the DMX levels of a patched camera into movement and picture settings, in two stages.
 * HandleDmx writes targets from 0 to 1 into the free values of a mechanical state;
 * HandleMechanicalStateChanged takes their current values from there and shows them on the camera
 * under a document lock. Legacy modes place the camera directly, while the others recall a stored
 * position and run one progress value from 0 to 1. Progress and X share a slot, so it must be
 * cleared when its meaning changes. Filter and scene requests bypass the state and act at once.
 */
#include "Model/Base/Views/CameraMotion.h"

#include <cmath>
#include <numbers>
#include <utility>

#include "Model/Base/Document/DocumentTryWriteLock.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/Scene.h"
#include "Model/Base/Views/Camera.h"
#include "Model/Base/Views/CameraPositionCatalog.h"
#include "Model/RealTime/MechanicalStateScope.h"

namespace Model::Base {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using PatchModes = Camera::PatchModes;
using RealTime::MechanicalStateScope;

namespace {

constexpr size_t maxChannelCount = 20;
constexpr float secondsPerTimeStep = 0.01f;
constexpr float maxExposure = 3;

// Where the channels of the modes that recall positions are.
namespace Row {
// Catalog and position are single bytes; each later row is the high byte of a pair, hence the
// steps of two.
enum { Catalog, Position, Time, Dampening = 4, Curvature = 6, Ambient = 8, Exposure = 10 };
}

// High byte first: levels 1 and 44 give 300.
uint16_t GetWord(std::span<const uint8_t> levels, size_t row) {
    return uint16_t(levels[row] << 8 | levels[row + 1]);
}

float GetFraction(std::span<const uint8_t> levels, size_t row) {
    return GetWord(levels, row) / 65535.0f;
}

// Remembers the number. 0 asks for nothing by itself.
bool IsNewRequest(std::optional<int32_t>& last, int32_t number) {
    // The number is stored before the test, so 5, 5 asks once but 5, 0, 5 asks twice.
    return std::exchange(last, number) != number && number != 0;
}

template <typename Node>
Node* FindBySlot(const DocumentNodeList<Node>& list, int32_t slot) {
    return list.Find([&](const Node& node) { return node.DMXControlSlot == slot; });
}

// The share of the way at a share of the time: even acceleration, even speed, even braking.
float Ease(float time, float dampening) {
    // The top speed makes the three parts meet and end at 1. With a dampening of 0.5 it is 1.33,
    // and a quarter of the time covers a sixth of the way. With 0 neither curved part applies for
    // times from 0 to 1, so nothing divides by zero.
    const float speed = 1 / (1 - dampening / 2);
    if (time < dampening / 2)
        return speed * time * time / dampening;
    if (time > 1 - dampening / 2)
        return 1 - speed * (1 - time) * (1 - time) / dampening;
    return speed * (time - dampening / 4);
}

}  // namespace

CameraMotion::CameraMotion(Camera& camera) : camera(camera) {
    RealTime::FixtureDescription description;
    description.FreeValueCount = ValueCount;
    state.Configure(description);
    state.Reset();
}

void CameraMotion::HandleDmx() {
    std::array<uint8_t, maxChannelCount> buffer;
    // The channel count must not exceed maxChannelCount, as the span covers the fixed buffer.
    const std::span levels(buffer.data(), camera.GetChannelCount());
    if (levels.empty() || !camera.Patch.GetLevels(levels))
        return;
    const PatchModes mode = camera.PatchMode;
    if (mode >= PatchModes::Standard)
        ApplyPositionValues(levels);
    else
        ApplyLegacyValues(levels, mode >= PatchModes::Legacy16BitStandard);

    // The extended modes end with these two.
    const uint8_t filter = levels[levels.size() - 2], scene = levels.back();
    if (mode == PatchModes::Extended)
        SelectFilterAndScene(filter, scene);
    else if (mode == PatchModes::Legacy8BitExtended || mode == PatchModes::Legacy16BitExtended)
        SelectFilterAndScene(filter / 4 + 1, scene / 4 + 1);
}

void CameraMotion::Write(Value value, float target, MechanicalStateScope& scope) {
    // Compares with the last target written, not with the current value, so repeated levels leave
    // the state alone.
    if (std::exchange(written[value], target) == target)
        return;
    const auto number = uint16_t(value + 1);
    scope.Enter(state).Apply(
        {.Function = RealTime::FunctionCode::FreeValue, .FirstCell = number, .LastCell = number},
        target);
}

void CameraMotion::ApplyLegacyValues(Levels levels, bool is16Bit) {
    MechanicalStateScope scope;
    // The first six values take two bytes each in every legacy mode; only the 16-bit modes go on
    // in the same way up to the exposure.
    for (int value = X; value <= (is16Bit ? Exposure : Roll); ++value)
        Write(Value(value), GetFraction(levels, 2 * value), scope);
    if (is16Bit)
        return;
    constexpr size_t ambientRow = 13, exposureRow = 14;
    Write(Ambient, levels[ambientRow] / 255.0f, scope);
    Write(Exposure, levels[exposureRow] / 255.0f, scope);
}

void CameraMotion::ApplyPositionValues(Levels levels) {
    MechanicalStateScope scope;
    // Both requests are evaluated before the test, so that neither number goes unremembered when
    // the other is new.
    const bool isNewCatalog = IsNewRequest(lastCatalog, levels[Row::Catalog]);
    const bool isNewPosition = IsNewRequest(lastPosition, levels[Row::Position]);
    if (isNewCatalog || isNewPosition) {
        const auto* catalog = FindBySlot(camera.GetProject()->CameraPositionCatalogs, *lastCatalog);
        if (const auto* position =
                catalog ? FindBySlot(catalog->Positions, *lastPosition) : nullptr)
            StartPositionTransition(*position, levels, scope);
    }
    Write(Ambient, GetFraction(levels, Row::Ambient), scope);
    Write(Exposure, GetFraction(levels, Row::Exposure), scope);
}

void CameraMotion::StartPositionTransition(const CameraPosition& position, Levels levels,
                                           MechanicalStateScope& scope) {
    // A stored field of view of 0 or less keeps the one the camera has now.
    const float own = camera.VerticalFieldOfView, stored = position.VerticalFieldOfView;
    transition = {
        .from = {camera.GetPose(), own},
        .to = {{position.Transformation, position.FocalDistance}, stored > 0 ? stored : own},
        .dampening = GetFraction(levels, Row::Dampening),
        .curvature = GetFraction(levels, Row::Curvature)};
    // Progress may read the same as when last shown, for instance 1 after an earlier transition,
    // and the new one would then be skipped.
    forceUpdate = true;
    written[Progress].reset();  // a legacy mode must write its X again

    RealTime::TimedValue& progress = scope.Enter(state).GetState().FreeValues[Progress];
    progress.Reset(0);
    progress.Set(1);
    // The time counts hundredths of a second: 250 is 2.5 s, a speed of 0.4 per second. 0 sets no
    // speed here.
    if (const uint16_t time = GetWord(levels, Row::Time); time != 0)
        progress.MaximumSpeed = 1 / (time * secondsPerTimeStep);
}

void CameraMotion::StopTransition() {
    transition.reset();
    MechanicalStateScope scope;
    RealTime::TimedValue& progress = scope.Enter(state).GetState().FreeValues[Progress];
    // The slot goes back to the last X level, or stays where progress stood if none was written
    // since the transition began.
    progress.Reset(written[X].value_or(progress.Current));
}

void CameraMotion::SelectFilterAndScene(int32_t filter, int32_t scene) {
    Project& project = *camera.GetProject();
    // A number without a matching slot is remembered too, so it is not looked up again until the
    // level changes.
    if (IsNewRequest(lastFilter, filter)) {
        if (FilterSet* const set = FindBySlot(project.LayerSets, filter)) {
            for (CameraHandler* handler : camera.Handlers)
                handler->SelectFilterSet(set);
        }
    }
    if (IsNewRequest(lastScene, scene)) {
        Scene* const wanted = FindBySlot(project.Scenes, scene);
        if (wanted && wanted != project.CurrentScene.Get())
            project.CurrentScene.Set(wanted, false);
    }
}

void CameraMotion::HandleMechanicalStateChanged(RealTime::MechanicalState&) {
    Values values;
    for (size_t value = 0; value < values.size(); ++value)
        values[value] = state.GetState().FreeValues[value].Current;
    if (values == shown && !forceUpdate)
        return;
    const DocumentTryWriteLock lock(camera.GetDocument());
    if (!lock) {
        // Neither shown nor forceUpdate has changed yet, so the next call still finds this update
        // to do.
        state.RequestUpdate();
        return;
    }
    Show(values);
    // Only after Show, which compares with the previous values to find what changed.
    shown = values;
    forceUpdate = false;
}

void CameraMotion::Show(const Values& values) {
    // Before anything has been shown, every value counts as changed.
    const auto hasChanged = [&](auto... which) {
        return !shown || ((values[which] != (*shown)[which]) || ...);
    };
    const PatchModes mode = camera.PatchMode;
    if (transition && (forceUpdate || hasChanged(Progress)))
        ShowTransition(values[Progress]);
    // In the other modes X holds the progress, which must not move the camera as a position.
    if (mode < PatchModes::Standard && hasChanged(X, Y, Z, Pan, Tilt, Roll))
        ShowPlacement(values);
    if ((mode == PatchModes::Legacy16BitStandard || mode == PatchModes::Legacy16BitExtended) &&
        hasChanged(FieldOfView)) {
        const float angle = std::lerp(camera.PatchMinVerticalFoV.Get(),
                                      camera.PatchMaxVerticalFoV.Get(), values[FieldOfView]);
        if (angle > 0 && angle < 180)  // any other shows nothing
            camera.VerticalFieldOfView.SetWithoutUndo(angle);
    }
    if (hasChanged(Ambient))
        camera.AmbientLighting.SetWithoutUndo(values[Ambient]);
    // 0 gives -3, a half gives 0 and 1 gives +3.
    if (hasChanged(Exposure))
        camera.ExposureAdjustment.SetWithoutUndo((2 * values[Exposure] - 1) * maxExposure);
}

void CameraMotion::ShowTransition(float progress) {
    const auto& [from, to, dampening, curvature] = *transition;
    const float share = Ease(progress, dampening);
    const auto blend = [&](const auto& a, const auto& b) { return a * (1 - share) + b * share; };
    const auto getReach = [](const CameraPose& pose) {
        return (pose.GetFocusPoint() - pose.Transformation.GetTranslation()).GetLength();
    };
    const Vector3f focus = blend(from.pose.GetFocusPoint(), to.pose.GetFocusPoint());
    const Vector3f back =
        blend(from.pose.Transformation.GetTranslation(), to.pose.Transformation.GetTranslation()) -
        focus;
    // Curvature 0 keeps the eye on the straight line, 1 keeps its blended distance from the focus
    // point. Halfway through a quarter turn at 10 m, the straight line comes to 7.07 m, curvature
    // 1 stays at 10 m and 0.5 gives 8.54 m.
    const float distance =
        std::lerp(back.GetLength(), blend(getReach(from.pose), getReach(to.pose)), curvature);

    CameraPose pose;
    pose.SetLookAt(focus + back.Normalized() * distance, focus);
    // Between opposite positions the eye passes through its target, where it has no direction.
    constexpr float rounding = 1e-4f;
    // The tolerance keeps a pose right at the minimum from being dropped through rounding. A
    // dropped step leaves the pose as it was, while the field of view still moves on.
    if (pose.FocalDistance >= CameraPose::minFocalDistance - rounding)
        camera.SetPose(pose);
    camera.VerticalFieldOfView.SetWithoutUndo(std::lerp(from.fieldOfView, to.fieldOfView, share));
}

// Half of every channel is the origin, and straight ahead.
void CameraMotion::ShowPlacement(const Values& values) {
    const float travel = camera.PatchPositionRange;
    const float turn = camera.PatchAngleRange * std::numbers::pi_v<float> / 180;
    // With a range of 100 m the ends are 50 m either side. No 16-bit level is exactly half: 32768
    // lands 0.76 mm off.
    const auto fromCentre = [&](Value value) { return values[value] - 0.5f; };
    Matrix4f rollAndTilt, pan;
    rollAndTilt.SetEulerRotation({fromCentre(Tilt) * turn, 0, -fromCentre(Roll) * turn});
    pan.SetRotationY(-fromCentre(Pan) * turn);
    Matrix4f placement = rollAndTilt * pan;
    // Set after the rotations are combined, so that turning does not swing the position around the
    // origin.
    placement.SetTranslation(Vector3f{fromCentre(X), fromCentre(Y), fromCentre(Z)} * travel);
    camera.SetSceneTransformation(placement, false);
}

}  // namespace Model::Base
