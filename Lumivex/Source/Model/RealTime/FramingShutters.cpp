/*
 * Turns the insertion, angle and edge values of a FixtureState into four blade positions. The work
 * is done on the depths of a blade's two ends: they are first cut to the limit, then pushed back
 * by the opposite blade, and last brought close enough together for the largest lean. Only then
 * does ToBlade return to a depth and an angle.
 */
#include "Model/RealTime/FramingShutters.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "Model/RealTime/FixtureState.h"

namespace Model::RealTime {

namespace {

using Arrangement = FixtureDescription::BladeArrangement;

constexpr double radiansPerDegree = std::numbers::pi / 180;

// How deep the two ends of a blade are.
struct Ends {
    double first, second;
};

// In double, where the tangent of 90 degrees is still positive.
double GetSlope(double degrees) {
    return degrees == 0 ? 0 : std::tan(degrees * radiansPerDegree);
}

Ends GetWantedEnds(const FixtureState& state, int blade, double limit) {
    const auto get = [&](int first) { return double(state.Values[first + blade].Current); };
    const double insertion = get(FixtureState::FirstBladeInsertion);
    const double lean = GetSlope(get(FixtureState::FirstBladeAngle));
    const Ends ends{insertion + get(FixtureState::FirstBladeFirstEdge) - lean,
                    insertion + get(FixtureState::FirstBladeSecondEdge) + lean};
    return limit > 0 ? Ends{std::min(ends.first, limit), std::min(ends.second, limit)} : ends;
}

// The first end of a blade faces the second end of the one opposite.
void PushBack(Ends& blade, const Ends& opposite, double overlap) {
    // The room is counted from the deeper opposite end, which the later dragging in ToBlade does
    // not move. With the opposite ends at 1.5 and 1, no overlap and both ends wanted at 1, the
    // room is 0.5 and both stop there.
    const double room = std::clamp(2 - std::max(opposite.first, opposite.second), 0., 2.);
    blade.first = std::min({blade.first, room, 2 - opposite.second - overlap});
    blade.second = std::min({blade.second, room, 2 - opposite.first - overlap});
}

void KeepApart(std::array<Ends, 4>& ends, Arrangement arrangement, double overlap) {
    // This relies on the pushing arrangements standing side by side in the enum; with any other,
    // the blades ignore each other.
    if (arrangement < Arrangement::FirstAndSecondPush ||
        arrangement > Arrangement::ThirdAndFourthPush)
        return;
    const bool firstPushes = arrangement == Arrangement::FirstAndSecondPush ||
                             arrangement == Arrangement::FirstAndFourthPush;
    const bool secondPushes = arrangement == Arrangement::FirstAndSecondPush ||
                              arrangement == Arrangement::ThirdAndSecondPush;
    // The blade that pushes keeps its place and the one opposite gives way. Blades 0 and 2 face
    // each other, as do 1 and 3.
    PushBack(ends[firstPushes ? 2 : 0], ends[firstPushes ? 0 : 2], overlap);
    PushBack(ends[secondPushes ? 3 : 1], ends[secondPushes ? 1 : 3], overlap);
}

// The deeper end drags the other one along.
OpticalState::Blade ToBlade(const Ends& ends, double largestDifference) {
    // With ends 0 and 1 and a largest difference of 0.4, the first is dragged to 0.6, which makes
    // a depth of 0.8 and about 11.3 degrees. A dragged end gets no deeper than the other, so the
    // limit still holds.
    const double first = std::max(ends.first, ends.second - largestDifference);
    const double second = std::max(ends.second, ends.first - largestDifference);
    const double angle = first == second ? 0 : std::atan((second - first) / 2) / radiansPerDegree;
    return {float((first + second) / 2), float(angle)};
}

}  // namespace

std::array<OpticalState::Blade, 4> PlaceFramingShutters(const FixtureState& state,
                                                        const FixtureDescription& description) {
    std::array<OpticalState::Blade, 4> blades;
    // Here the controls already are depth and angle, and neither limit nor neighbour changes them.
    if (description.DirectFramingShutters) {
        for (int i = 0; i < 4; ++i)
            blades[i] = {state.Values[FixtureState::FirstBladeInsertion + i].Current,
                         state.Values[FixtureState::FirstBladeAngle + i].Current};
        return blades;
    }
    std::array<Ends, 4> ends;
    for (int i = 0; i < 4; ++i)
        ends[i] = GetWantedEnds(state, i, description.ShutterLimit);
    const float overlap = description.ShutterOverlap;
    KeepApart(ends, description.ShutterArrangement, std::isfinite(overlap) ? overlap : 0);
    // The ends differ by twice the slope, as in GetWantedEnds. At a plane angle of 0 a blade
    // cannot lean at all.
    const double largestDifference = 2 * std::abs(GetSlope(description.ShutterPlaneAngle));
    for (int i = 0; i < 4; ++i)
        blades[i] = ToBlade(ends[i], largestDifference);
    return blades;
}

}  // namespace Model::RealTime
