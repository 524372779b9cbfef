#pragma once

namespace Model::Base {
class Project;
}

namespace Model::Operations {

namespace EdgeRefineOperation {
// Finds the edges of the selected statics anew, so that none lies within a flat face.
void Execute(Base::Project& project);
}  // namespace EdgeRefineOperation

namespace ConvertLinesToPipesOperation {
// Turns the lines of the selected statics into open pipes of 5 cm.
void Execute(Base::Project& project);
}  // namespace ConvertLinesToPipesOperation

namespace SplitOperation {
// Gives each distance and cable with one selected handle another behind it, and selects that.
void Execute(Base::Project& project);
}  // namespace SplitOperation

}  // namespace Model::Operations
