/*
 * Starts a separate walk, at depth 0, from each top-level object and then from each simulator
 * view's camera.
 */
#include "Model/Base/Objects/Visitor.h"

#include "Model/Base/Project/Project.h"
#include "Model/Base/Views/SimulatorView.h"

namespace Model::Base {

void Visitor::Walk(Project& project) {
    for (Object* object : project.Objects)
        WalkNode(*object);
    for (SimulatorView* view : project.SimulatorViews)
        WalkNode(*view->Camera.Get());
}

}  // namespace Model::Base
