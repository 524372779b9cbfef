#pragma once

#include <cstdint>
#include <vector>

#include "Core/Types/Collections/SortedPtrArray.h"

namespace Model::Base {
class Object;
}

namespace UI::Gx {

// What a pick draws and what it finds. Whoever draws in a pick pass asks here for the number of
// each object and hands it to PrimitiveRenderer::SetPickId or to the states of its primitives.
struct PickList {
    using Objects = Core::Types::Collections::SortedPtrArray<Model::Base::Object>;

    // From 1 on; 0 when the list is full, and the object must be left out of the pass. An object
    // that is drawn in several places may have several numbers.
    uint32_t AssignId(Model::Base::Object& object) {
        if (drawn.empty() || drawn.back() != &object) {
            if (drawn.size() == Objects::maxCount)
                return 0;
            drawn.push_back(&object);
        }
        return uint32_t(drawn.size());
    }

    std::vector<Model::Base::Object*> drawn;  // by number - 1
    // The result. Objects that lie wholly inside a rectangle may be entered without being drawn.
    Objects picked;
};

}  // namespace UI::Gx
