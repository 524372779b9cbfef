#pragma once

#include <bitset>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "Model/Base/Lighting/LampStatus.h"
#include "Model/Base/Optics/LightBeam.h"
#include "Model/RealTime/ChannelFunction.h"
#include "Model/RealTime/OpticalState.h"

namespace Model::RealTime {
class FixtureState;
}

namespace Model::Base {

class LightingFixture;
class LightingFixtureOptics;
class LightingFixturePart;
class MediaStreamBroker;

// What a lighting fixture does at this moment: the simulated state as it was last read, and the
// beams that follow from it. It remembers the last two updates, and renews only what differs
// between them. An accessory has a state to be combined with that of its host, and no beams.
class LightingFixtureOutput {
public:
    using Vector3f = Core::Types::Composite::Vector3f;

    explicit LightingFixtureOutput(const LightingFixture& fixture) : fixture(fixture) {}

    // One beam for each light source, in their order.
    void MakeBeams(const MediaStreamBroker& broker);
    void DropBeams() { beams.clear(); }
    std::span<const std::unique_ptr<LightBeam>> GetBeams() const { return beams; }
    const RealTime::OpticalState& GetState() const { return state; }
    const LampStatus& GetStatus() const { return status; }

    // These tell the next update what to renew, whether or not it differs.
    void ForgetLastUpdate() { previousValid = false; }
    void ForgetOptics() { opticsChanged = true; }
    void RefreshFlags();  // at once, from the colours of the fixture
    void FindDimmer();    // in the active modes

    // An update has two steps. The first reads the state, and is true when the parts are to be
    // turned before the second, which takes their poses into the beams.
    bool Read();
    void UpdateBeams();

private:
    using Parameters = LightBeamRealTimeParameters;

    void ReadState(bool complement);
    bool IsShutterOpen() const;
    LampStatus MakeStatus(const RealTime::FixtureState& simulated) const;
    void UpdateBeam(uint32_t index, const Vector3f& filtered, LightBeamState& beamState) const;
    Core::Types::Composite::Matrix4f GetBeamTransformation(const LightingFixturePart& part,
                                                           const Vector3f& center) const;
    void UpdateCellColors(const LightBeam& beam, const Vector3f& filtered, Parameters& out) const;
    void UpdateCellPhases(const LightBeam& beam, const LightingFixtureOptics& optics,
                          Parameters& out) const;
    void UpdateFirstBeam(Parameters& out) const;
    void UpdateWheels(std::span<Parameters::Wheel> out, bool renewFrames) const;
    void UpdateShutters(Parameters& out) const;

    const LightingFixture& fixture;
    LampStatus status;
    RealTime::FunctionCode dimmer = RealTime::FunctionCode::White;  // that the status shows
    std::vector<std::unique_ptr<LightBeam>> beams;
    std::bitset<Parameters::maxCellCount> filteredCells;  // those of the first light source
    RealTime::OpticalState::FlagColors flagTransmissions;
    std::bitset<RealTime::OpticalState::FlagCount> usedFlags;  // those that a channel moves

    RealTime::OpticalState state, previousState;
    bool previousValid = false;
    bool opticsChanged = true;
};

}  // namespace Model::Base
