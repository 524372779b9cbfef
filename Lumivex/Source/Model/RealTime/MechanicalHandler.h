#pragma once

namespace Model::RealTime {

class MechanicalState;

// The owner of a simulated state: a fixture or a camera.
class MechanicalHandler {
public:
    // The state has moved, or an update was requested. On the main thread inside the tick, with the
    // state locked: so it may try to take the document, but never waits for it.
    virtual void HandleMechanicalStateChanged(MechanicalState& state) = 0;

protected:
    ~MechanicalHandler() = default;
};

}  // namespace Model::RealTime
