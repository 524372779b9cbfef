#pragma once

#include "Model/Operations/GetExtentOperation.h"

// These two move the selected objects along an axis of the scene, each by its own extent.
// An outermost group moves as one, and what has no extent stays.
namespace Model::Operations {

enum class Axis { X, Y, Z };

inline Core::Types::Composite::Vector3f GetDirection(Axis axis) {
    return Core::Types::Composite::Matrix4f().GetRow(static_cast<int>(axis));
}

namespace AlignOperation {

enum class Edge { Minimum, Centre, Maximum };

// Brings that edge of each to the same edge of them all.
void Execute(Base::Project& project, const ExtentOptions& options, Axis axis, Edge edge,
             Base::TransformationTarget target);

}  // namespace AlignOperation

namespace SpreadEvenOperation {
// Spaces their centres evenly between the outermost two.
void Execute(Base::Project& project, const ExtentOptions& options, Axis axis,
             Base::TransformationTarget target);
}  // namespace SpreadEvenOperation

}  // namespace Model::Operations
