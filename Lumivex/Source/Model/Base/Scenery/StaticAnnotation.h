#pragma once

#include "Model/Base/Drafting/Annotation.h"

namespace Model::Base {

class Static;

// Sits in the middle of the mesh, as drawings often have their origin far from it.
class StaticAnnotation final : public Annotation {
public:
    explicit StaticAnnotation(Static& owner);

    Core::Types::Composite::Matrix4f GetLabelOrientation(ViewClass view,
                                                         const Scene* scene) const override;
};

}  // namespace Model::Base
