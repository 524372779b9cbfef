#pragma once

#include "Core/Types/Collections/ValBuffer.h"
#include "Core/Types/Composite/Vector2f.h"
#include "Model/Wizards/Wizard.h"

namespace Model::Wizards {

// A platform of any outline, which reaches as far above y = 0 as below.
class Polygon final : public Wizard {
public:
    using Points = Core::Types::Collections::ValBuffer<Core::Types::Composite::Vector2f>;

    explicit Polygon(Base::Project* project)
        : Wizard(project, Base::NodeType::Polygon, Kinds::Polygon) {}

    void Accept(Base::ProjectVisitor& visitor) override;
    bool CanSerialize(const Base::ProjectSerializationContext& context) const override;

    Part Top{this, 0x510001, mappable};
    Part Bottom{this, 0x510002, mappable};
    Part Side{this, 0x510003, mappable};
    Property<Points> Outline{this, 0x510004};  // (x, z), either way round; the last joins the first
    Property<float> Extrusion{this, 0x510005, 0.5f};  // with 0 there is only the top

private:
    void VisitRecord(WizardRecord& record) override;
    void AddToKey(Base::BodyModelKey& key) const override;
    void BuildPart(const WizardPart& part, Base::BodyModelBuilder& builder) const override;
    bool HasBody(const WizardPart& part) const override;
};

}  // namespace Model::Wizards
