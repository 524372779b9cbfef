/*
 * Moves values between DMX channels, the user and the simulated fixture. ApplyChannelFunction
 * reshapes what arrives from DMX before the base class applies it, while SetFeatureValue takes
 * what the user sets, sends it to the controllers and remembers it where the fixture has a setting
 * for it. Zoom and scroller positions are bent on the way in, so SetZoom and SetWheelSlot apply
 * the inverse on the way out; a change to one side needs the same change to the other.
 * ApplyManualSettings writes the remembered values to the mechanical state.
 */
#include <algorithm>
#include <cmath>

#include "Model/Base/Fixtures/FixtureController.h"
#include "Model/Base/Lighting/AuxiliaryColors.h"
#include "Model/Base/Lighting/LightingFixture.h"
#include "Model/Base/Lighting/LightingFixtureOutput.h"
#include "Model/Base/Optics/LightingFixtureLightSource.h"
#include "Model/Base/Optics/LightingFixtureWheel.h"

// How values from DMX and from the user reach a lighting fixture.
namespace Model::Base {

using RealTime::ChannelFunction;
using Attribute = RealTime::FunctionAttribute;
using Code = RealTime::FunctionCode;

namespace {

// What a lamp keeps when no channel drives it. The blades have arrays of their own.
constexpr std::pair<Feature, float LightingFixture::*> manualSettings[] = {
    {Feature::Zoom, &LightingFixture::Zoom},
    {Feature::Iris, &LightingFixture::Iris},
    {Feature::Focus, &LightingFixture::Focus},
    {Feature::MediaSegment1, &LightingFixture::MediaSegment1},
    {Feature::MediaSegment2, &LightingFixture::MediaSegment2},
    {Feature::XScale, &LightingFixture::XScale},
    {Feature::YScale, &LightingFixture::YScale},
    {Feature::XKeystone, &LightingFixture::XKeystone},
    {Feature::YKeystone, &LightingFixture::YKeystone},
    {Feature::XShift, &LightingFixture::XShift},
    {Feature::YShift, &LightingFixture::YShift},
    {Feature::ShutterRotation, &LightingFixture::FramingShuttersAngle},
    {Feature::FilamentAngle, &LightingFixture::FilamentAngle},
};

// Gives most of a speed channel's travel to the slow speeds.
float BendSpeed(const ChannelFunction& command, float value, float exponent, float slope) {
    // The ends may come in either order, as a channel can run backwards. A range other than 0 to 1
    // is passed on unbent.
    const auto [least, greatest] = std::minmax(command.ValueFrom, command.ValueTo);
    if (least != 0 || greatest != 1)
        return value;
    // The ends stay at 0 and 1. With the exponent 6.3 and the slope 5.1, a value of 0.5 gives 1 -
    // 0.5^3.75, about 0.93. The maximum keeps the base from going negative, for which a fractional
    // power is not a number.
    return 1 - std::pow(std::max(1 - value, 0.f), exponent - slope * value);
}

// The level at which a console puts a frame of a scroller, as a share of 255.
float GetFrameLevel(float frame, uint32_t frameCount) {
    // Needs at least two frames, or the divisor is 0 or wraps around. Frame 2 of 5 has the share
    // 0.5, which is 127.5 steps and rounds to the level 128.
    const float share = std::clamp(frame / float(frameCount - 1), 0.f, 1.f);
    return std::floor(share * 255 + 0.5f) / 255;
}

// A scroller's channel runs over the frames that it holds, however many the mode reckons with, and
// each frame is exactly in the beam at its level.
float GetScrollerSlot(float share, uint32_t frameCount) {
    // With 5 frames, the DMX value 96 gives 1.51 and so frame 1. Its level is 64 and the next
    // one's is 128, which puts 96 halfway between them, at slot 2.5.
    const float frame = std::floor(float(frameCount - 1) * share);
    const float level = GetFrameLevel(frame, frameCount);
    const float step = GetFrameLevel(frame + 1, frameCount) - level;
    // The step is 0 at the last frame, whose successor is clamped to the same level, and between
    // neighbours that round to one level. The plain share is used then, to avoid dividing by zero.
    return 1 + (step > 0 ? frame + (share - level) / step : float(frameCount - 1) * share);
}

// Picks commands for a single wheel that run from slot 1 to at least slot 2. That also keeps the
// divisor in ApplyChannelFunction from being 0.
bool SpansSlots(const ChannelFunction& command) {
    return command.Function == Code::WheelSlot && command.FirstCell == command.LastCell &&
           command.ValueFrom == 1 && command.ValueTo >= 2;
}

ChannelFunction WithKind(ChannelFunction request, Code code, Attribute kind) {
    request.Function = code;
    request.Attribute = kind;
    return request;
}

// Consoles take both axes at once. The other goes on to its target: it may be on its way.
LightingFixture::AimValues GetAimWith(const RealTime::MechanicalState& state, Feature axis,
                                      float value) {
    using State = RealTime::FixtureState;
    // Held until the function returns, as the targets belong to the state that the simulation
    // works on.
    const auto lock = state.Lock();
    const auto& parts = state.GetState().MotionParts;
    const auto getTarget = [&](State::Axis other) {
        // Targets run from 0 to 1 and aims from -1 to 1, so 0.75 becomes 0.5. Without moving parts
        // the other axis is taken as centred.
        return parts.empty() ? 0 : parts.front().Inputs[0][other].Target * 2 - 1;
    };
    return {axis == Feature::Pan ? value : getTarget(State::Pan),
            axis == Feature::Tilt ? value : getTarget(State::Tilt)};
}

}  // namespace

uint32_t LightingFixture::GetScrollerFrameCount(uint32_t wheel) const {
    // The bounds test also catches a command whose cell is 0: its index minus 1 wraps around to a
    // huge number, and the count is 0.
    if (wheel >= Wheels.GetCount() || Wheels[wheel]->Type != LightingFixtureWheel::Types::Scroller)
        return 0;
    return Wheels[wheel]->Slots ? Wheels[wheel]->Slots->Frames.GetCount() : 0;
}

RealTime::ApplyResult LightingFixture::ApplyChannelFunction(RealTime::MechanicalStateScope& scope,
                                                            const ChannelFunction& command,
                                                            float value) {
    switch (command.Function) {
        case Code::Zoom:
            // SetZoom sends the inverse of this curve, so that a zoom set by the user comes back
            // as the same value. Without optics the value passes unchanged.
            if (const LightingFixtureOptics* optics = GetActiveOptics())
                value = optics->ZoomCurve.GetY(value);
            break;
        case Code::WheelSlot:
            // Only a command that fills the whole channel is remapped, since the frame levels are
            // shares of 255. At least two frames are needed by GetFrameLevel.
            if (const uint32_t count = GetScrollerFrameCount(command.FirstCell - 1u);
                count >= 2 && SpansSlots(command) && command.DmxFrom == 0 && command.DmxTo == 255)
                value = GetScrollerSlot((value - 1) / (command.ValueTo - 1), count);
            break;
        case Code::WheelSpeed:
            value = BendSpeed(command, value, 6.3f, 5.1f);
            break;
        case Code::RotationSpeed:
            value = BendSpeed(command, value, 10, 7.91f);
            break;
        default:
            break;
    }
    return Fixture::ApplyChannelFunction(scope, command, value);
}

uint32_t LightingFixture::GetFeatureMaximumIndex(Feature feature) const {
    // Taking at least 1 before the subtraction keeps a fixture without cells at index 0 instead of
    // wrapping around. The test relies on the order of the features.
    if (feature >= Feature::Intensity && feature <= Feature::Extra5)
        return std::max(CellCount, 1u) - 1;
    if (feature == Feature::ZoomAngle || feature == Feature::Zoom)
        return std::max(LightSources.GetCount(), 1u) - 1;
    return 0;
}

std::optional<Core::Types::Color> LightingFixture::GetFeatureColour(Feature feature) const {
    const Core::Types::XyyColor* color =
        LightSources.IsEmpty() ? nullptr
                               : FindExtraColor(LightSources[0]->AuxiliaryColors, feature);
    return color ? std::optional(color->ToSrgb()) : std::nullopt;
}

// That of its first cell. Its function is None when there is no such thing.
ChannelFunction LightingFixture::GetZoomRequest(uint32_t lightSource) const {
    // Both tests are needed before the first aperture can be read.
    if (lightSource >= LightSources.GetCount() || LightSources[lightSource]->Apertures.IsEmpty())
        return {};
    return GetChannelFunction(Feature::Zoom,
                              LightSources[lightSource]->Apertures[0].GetCellIndex());
}

std::optional<float> LightingFixture::GetZoom(uint32_t lightSource, bool asAngle) const {
    const LightingFixtureOptics* optics = GetActiveOptics(lightSource);
    if (!optics)
        return {};
    // A zoom that has no current value counts as 0, which is the wide end unless InvertZoom is
    // set.
    const float zoom = GetCurrentValue(GetZoomRequest(lightSource)).value_or(0);
    if (!asAngle)
        return zoom;
    // With fields of 50 and 10 degrees, a zoom of 0.25 gives 40 degrees, or 20 when inverted.
    // SetZoomAngle is the inverse and must keep the same direction.
    return std::lerp(optics->MaxField.GetMeanAngle(), optics->MinField.GetMeanAngle(),
                     InvertZoom ? 1 - zoom : zoom);
}

std::optional<float> LightingFixture::GetFeatureValue(Feature feature, uint32_t index) const {
    if (feature == Feature::Shutter)
        return GetShutterValue(output->GetState());
    if (feature == Feature::ZoomAngle || feature == Feature::Zoom)
        return GetZoom(index, feature == Feature::ZoomAngle);
    if (feature == Feature::GoboRotation)
        return SlotFramesAngle;
    if (feature >= Feature::MediaSegment1 && feature <= Feature::FilamentAngle)
        return GetCurrentValue(GetChannelFunction(feature));
    return Fixture::GetFeatureValue(feature, index);
}

float* LightingFixture::FindManualSetting(Feature feature, uint32_t index) {
    // Blades are looked up by index in their own arrays. One beyond their end falls through to the
    // table, which has no blades, and gives null.
    if (feature == Feature::BladeInsertion && index < FramingShutterDepths.size())
        return &FramingShutterDepths[index];
    if (feature == Feature::BladeAngle && index < FramingShutterAngles.size())
        return &FramingShutterAngles[index];
    for (const auto& [each, member] : manualSettings) {
        if (each == feature)
            return &(this->*member);
    }
    return nullptr;
}

void LightingFixture::ApplyManualSettings() {
    // Writes to the mechanical state directly, so controllers and their DMX output aren't touched.
    // Zoom needs the request of the first light source, whose first cell need not be cell 0.
    const auto apply = [&](Feature feature, uint32_t index, float value) {
        mechanicalState.SetChannelFunctionValue(
            feature == Feature::Zoom ? GetZoomRequest(0) : GetChannelFunction(feature, index),
            value);
    };
    for (const auto& [feature, member] : manualSettings)
        apply(feature, 0, this->*member);
    for (uint32_t blade = 0; blade < FramingShutterDepths.size(); ++blade) {
        apply(Feature::BladeInsertion, blade, FramingShutterDepths[blade]);
        apply(Feature::BladeAngle, blade, FramingShutterAngles[blade]);
    }
}

bool LightingFixture::SetFeatureValue(Feature feature, uint32_t index, float value,
                                      DmxUniverseFeedbackBuffer* buffer, bool noFeedback) {
    // Relies on WheelSlot being the last feature that can be set. Infinite values and those that
    // are not a number stop here, before they can reach a setting.
    if (feature > Feature::WheelSlot || !std::isfinite(value))
        return false;
    float* const manual = FindManualSetting(feature, index);
    // Dropping the buffer here covers the cases below as well, since they are all handed the same
    // pointer.
    if (noFeedback && (manual || feature == Feature::ZoomAngle || feature == Feature::Dimmer ||
                       feature == Feature::WheelValue))
        buffer = nullptr;

    switch (feature) {
        case Feature::Shutter:
            SetShutter(index, value, buffer);
            return true;
        case Feature::ZoomAngle:
            return SetZoomAngle(index, value, buffer);
        case Feature::Zoom:
            SetZoom(index, value, buffer);
            return true;
        case Feature::GoboRotation:
            // This angle has no channel: it lives in the fixture and reaches the beam through
            // RefreshSlotFrames.
            SlotFramesAngle = value;
            RefreshSlotFrames();
            return true;
        case Feature::WheelSlot:
            SetWheelSlot(index, value, buffer);
            return true;
        case Feature::Pan:
        case Feature::Tilt:
            // Records the pair of axes, filling in the target of the other one. The new value
            // itself is still sent below like any other feature.
            if (buffer && index == 0)
                RecordAim(GetAimWith(mechanicalState, feature, value), *buffer);
            break;
        default:
            break;
    }
    // Axes come in from -1 to 1 and are sent from 0 to 1: -0.5 becomes 0.25.
    const float sent = IsFeatureOfAxis(feature) ? (value + 1) / 2 : value;
    // The setting is remembered, unscaled, when the call returns true. The result of the whole
    // method is true either way.
    if (SetChannelFunctionValue(GetChannelFunction(feature, index), sent, buffer) && manual) {
        *manual = value;
        // Barn doors take their leaves from these two settings, so their mesh must be rebuilt.
        if (feature == Feature::BladeInsertion || feature == Feature::ShutterRotation)
            UpdateAccessoryBody();
    }
    return true;
}

bool LightingFixture::SetFeatureValueForEmitter(Feature feature, bool secondEmitter, uint32_t index,
                                                float value, DmxUniverseFeedbackBuffer* buffer,
                                                bool noFeedback) {
    // Features that the emitters have in common, and the first emitter, take the usual path.
    if (!secondEmitter || !IsFeatureOfEmitter(feature))
        return SetFeatureValue(feature, index, value, buffer, noFeedback);
    ChannelFunction request = GetChannelFunction(feature, index);
    // Emitters count from 0, so this is the second. Its value goes straight to the request and
    // isn't kept as a manual setting.
    request.Emitter = 1;
    SetChannelFunctionValue(request, value,
                            noFeedback && feature == Feature::Dimmer ? nullptr : buffer);
    return true;
}

void LightingFixture::SetShutter(uint32_t cell, float value, DmxUniverseFeedbackBuffer* buffer) {
    ChannelFunction request = GetChannelFunction(Feature::Shutter, cell);
    float rate = 0;
    // Closed and open are special values compared exactly. Others are strobe frequencies, scaled
    // to the range of the fixture: 13 between 1 and 25 gives 0.5. If both limits are equal the
    // rate stays 0.
    if (value == shutterClosed)
        request.Attribute = Attribute::Close;
    else if (value == shutterOpen)
        request.Attribute = Attribute::Open;
    else if (MaxStrobeFrequency != MinStrobeFrequency)
        rate = (value - MinStrobeFrequency) / (MaxStrobeFrequency - MinStrobeFrequency);
    SetChannelFunctionValue(request, rate, buffer);
}

bool LightingFixture::SetZoomAngle(uint32_t lightSource, float angle,
                                   DmxUniverseFeedbackBuffer* buffer) {
    const LightingFixtureOptics* optics = GetActiveOptics(lightSource);
    if (!optics)
        return false;
    const float narrow = optics->MinField.GetMeanAngle(), wide = optics->MaxField.GetMeanAngle();
    // With fields of 10 and 50 degrees, an angle of 40 gives the width 0.75 and so a zoom of 0.25.
    // If the fields are equal the division gives infinity or no number, which the next test
    // rejects before anything is set.
    const float width = std::clamp((angle - narrow) / (wide - narrow), 0.f, 1.f);
    if (narrow == wide || std::isnan(width))
        return false;
    SetZoom(lightSource, InvertZoom ? width : 1 - width, buffer);
    return true;
}

void LightingFixture::SetZoom(uint32_t lightSource, float zoom, DmxUniverseFeedbackBuffer* buffer) {
    const ChannelFunction request = GetZoomRequest(lightSource);
    const LightingFixtureOptics* optics = GetActiveOptics(lightSource);
    // Controllers get the channel position at which the curve yields this zoom. When they take it,
    // the method ends and leaves the state and Zoom alone; otherwise the plain value is stored in
    // both.
    if (request.Function == Code::None ||
        OfferToControllers(request, optics ? optics->ZoomCurve.GetX(zoom) : zoom, buffer))
        return;
    mechanicalState.SetChannelFunctionValue(request, zoom);
    Zoom = zoom;
}

std::optional<float> LightingFixture::GetWheelSlotCountFromMode(uint32_t wheel) const {
    std::optional<float> count;
    ForEachActiveCommand([&](const ChannelFunction& command) {
        const bool positions = command.Attribute == Attribute::Position ||
                               command.Attribute == Attribute::SecondPosition;
        // Wheels count from 1 in commands. The first match is kept, as the loop can't be left
        // early from within the function.
        if (!count && positions && SpansSlots(command) && command.FirstCell == wheel + 1)
            count = std::floor(command.ValueTo);
    });
    return count;
}

void LightingFixture::SetWheelSlot(uint32_t wheel, float slot, DmxUniverseFeedbackBuffer* buffer) {
    // Slots count from 0 for the caller and from 1 in channel functions.
    float sent = slot + 1;
    const uint32_t frameCount = GetScrollerFrameCount(wheel);
    // Turns a real frame into the slot that the mode would have at that level. For slot 2 of 5
    // frames in a mode with 11 slots it sends 1 + 10 * 128 / 255, about 6.02, which
    // ApplyChannelFunction turns back into 3.
    if (const auto slotCount = GetWheelSlotCountFromMode(wheel); slotCount && frameCount >= 2)
        sent = 1 + (*slotCount - 1) * GetFrameLevel(std::trunc(slot), frameCount);

    const ChannelFunction request = GetChannelFunction(Feature::WheelSlot, wheel);
    for (const FixtureController* controller : Controllers) {
        for (const Attribute kind : {Attribute::Position, Attribute::SecondPosition}) {
            const ChannelFunction select = WithKind(request, Code::WheelKind, kind);
            const ChannelFunction position = WithKind(request, Code::WheelSlot, kind);
            // A controller qualifies if it is patched and can both select this kind of positioning
            // and set the slot with it. Otherwise the wheel might stay in another mode, such as
            // spinning, and ignore the slot.
            if (!controller->Patch || !controller->CarriesChannelFunction(select) ||
                !controller->CarriesChannelFunction(position))
                continue;
            controller->EncodeChannelFunction(select, 0, buffer);
            controller->EncodeChannelFunction(position, sent, buffer);
            // The first controller that qualifies ends the search, so the value is encoded once.
            return;
        }
    }
    // No controller took it, so the state is set directly: first the kind, then the true slot of
    // the wheel without the scaling for the mode.
    mechanicalState.SetChannelFunctionValue(WithKind(request, Code::WheelKind, Attribute::Position),
                                            0);
    mechanicalState.SetChannelFunctionValue(request, slot + 1);
}

}  // namespace Model::Base
