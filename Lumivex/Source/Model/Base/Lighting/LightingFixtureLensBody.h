#pragma once

#include <cstdint>

#include "Model/Base/Bodies/Body.h"

namespace Model::Base {

class Project;

// The glowing front of a tube or a batten. The fixture sets the fields and then has it built.
class LightingFixtureLensBody final : public Body {
public:
    enum class Kinds : int32_t { None, Generated };

    explicit LightingFixtureLensBody(Project* project);

    void BuildBodyModel();  // without undo; equal lenses share their mesh

    Kinds Kind = Kinds::None;
    float Offset = 0;    // metres, along Y
    float Width = 1;     // along X
    float Depth = 0.1f;  // half of its height
    float Angle = 180;   // degrees: 0 is flat, more a half round, and from 270 on a whole one
};

}  // namespace Model::Base
