#pragma once

#include <functional>

namespace Model::Base {
class LightingFixture;
class LightingShape;
class MotionFixture;
class Object;
class Project;
class Truss;
}  // namespace Model::Base

// These put a copy of a model, which may be of the library, in the place of each highlighted object
// that it can replace, and select it. The copy takes over the identifier, the settings and all
// references, and comes last in the project or in its group.
namespace Model::Operations {

// For a lamp that holds an accessory, an accessory of that kind replaces the one that it holds.
bool CanReplace(const Base::Object& object, const Base::Object& model);
// Whether the model is an accessory for which the lamp has a place that is still free.
bool CanAttach(const Base::LightingFixture& host, const Base::Object& model);

namespace ReplaceWithLightingFixtureOperation {

// Null leaves the object alone.
using Chooser = std::function<const Base::LightingFixture*(const Base::Object&)>;

void ExecuteOnHighlighted(Base::Project& project, const Base::LightingFixture& model);
// Asks about every object, highlighted or not. A copy is selected when what it replaces was.
void ExecuteOn(Base::Project& project, const Chooser& choose);

}  // namespace ReplaceWithLightingFixtureOperation

namespace ReplaceWithLightingShapeOperation {
void ExecuteOnHighlighted(Base::Project& project, const Base::LightingShape& model);
}

namespace ReplaceWithMotionFixtureOperation {
void ExecuteOnHighlighted(Base::Project& project, const Base::MotionFixture& model);
}

namespace ReplaceWithTrussOperation {
void ExecuteOnHighlighted(Base::Project& project, const Base::Truss& model);
}

namespace AttachLightingFixtureOperation {
// Replaces nothing: fits a copy of the accessory to each highlighted lamp that can take it.
void ExecuteOnHighlighted(Base::Project& project, const Base::LightingFixture& accessory);
}  // namespace AttachLightingFixtureOperation

}  // namespace Model::Operations
