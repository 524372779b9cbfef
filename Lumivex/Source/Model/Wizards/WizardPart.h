#pragma once

#include <cstdint>

#include "Model/Base/Bodies/Body.h"
#include "Model/Base/Bodies/MaterialProperty.h"

namespace Model::Wizards {

// One surface of a stage object: a generated body and its material. Fixture groups have the same
// node type, so never cast on it.
class WizardPart final : public Base::ProjectItem {
public:
    // What the user can do with its material.
    enum class Materials { Fixed, Assignable, Mappable };

    struct Definition {
        Materials Material = Materials::Fixed;
        // Its look without a material.
        Core::Types::Color Color{200, 200, 200};
        float Roughness = 0.8f;
        float Metallic = 0;
    };

    // Of the only part of an object, and of the display of a screen.
    static constexpr uint32_t mainId = 0x1E0001;
    static constexpr uint32_t materialSlotId = 0x490002;

    WizardPart(Base::Project* project, uint32_t id, const Definition& definition);

    const uint32_t Id;  // within its object
    const Definition Defined;

    Base::DocumentNodeProperty<Base::Body> Body{this, 0x490001};  // there always is one
    Base::MaterialProperty MaterialSlot{this, materialSlotId};
};

}  // namespace Model::Wizards
