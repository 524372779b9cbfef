#pragma once

#include "Core/Types/Composite/Matrix4f.h"
#include "UI/Support/Snapping/CandidateStore.h"

// How dragged things move and turn when one of their connectors has found its place.
namespace UI::Support {

// Onto the nearest point of the segment. A connector with both directions also stands square to
// it, as a clamp does on a tube, with its secondary direction along or across it.
Core::Types::Composite::Matrix4f SnapConnectorToSegment(const SnapSegment& segment,
                                                        const SnapConnector& dragged);

// Onto the target. With directions they face each other; with secondary ones those agree.
Core::Types::Composite::Matrix4f SnapConnectorToConnector(const SnapConnector& target,
                                                          const SnapConnector& dragged);

}  // namespace UI::Support
