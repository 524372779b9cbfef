#pragma once

#include "Model/Base/Drafting/Annotation.h"

namespace Model::Wizards {

class Wizard;

// The unit of a stage object and, for an LED panel, its circuit.
class WizardAnnotation final : public Base::Annotation {
public:
    static constexpr uint32_t textChanged = 0x5BF001;

    explicit WizardAnnotation(Wizard& owner);

    void NotifyReferencedNodeChanged(DocumentNode& node, Base::PropertyChange change) override;
    std::vector<Base::LabelShape> GetShapes(const Base::ExtentQuery& query) const override;

    Core::Types::String GetLabelText() const;
};

}  // namespace Model::Wizards
