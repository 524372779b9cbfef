#pragma once

#include <array>

#include "Model/RealTime/OpticalState.h"

namespace Model::RealTime {

class FixtureState;
struct FixtureDescription;

// Where the four blades stand for the present values of their controls. Each is held by its two
// ends; it goes no deeper and leans no further than the device allows, and gives way to the one
// opposite. A depth of 2 is the whole gate.
std::array<OpticalState::Blade, 4> PlaceFramingShutters(const FixtureState& state,
                                                        const FixtureDescription& description);

}  // namespace Model::RealTime
