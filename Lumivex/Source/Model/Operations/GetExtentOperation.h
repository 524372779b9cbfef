#pragma once

#include <span>

#include "Core/Types/BoundingBox.h"
#include "Model/Base/Objects/Object.h"

namespace Model::Base {
class Camera;
}

namespace Model::Operations {

// How a view measures objects.
struct ExtentOptions {
    Base::ExtentQuery Query;
    bool IncludeHidden = false;
};

// The box around objects, in the coordinates of the query. It is not valid when nothing counts.
namespace GetExtentOperation {

// Of the selection, or of all but the helpers of the scene: cameras, smoke, planes and the like.
Core::Types::BoundingBox Execute(Base::Project& project, const ExtentOptions& options,
                                 bool selectionOnly);
// Of these objects and all that they hold, selected or not. They may belong to no project.
Core::Types::BoundingBox Execute(std::span<Base::Object* const> objects,
                                 const ExtentOptions& options = {});
// Of what is selected of an object and all that it holds. The pivots of groups do not count.
Core::Types::BoundingBox ExecuteOn(Base::Object& object, const ExtentOptions& options);

// Moves a camera of a project, without turning it, until it shows that extent. The query's matrix
// is not used. Without an extent it looks at the origin.
void FocusCamera(Base::Camera& camera, ExtentOptions options, float aspectRatio,
                 bool selectionOnly);

}  // namespace GetExtentOperation
}  // namespace Model::Operations
