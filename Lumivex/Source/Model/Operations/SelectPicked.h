#pragma once

#include <vector>

#include "Core/Types/Composite/Matrix4f.h"
#include "Model/Base/Objects/Selection.h"

namespace Model::Base::Selection {

struct ObjectEntry {
    Object* object;
    float key;  // where one object is picked, that with the smallest key is
};
struct PickOptions {
    PickMode Mode = PickMode::Replace;
    bool Single = false;    // a click, not a rubber band
    bool TopLevel = false;  // outermost groups stand for their members
    // In these coordinates several objects are selected from left to right, or else downwards.
    Core::Types::Composite::Matrix4f ViewMatrix;
    bool LeftToRight = true;
};
// False when the selection stays as it is.
bool SelectPicked(Project& project, std::vector<ObjectEntry> hits, const PickOptions& options);

}  // namespace Model::Base::Selection
