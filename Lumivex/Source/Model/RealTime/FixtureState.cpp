/*
 * Holds the moving state of one device: its cells, wheels, motion parts and single values.
 * Configure fits the containers and times to a description, and Reset puts all at rest. Channel
 * functions then go either to the emitters or, by way of a FunctionRule, to a timed value that
 * FindValue locates. Advance moves everything in time, and ComputeCellOutputs writes the current
 * values into an OpticalState. The containers run parallel to those of the description and are
 * indexed together, so each call needs the description that was last configured.
 */
#include "Model/RealTime/FixtureState.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "Model/RealTime/Components.h"
#include "Model/RealTime/FramingShutters.h"
#include "Model/RealTime/FunctionRule.h"
#include "Model/RealTime/MechanicalColorimetry.h"
#include "Model/RealTime/NewRandom.h"
#include "Model/RealTime/OpticalState.h"

namespace Model::RealTime {

using Core::Types::Composite::Vector3f;
using Target = FunctionRule::Target;
using Effect = FunctionRule::Effect;

namespace {

// A cell of 1000 watts takes 0.07 seconds; cells that are not incandescent get no inertia.
constexpr float inertiaPerWatt = 0.00007f;  // seconds
// Far beyond every angle, temperature and distance, and small enough that no product overflows.
constexpr float largestValue = 1e6f;

// The index of the first element that a function addresses; its last cell is the end.
uint32_t GetFirstIndex(const ChannelFunction& function) {
    // Cells count from 1, and 0 is taken as 1, which also keeps the subtraction from wrapping
    // round. Cells 3 to 5 give the indexes 2, 3 and 4, with 5 as the end.
    return std::max<uint32_t>(function.FirstCell, 1) - 1;
}

void ConfigureAxis(AxisValue& axis, float travelTime, float spinPeriod, float turnLength,
                   bool takesShorterWay) {
    axis.TravelTime = travelTime;
    axis.SpinPeriod = spinPeriod;
    axis.TurnLength = turnLength;
    axis.TakesShorterWay = takesShorterWay;
}

void ConfigureWheel(FixtureState::Wheel& wheel, const FixtureDescription::Wheel& times) {
    // The axis counts in slots, so the times for a whole cycle are divided: 4 seconds over 8 slots
    // make 0.5 a slot. The divisor is at least 1 for a wheel without slots.
    const auto slots = float(times.SlotCount);
    const float divisor = std::max(slots, 1.f);
    ConfigureAxis(wheel.Slot, times.FullCycleTime / divisor, times.FastestSpinTime / divisor, slots,
                  !times.LinearTravel);
    // Rotation counts in degrees, hence times for a single degree.
    ConfigureAxis(wheel.Rotation, times.FullTurnTime / 360, times.FastestTurnTime / 360, 360, true);
}

void ConfigureMotionPart(FixtureState::MotionPart& part,
                         const FixtureDescription::MotionPart& times) {
    // The same time serves for travel and for spinning, as both are measured over a range of 1.
    const auto configure = [](AxisValue& axis, float time, float spinWrap) {
        ConfigureAxis(axis, time, time, spinWrap, false);
    };
    for (auto& axes : part.Inputs) {
        configure(axes[FixtureState::Pan], times.Pan.FastestTravelTime, times.Pan.SpinWrap);
        configure(axes[FixtureState::Tilt], times.Tilt.FastestTravelTime, times.Tilt.SpinWrap);
        configure(axes[FixtureState::Pitch], times.PitchTravelTime, 1);
    }
}

// What a speed function asks for, in units a second. Without a time there is no limit.
float GetMaximumSpeed(const FunctionRule& rule, FunctionAttribute kind, uint32_t index, float value,
                      const FixtureDescription& description) {
    // Blends times and not speeds: between 120 and 2 seconds, a value of 0.5 gives 61 seconds, or
    // 1/61 of the range a second.
    const auto between = [&](float slowest, float fastest) {
        return slowest * (1 - value) + fastest * value;
    };
    float distance = 1, time = 0;
    if (rule.target == Target::Axes) {
        const auto& part = description.MotionParts[index];
        const auto& axis = rule.index == FixtureState::Pan ? part.Pan : part.Tilt;
        time = between(axis.SlowestTravelTime, axis.FastestTravelTime);
    } else if (const auto& wheel = description.Wheels[index]; rule.target == Target::WheelSlots) {
        // While positioning, a wheel turns at its own fixed pace and the value has no influence;
        // only the spinning kinds blend between two times.
        const bool positions = kind == FunctionAttribute::Position ||
                               kind == FunctionAttribute::SecondPosition ||
                               kind == FunctionAttribute::ThirdPosition;
        distance = float(wheel.SlotCount);
        time =
            positions ? wheel.FullCycleTime : between(wheel.SlowestSpinTime, wheel.FastestSpinTime);
    } else {
        distance = 360;
        time = kind == FunctionAttribute::Position
                   ? wheel.FullTurnTime
                   : between(wheel.SlowestTurnTime, wheel.FastestTurnTime);
    }
    // The mark for holding still is handed on unchanged; as a blend factor it would turn into some
    // ordinary speed.
    if (value == TimedValue::holdStill)
        return value;
    return time > 0 ? distance / time : 0;
}

ApplyResult SetKind(AxisValue& axis, FunctionAttribute kind, bool isMotionAxis) {
    // A pan or tilt that goes back to positioning drops the speed limit and fade time set before.
    // Wheels keep theirs.
    if (isMotionAxis && kind == FunctionAttribute::Position)
        axis.MaximumSpeed = axis.FadeTime = 0;
    return std::exchange(axis.Kind, kind) != kind ? ApplyResult::SelectionChanged
                                                  : ApplyResult::Applied;
}

// Reaches all axes of one input that are in the given kind, so a single function can time pan and
// tilt together. When none is in that kind, the function counts as not addressed.
ApplyResult SetFadeTime(std::span<AxisValue> axes, FunctionAttribute kind, float seconds) {
    ApplyResult result = ApplyResult::NotAddressed;
    for (AxisValue& axis : axes) {
        if (axis.Kind != kind)
            continue;
        axis.SetFadeTime(seconds);
        result = ApplyResult::Applied;
    }
    return result;
}

OpticalState::Cell ComputeCellOutput(const FixtureState::Cell& cell, bool independentShutters,
                                     const EmitterColorimetry* calibration,
                                     const MechanicalColorimetry* model, uint32_t window,
                                     bool complement) {
    const auto& [first, second] = cell.Emitters;
    const float firstOpen = 1 - first.StrobeExposure(window);
    const float secondOpen = 1 - second.StrobeExposure(window);
    // The exposure counts here as the closed share. With both shutters closed for half of the
    // window, 0.5 * 0.5 leaves 0.25 open, and a closure of 0.75.
    const float bothOpen = firstOpen * secondOpen;

    OpticalState::Cell out;
    out.Closure = 1 - bothOpen;
    out.Zoom = cell.Zoom.Current;
    out.Strobe = first.GetStrobe().GetFrequency();
    // Without a frequency the field carries a mark instead: closed as soon as the first shutter
    // takes away any light, else open. The second emitter has no say in it.
    if (out.Strobe <= 0)
        out.Strobe = firstOpen < 1 ? OpticalState::strobeClosed : OpticalState::strobeOpen;
    // Shutter and zoom are filled in before this return, so a cell without a model still reports
    // them. Past it the calibration is dereferenced, so whoever passes a model must pass a
    // calibration too.
    if (!model)
        return out;

    // Emitters are merged by their larger components and not added: (0.8, 0.2, 0) and (0.5, 0.6,
    // 0) give (0.8, 0.6, 0), so two emitters of the same colour are no brighter than one.
    const auto shine = [&](const EmitterState& emitter, float open) {
        const Vector3f color = emitter.ComputeColour(*calibration, *model, complement) *
                               ((independentShutters ? open : bothOpen) * cell.Intensity.Current);
        if (color.IsFinite())  // a calibration from a file may be anything
            out.Color = GetLargerComponents(out.Color, color);
    };
    shine(first, firstOpen);
    if (!second.IsUnused())  // complemented, its levels of 0 would be full white
        shine(second, secondOpen);
    return out;
}

OpticalState::MotionPart ComputeMotionOutput(const FixtureState::MotionPart& part) {
    const auto& [first, second] = part.Inputs;
    // Maps two inputs that rest at 0.5 to one position around 0. Both at rest give 1 + 1 - 2 = 0;
    // moving one to 1 gives 1, and to 0 gives -1. The sum is held at -1 below but has no upper
    // bound: both at 1 give 2.
    const auto add = [](const AxisValue& a, const AxisValue& b) {
        return std::max(2 * a.Current + 2 * b.Current - 2, -1.f);
    };
    return {add(first[FixtureState::Pan], second[FixtureState::Pan]),
            add(first[FixtureState::Tilt], second[FixtureState::Tilt]),
            add(first[FixtureState::Pitch], second[FixtureState::Pitch]),
            first[FixtureState::Pan].Kind == FunctionAttribute::Spin ||
                second[FixtureState::Pan].Kind == FunctionAttribute::Spin};
}

}  // namespace

// Drawn once for each object and handed to all of its emitters.
FixtureState::FixtureState() : strobeSeed(NewRandom().Next() % 10000) {}

void FixtureState::Configure(const FixtureDescription& description) {
    // Resizing keeps the state of the elements that remain. Added ones hold their defaults until
    // Reset, which has to follow for them to get their proper rest values.
    Cells.resize(description.Cells.size());
    Wheels.resize(description.Wheels.size());
    MotionParts.resize(description.MotionParts.size());
    FreeValues.resize(description.FreeValueCount);

    for (size_t i = 0; i < Cells.size(); ++i) {
        const uint32_t index = description.Cells[i].Calibration;
        // An index past the calibrations marks a cell without one; it gets no inertia, and its
        // index must not be used.
        const bool glows =
            index < description.Calibrations.size() && description.Calibrations[index].Incandescent;
        const float inertia = glows ? description.Calibrations[index].Power * inertiaPerWatt : 0;
        Cells[i].Intensity.TravelTime = inertia;
        Cells[i].Zoom.TravelTime = description.ZoomTravelTime;
        for (EmitterState& emitter : Cells[i].Emitters)
            emitter.SetInertia(inertia);
    }
    Values[Iris].TravelTime = description.IrisTravelTime;
    Values[Focus].TravelTime = description.FocusTravelTime;
    for (TimedValue& frost : std::span(Values).subspan(FirstFrost, 3))
        frost.TravelTime = description.FrostTravelTime;
    // Takes all values from FirstFlag to the end, so a new value that is not a flag belongs before
    // it in the enum.
    for (TimedValue& flag : std::span(Values).subspan(FirstFlag))
        flag.TravelTime = description.FlagTravelTime;
    for (size_t i = 0; i < Wheels.size(); ++i)
        ConfigureWheel(Wheels[i], description.Wheels[i]);
    for (size_t i = 0; i < MotionParts.size(); ++i)
        ConfigureMotionPart(MotionParts[i], description.MotionParts[i]);
}

void FixtureState::Reset(const FixtureDescription& description) {
    for (size_t i = 0; i < Cells.size(); ++i) {
        // Intensity scales the colour of both emitters, so it rests at 1.
        Cells[i].Intensity.Reset(1);
        Cells[i].Zoom.Reset(0);
        for (const int emitter : {0, 1})
            Cells[i].Emitters[emitter].Reset(description.Cells[i].ColorModes[emitter]);
    }
    for (TimedValue& value : Values)
        value.Reset(0);
    // Scales multiply with those of accessories, which must leave them alone while at rest.
    for (const Value full : {Focus, XScale, YScale})
        Values[full].Reset(1);
    for (Wheel& wheel : Wheels) {
        wheel.Slot.Reset(0);
        wheel.Rotation.Reset(0);
        wheel.Insertion.Reset(1);
        wheel.Approach.Reset(0);
    }
    // The middle, where ComputeMotionOutput yields 0. An input that no function drives thus adds
    // nothing to the other one.
    for (MotionPart& part : MotionParts) {
        for (auto& axes : part.Inputs) {
            for (AxisValue& axis : axes)
                axis.Reset(0.5f);
        }
    }
    for (TimedValue& value : FreeValues)
        value.Reset(0);
}

// Returns null when the element does not exist, which the loops over cells take as their end. The
// pointer leads into the containers and is void once Configure resizes them.
TimedValue* FixtureState::FindValue(const FunctionRule& rule, uint32_t index, uint8_t input) {
    Cell* const cell = index < Cells.size() ? &Cells[index] : nullptr;
    Wheel* const wheel = index < Wheels.size() ? &Wheels[index] : nullptr;
    switch (rule.target) {
        case Target::Single:
            return &Values[rule.index];
        case Target::Series:
            // The bound by count keeps a long range of cells from running into the values that
            // follow the series.
            return index < rule.count ? &Values[rule.index + index] : nullptr;
        case Target::Zooms:
            return cell ? &cell->Zoom : nullptr;
        case Target::Intensities:
            return cell ? &cell->Intensity : nullptr;
        case Target::Axes:
            return index < MotionParts.size() && input < 2
                       ? &MotionParts[index].Inputs[input][rule.index]
                       : nullptr;
        case Target::WheelSlots:
            return wheel ? &wheel->Slot : nullptr;
        case Target::WheelRotations:
            return wheel ? &wheel->Rotation : nullptr;
        case Target::WheelInsertions:
            return wheel ? &wheel->Insertion : nullptr;
        case Target::WheelApproaches:
            return wheel ? &wheel->Approach : nullptr;
        case Target::FreeValues:
            return index < FreeValues.size() ? &FreeValues[index] : nullptr;
    }
    return nullptr;
}

ApplyResult FixtureState::ApplyChannelFunction(const ChannelFunction& function, float value,
                                               const FixtureDescription& description,
                                               uint32_t now) {
    // A NaN would pass through the clamp below, as all comparisons with it are false. Infinities
    // are refused as well instead of being cut to the limit.
    if (!std::isfinite(value))
        return ApplyResult::NotAddressed;
    value = std::clamp(value, -largestValue, largestValue);
    // Asked first, so a code that the emitters know never reaches the table of rules.
    if (EmitterState::IsDrivenBy(function.Function))
        return ApplyToEmitters(function, value, description, now);
    // Split in two and applied again, both to the first input. `tilt` is copied once the emitter
    // is cleared, and the codes are changed after that.
    if (function.Function == FunctionCode::PanTiltSpeed) {
        ChannelFunction pan = function;
        pan.Emitter = 0;
        ChannelFunction tilt = pan;
        pan.Function = FunctionCode::PanSpeed;
        tilt.Function = FunctionCode::TiltSpeed;
        return std::max(ApplyChannelFunction(pan, value, description, now),
                        ApplyChannelFunction(tilt, value, description, now));
    }

    const FunctionRule* rule = FunctionRule::Find(function.Function);
    if (!rule || (function.Override && rule->override == FunctionRule::Override::Refused))
        return ApplyResult::NotAddressed;
    // A single value belongs to the whole device, so the range of cells is ignored.
    if (rule->target == Target::Single)
        return ApplyToElement(*rule, function, 0, value, description);

    // These two report success even when the range holds no element at all.
    const bool alwaysCounts = rule->code == FunctionCode::Zoom || rule->code == FunctionCode::Frost;
    // For axes and changes of kind the last element's result replaces the earlier ones: if it is
    // not addressed, neither is the function, though others took the value. Elsewhere the greatest
    // result stands.
    const bool lastDecides = rule->target == Target::Axes || rule->effect == Effect::Kind;
    ApplyResult result = alwaysCounts ? ApplyResult::Applied : ApplyResult::NotAddressed;
    // FindValue is asked before each step because ApplyToElement dereferences its result
    // unchecked; the first missing element ends the loop.
    for (uint32_t i = GetFirstIndex(function);
         i < function.LastCell && FindValue(*rule, i, function.Emitter); ++i) {
        const ApplyResult one = ApplyToElement(*rule, function, i, value, description);
        result = lastDecides ? one : std::max(result, one);
    }
    return result;
}

ApplyResult FixtureState::ApplyToElement(const FunctionRule& rule, const ChannelFunction& function,
                                         uint32_t index, float value,
                                         const FixtureDescription& description) {
    const bool needsSlots = rule.code == FunctionCode::WheelSlot ||
                            rule.target == Target::WheelInsertions ||
                            rule.target == Target::WheelApproaches;
    // The order of the two tests matters: the index is valid for the wheels only when the rule
    // aims at one.
    if (needsSlots && description.Wheels[index].SlotCount == 0)
        return ApplyResult::NotAddressed;
    TimedValue& found = *FindValue(rule, index, function.Emitter);
    if (rule.effect == Effect::Set) {
        found.Set(value, function.Override);
        return ApplyResult::Applied;
    }

    auto& axis = static_cast<AxisValue&>(found);  // all other effects are for axes
    const FunctionAttribute attribute = function.Attribute;
    // Comes before the comparison of kinds below, since a function that selects a kind could
    // otherwise never leave the present one.
    if (rule.effect == Effect::Kind)
        return SetKind(axis, attribute, rule.target == Target::Axes);
    // Acts on the whole input and not just on the axis found; SetFadeTime does its own check of
    // the kind.
    if (rule.effect == Effect::FadeTime)
        return SetFadeTime(MotionParts[index].Inputs[function.Emitter], attribute, value);
    // A direction is stored whatever the kind. The effects after it count only while the axis is
    // in the kind of the function, so a speed meant for spinning leaves a positioning wheel alone.
    if (rule.effect == Effect::Direction) {
        axis.Direction = attribute;
    } else if (axis.Kind != attribute) {
        return ApplyResult::NotAddressed;
    } else if (rule.effect == Effect::Speed) {
        axis.MaximumSpeed = GetMaximumSpeed(rule, attribute, index, value, description);
        // Speed and fade time exclude each other: a new speed ends the fade.
        axis.FadeTime = 0;
    } else if (rule.target == Target::Axes) {
        axis.Set(value, function.Override);
    } else {
        // Slots count from 1 in the function and from 0 here: slot 3 is stored as 2. Rotation is
        // taken in degrees as it comes. Both are wrapped before they become the target.
        axis.Set(axis.Wrap(rule.target == Target::WheelSlots ? value - 1 : value));
    }
    return ApplyResult::Applied;
}

ApplyResult FixtureState::ApplyToEmitters(const ChannelFunction& function, float value,
                                          const FixtureDescription& description, uint32_t now) {
    ApplyResult result = ApplyResult::NotAddressed;
    // A cell has two emitters; a higher number would index past them.
    if (function.Emitter > 1)
        return result;
    for (uint32_t i = GetFirstIndex(function); i < function.LastCell && i < Cells.size(); ++i) {
        auto& emitters = Cells[i].Emitters;
        // The result of the last cell stands for the whole range.
        result =
            emitters[function.Emitter].Apply(function, value, description.Strobe, now, strobeSeed);
        // Goes to the first emitter even when the function drives the second, and after Apply, so
        // that a mode just forced by an override is already in place.
        if (function.Function == FunctionCode::White)
            emitters[0].RestartPulse(function, now);
    }
    return result;
}

void FixtureState::ReleaseChannelFunction(const ChannelFunction& function,
                                          const FixtureDescription& description) {
    const uint8_t emitter = function.Emitter;
    if (EmitterState::IsDrivenBy(function.Function) && emitter < 2) {
        // Each emitter returns to the rest mode of its own cell, which may differ within the
        // range.
        for (uint32_t i = GetFirstIndex(function); i < function.LastCell && i < Cells.size(); ++i)
            Cells[i].Emitters[emitter].Release(function, description.Cells[i].ColorModes[emitter]);
        return;
    }
    const FunctionRule* rule = FunctionRule::Find(function.Function);
    // Overrides of the other sorts have nothing to release here.
    if (!rule || rule->override != FunctionRule::Override::UntilReleased)
        return;
    if (rule->target == Target::Single) {
        Values[rule->index].Overridden = false;
        return;
    }
    // The last cell may lie beyond the elements there are; the first one missing ends the loop.
    for (uint32_t i = GetFirstIndex(function); i < function.LastCell; ++i) {
        TimedValue* value = FindValue(*rule, i, emitter);
        if (!value)
            break;
        value->Overridden = false;
    }
}

std::optional<float> FixtureState::GetCurrentValue(FunctionCode code, uint32_t index,
                                                   uint8_t emitter) const {
    if (EmitterState::IsDrivenBy(code) && index < Cells.size() && emitter < 2)
        return Cells[index].Emitters[emitter].GetCurrentValue(code);
    const FunctionRule* rule = FunctionRule::Find(code);
    // Only rules that set a value have one to give back. Speeds, kinds, directions and fade times
    // share the axis with a position, which would be returned in their place.
    if (!rule || (rule->effect != Effect::Set && rule->effect != Effect::SetInKind))
        return {};
    // FindValue is not const because others write through its pointer. It changes nothing itself,
    // and here the value is only read.
    const TimedValue* value = const_cast<FixtureState*>(this)->FindValue(*rule, index, emitter);
    return value ? std::optional(value->Current) : std::nullopt;
}

// Returns whether anything has changed. The results are gathered with |= because it evaluates both
// sides; a || would stop advancing the rest after the first change.
bool FixtureState::Advance(uint32_t now, int32_t elapsed) {
    bool changed = false;
    for (Cell& cell : Cells) {
        changed |= cell.Intensity.Advance(elapsed);
        changed |= cell.Zoom.Advance(elapsed);
        for (EmitterState& emitter : cell.Emitters)
            changed |= emitter.Advance(now, elapsed);
    }
    for (TimedValue& value : Values)
        changed |= value.Advance(elapsed);
    for (Wheel& wheel : Wheels) {
        changed |= wheel.Slot.Advance(elapsed);
        changed |= wheel.Rotation.Advance(elapsed);
        changed |= wheel.Insertion.Advance(elapsed);
        changed |= wheel.Approach.Advance(elapsed);
    }
    for (MotionPart& part : MotionParts) {
        for (auto& axes : part.Inputs) {
            for (AxisValue& axis : axes)
                changed |= axis.Advance(elapsed);
        }
    }
    for (TimedValue& value : FreeValues)
        changed |= value.Advance(elapsed);
    return changed;
}

// Looks at both emitters of a cell, whichever of them is in use.
bool FixtureState::HasOpenPulse() const {
    return std::ranges::any_of(Cells, [](const Cell& cell) {
        return cell.Emitters[0].GetStrobe().IsPulseOpen() ||
               cell.Emitters[1].GetStrobe().IsPulseOpen();
    });
}

void FixtureState::ComputeCellOutputs(
    const FixtureDescription& description,
    std::span<const Core::Types::Ref<const MechanicalColorimetry>> models, uint32_t window,
    bool complement, OpticalState& out) const {
    out.Cells.resize(Cells.size());
    // Calibrations and models run parallel. A cell whose index lies beyond either gets null for
    // both and stays dark, with its shutter and zoom still filled in.
    const size_t modelCount = std::min(description.Calibrations.size(), models.size());
    for (size_t i = 0; i < Cells.size(); ++i) {
        const uint32_t index = description.Cells[i].Calibration;
        const bool lit = index < modelCount;
        out.Cells[i] = ComputeCellOutput(Cells[i], description.Cells[i].IndependentShutters,
                                         lit ? &description.Calibrations[index] : nullptr,
                                         lit ? models[index].Get() : nullptr, window, complement);
    }

    const auto get = [&](size_t value) { return Values[value].Current; };
    out.Darkening = get(Darkening);
    out.Focus = get(Focus);
    out.Iris = get(Iris);
    out.FilamentAngle = get(FilamentAngle);
    for (size_t i = 0; i < out.Frosts.size(); ++i)
        out.Frosts[i] = get(FirstFrost + i);
    for (size_t i = 0; i < out.Flags.size(); ++i)
        out.Flags[i] = get(FirstFlag + i);
    // Blades depend on each other and on the limits in the description, so they are worked out
    // from the whole state and not copied value by value.
    out.Blades = PlaceFramingShutters(*this, description);
    out.ShutterRotation = get(ShutterRotation);
    out.Media = {get(MediaSegment1), get(MediaSegment2), get(XScale), get(YScale),
                 get(XKeystone),     get(YKeystone),     get(XShift), get(YShift)};

    // The lists are cleared and filled again, so an `out` that is used repeatedly holds nothing
    // from the call before and can keep its memory.
    out.Wheels.clear();
    for (const Wheel& wheel : Wheels)
        out.Wheels.push_back({wheel.Slot.Current, wheel.Rotation.Current, wheel.Insertion.Current,
                              wheel.Approach.Current});
    out.MotionParts.clear();
    for (const MotionPart& part : MotionParts)
        out.MotionParts.push_back(ComputeMotionOutput(part));
    out.FreeValues.clear();
    for (const TimedValue& value : FreeValues)
        out.FreeValues.push_back(value.Current);
}

}  // namespace Model::RealTime
