#pragma once

#include <span>

#include "Core/Types/Composite/Vector2f.h"
#include "Core/Types/Composite/Vector3f.h"
#include "Core/Types/String.h"
#include "Interoperability/WaveFront/Importer.h"

namespace Interoperability::WaveFront {

// Takes the geometry of a model while it is read, and makes of it what its caller wants.
class ImportConveyor {
public:
    using Vector3f = Core::Types::Composite::Vector3f;

    struct Corner {
        Vector3f Position;
        Vector3f Normal;                                     // zero unless all corners have one
        Core::Types::Composite::Vector2f TextureCoordinate;  // zero when there is none
    };

    // The material may be null.
    virtual void BeginGroup(const Core::Types::String& /*name*/) {}
    virtual void AddLine(const Importer::Material*, const Vector3f& /*start*/,
                         const Vector3f& /*end*/) {}
    // A triangle or a quad. Larger faces come as a fan of triangles.
    virtual void AddFace(const Importer::Material*, std::span<const Corner>) {}
    virtual void Finish() {}

protected:
    ~ImportConveyor() = default;
};

}  // namespace Interoperability::WaveFront
