#pragma once

#include <gtest/gtest.h>

#include <functional>

#include "Communication/Base/CommunicationManager.h"
#include "Model/RealTime/MechanicalState.h"
#include "Model/RealTime/MechanicalStateScope.h"
#include "Model/RealTime/OpticalState.h"
#include "Model/RealTime/RealTimeManager.h"

namespace Model::RealTime {

using Code = FunctionCode;
using Attribute = FunctionAttribute;

// A fixture's share in the simulation. `out` is what the last tick has told it.
struct Device : MechanicalHandler {
    explicit Device(const FixtureDescription& description = GetMovingHead()) {
        state.Configure(description);
        state.Reset();
        state.Register();
        state.GetCellOutputs(false, out);
    }

    // A white lamp, a wheel of eight slots, and two seconds for a full pan.
    static FixtureDescription GetMovingHead() {
        FixtureDescription description;
        description.Cells.resize(1);
        description.Calibrations.emplace_back().Channels = EmitterColorimetry::whiteChannel;
        description.Wheels.push_back({8, false, 0.3f, 1, 10, 0.3f, 3.6f, 36});
        description.MotionParts.resize(1);
        description.FreeValueCount = 1;
        return description;
    }

    ApplyResult Set(Code code, float value, Attribute attribute = Attribute::None,
                    uint16_t cell = 1) {
        return state.SetChannelFunctionValue({code, attribute, 0, 0, cell, cell}, value);
    }
    void Release(const ChannelFunction& function) {
        MechanicalStateScope().Enter(state).Release(function);
    }
    void HandleMechanicalStateChanged(MechanicalState&) override {
        ++updateCount;
        state.GetCellOutputs(complement, out);
        if (onChange)
            onChange();
    }

    MechanicalState state{*this};
    OpticalState out;
    bool complement = false;
    int updateCount = 0;
    std::function<void()> onChange;
};

// A manager with a made-up clock, after its first tick.
class Simulation : public testing::Test {
protected:
    Simulation() {
        now = 1000;
        manager.Tick();
    }
    void Pass(int64_t milliseconds) {
        now += milliseconds;
        manager.RunFrame();
    }
    // In frames of the given length and a shorter last one.
    void Pass(int64_t milliseconds, int64_t frame) {
        for (; milliseconds > 0; milliseconds -= frame)
            Pass(std::min(frame, milliseconds));
    }

    static inline std::atomic<int64_t> now;
    Communication::Base::CommunicationManager communication;
    RealTimeManager manager{communication, [] { return now.load(); }};
};

}  // namespace Model::RealTime
