/*
 * Attaches a new project as the root, and on destruction clears undo first and layers last.
 */
#include "Model/Base/Project.h"

namespace Model::Base {

Project::Project() {
    Attach(nullptr, false, false);
}

Project::~Project() {
    GetUndo().Clear();
    Objects.Clear();
    Scenes.Clear();
    LayerSets.Clear();
    Layers.Clear();
}

}  // namespace Model::Base
