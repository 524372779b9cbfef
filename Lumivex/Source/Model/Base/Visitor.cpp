/*
 * Runs a visitor over a whole project: its objects first, then the camera of each simulator view.
 */
#include "Model/Base/Visitor.h"

#include "Model/Base/Project.h"

namespace Model::Base {

void Visitor::Walk(Project& project) {
    for (Object* object : project.Objects)
        WalkNode(*object);
    for (SimulatorView* view : project.SimulatorViews)
        WalkNode(*view->Camera.Get());
}

}  // namespace Model::Base
