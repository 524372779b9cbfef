/*
 * Gives a part its Body at construction, so that Wizard can build into it without a check.
 */
#include "Model/Wizards/WizardPart.h"

#include "Model/Base/Project/Project.h"

namespace Model::Wizards {

WizardPart::WizardPart(Base::Project* project, uint32_t id, const Definition& definition)
    : ProjectItem(project, Base::NodeType::WizardPart), Id(id), Defined(definition) {
    Body.Set(std::make_unique<Base::Body>(project), false);
}

}  // namespace Model::Wizards
