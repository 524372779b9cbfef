/*
 * Declares a monitor of two parts, display and housing, whose outer size follows from the
 * diagonal, the aspect ratio and the border.
 */
#pragma once

#include "Model/Wizards/Wizard.h"

namespace Model::Wizards {

// A monitor that faces +z. The origin is the middle of its display.
class FlatScreen final : public Wizard {
public:
    // The numbers follow from the order, so a new ratio belongs at the end.
    enum class AspectRatios : uint32_t { Ratio4To3, Ratio16To10, Ratio16To9 };

    explicit FlatScreen(Base::Project* project)
        : Wizard(project, Base::NodeType::FlatScreen, Kinds::FlatScreen) {}

    void Accept(Base::ProjectVisitor& visitor) override;

    Part Display{this, 0x260001, mappable, WizardPart::mainId};
    Part Housing{this, 0x260002, {.Color = {50, 50, 50}}};
    // The depth of the housing, half for the frame and half for the back.
    Property<float> Thickness{this, 0x260003, 0.04f};
    Property<AspectRatios> AspectRatio{this, 0x260004};
    Property<float> DisplaySize{this, 0x260005, 0.4826f};  // the diagonal
    // Added on all four sides, so 0.03 makes the monitor 0.06 wider and higher than its display.
    Property<float> BorderWidth{this, 0x260006, 0.03f};
    Property<float> Weight{this, 0x260007, 3.0f};  // kilograms

private:
    void VisitRecord(WizardRecord& record) override;
    void AddToKey(Base::BodyModelKey& key) const override;
    void BuildPart(const WizardPart& part, Base::BodyModelBuilder& builder) const override;
    Matrix4f GetDefaultMaterialMappingTransformation() const override;
};

}  // namespace Model::Wizards
