#pragma once

#include "Model/Base/Optics/LightBeamState.h"

// Reads and compares the long tables of a beam's state.
namespace UI::Gx {

using BeamParameters = Model::Base::LightBeamRealTimeParameters;

// Black for a cell that the beam does not have.
Core::Types::Composite::Vector3f GetCellColor(const BeamParameters& beam, int32_t cell);

// Whether two states differ in their frames, or in how far these have moved.
bool FramesDiffer(const BeamParameters& a, const BeamParameters& b);
bool CellsDiffer(const BeamParameters& a, const BeamParameters& b);  // in colour or phase

}  // namespace UI::Gx
