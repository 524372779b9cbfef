#pragma once

#include <vector>

#include "Model/Base/Objects/Information.h"

namespace Model::Base {
class Fixture;
class Object;
class Project;
class UniversePatchable;
}  // namespace Model::Base

// What is selected. The lists are in the order in which the user has selected.
namespace Model::Operations {

namespace GetSelectionObjectsOperation {
// A selected group stands for its members. Without labels and handles.
std::vector<Base::Object*> Execute(Base::Project& project);
}  // namespace GetSelectionObjectsOperation

namespace GetSelectionFixturesOperation {
std::vector<Base::Fixture*> Execute(Base::Project& project);
}

namespace GetSelectionUniversePatchablesOperation {
// Of a fixture the first controller, or all.
std::vector<Base::UniversePatchable*> Execute(Base::Project& project, bool allControllers = false);
}  // namespace GetSelectionUniversePatchablesOperation

namespace GetSelectionInformationOperation {
Base::Information Execute(Base::Project& project);
}

namespace GetHighlightedObjectsOperation {
// In the order of the project. Without labels and handles.
std::vector<Base::Object*> Execute(Base::Project& project);
}  // namespace GetHighlightedObjectsOperation

}  // namespace Model::Operations
