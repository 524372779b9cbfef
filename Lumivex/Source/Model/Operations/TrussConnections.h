#pragma once

#include <span>
#include <vector>

namespace Model::Base {
class Truss;
}

namespace Model::Operations {

// The candidates that are joined to one of the first trusses, directly or through other candidates.
// Two are joined where their ends lie within a millimetre and face each other.
std::vector<const Base::Truss*> FindConnectedTrusses(
    std::span<const Base::Truss* const> first, std::span<const Base::Truss* const> candidates);

}  // namespace Model::Operations
