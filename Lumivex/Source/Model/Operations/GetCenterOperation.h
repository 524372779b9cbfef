#pragma once

#include <optional>

#include "Core/Types/Composite/Vector3f.h"

namespace Model::Base {
class Object;
}

namespace Model::Operations {

class GetCenterOperation {
public:
    // The mean position of an object and all that it holds, in the current scene. None when the
    // object is not one that visitors get to see.
    static std::optional<Core::Types::Composite::Vector3f> Execute(Base::Object& object);
};

}  // namespace Model::Operations
