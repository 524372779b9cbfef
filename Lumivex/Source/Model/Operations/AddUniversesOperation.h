#pragma once

#include <cstdint>
#include <optional>
#include <vector>

namespace Model::Base {
class DmxUniverse;
class Project;
}  // namespace Model::Base

namespace Model::Operations::AddUniversesOperation {

// The number that the next universe takes: the first free one above the count of those before it.
int32_t GetNextNumber(Base::Project& project);

// Appends universes in one transaction. Their names count up from the first; without one they are
// their numbers.
std::vector<Base::DmxUniverse*> Execute(Base::Project& project, int32_t count,
                                        std::optional<int32_t> firstName = {});

}  // namespace Model::Operations::AddUniversesOperation
