#pragma once

#include "Core/Types/String.h"
#include "Core/Types/Triangle.h"

namespace Core::Imaging {
class Image;
}

namespace Model::Base {

// Takes the geometry of objects, as it is placed.
class TriangleCollector {
public:
    virtual void CollectLine(const Core::Types::Composite::Vector3f& start,
                             const Core::Types::Composite::Vector3f& end) = 0;
    // With its edge flags and the normal of its face.
    virtual void CollectTriangle(const Core::Types::Triangle& triangle) = 0;
    // A picture that lies flat, with its size in metres.
    virtual void CollectImage(float /*width*/, float /*height*/, const Core::Imaging::Image&,
                              const Core::Types::String& /*name*/) {}

protected:
    ~TriangleCollector() = default;
};

}  // namespace Model::Base
