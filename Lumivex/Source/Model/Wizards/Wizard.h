#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "Model/Wizards/WizardAnnotation.h"
#include "Model/Wizards/WizardPart.h"

namespace Model::Wizards {

class WizardRecord;

// Base of the stage objects whose bodies follow from a few parameters, in metres and degrees, with
// y up. Objects with equal parameters share their meshes. A kind is
//
//   its parts and parameters   members, a line each
//   VisitRecord                what of them files hold and copies take
//   AddToKey, BuildPart        what its shape depends on, and that shape
//   Accept                     and its visit in ProjectVisitor.h
//
// and a line each in Kinds, in NodeType.h and in the table of WizardKinds.cpp. The weight
// of one that has any joins that of the selection in AddEquipment (SelectionQueries.cpp).
//
// Parameters are kept as they are given; the shapes cope with any value.
class Wizard : public Base::Object {
public:
    template <typename T>
    using Property = Base::DocumentProperty<T>;
    using Matrix4f = Core::Types::Composite::Matrix4f;

    // The numbers that name them in files.
    enum class Kinds : uint32_t {
        Actor,
        Arch,
        BlackBox,
        Box,
        Curtain,
        Cylinder,
        CylinderHull,
        Panel,
        FlatScreen,
        Proscenium,
        Speaker,
        Staircase,
        StageDeck,
        SphereHull,
        Triangle,
        Polygon,
    };

    // Makes a part, owns it and enters it in the object's list. The part has the id of this
    // property unless it is given another.
    class Part : public Base::DocumentNodeProperty<WizardPart> {
    public:
        Part(Wizard* owner, uint32_t id, const WizardPart::Definition& definition,
             uint32_t partId = 0);
    };

    // Null for a kind that the program does not know.
    static std::unique_ptr<Wizard> Create(Kinds kind, Base::Project* project);
    // Of any kind. Null when the data is damaged.
    static std::unique_ptr<Wizard> Deserialize(Base::ProjectDeserializationContext& context,
                                               Core::IO::StreamReader& reader,
                                               Base::Project* project);
    // Null also for an element that is no stage object.
    static std::unique_ptr<Wizard> DeserializeBlockTree(
        Base::ProjectDeserializationContext& context, const Core::IO::BlockTree& element,
        Base::Project* project);

    void Attach(DocumentNode* newParent, bool replayed, bool silent) override;
    void NotifyPropertyChanged(Base::PropertyChange change) override;
    void NotifyChildPropertyChanged(DocumentNode& child, Base::PropertyChange change) override;
    std::unique_ptr<Object> Clone(Base::Project* target) const override;
    void Describe(const Core::Types::String& category, uint32_t indent) const override;
    void SerializeRecord(Base::ProjectSerializationContext& context,
                         Core::IO::StreamWriter& writer) override;
    void Accept(Base::ProjectVisitor& visitor) override;
    void AcceptParts(Base::ProjectVisitor& visitor, bool matches) override;
    // The materials part by part, also from another kind; not the parameters.
    void Assign(const Object& source, uint32_t flags) override;
    Core::Types::BoundingBox GetExtent(const Base::ExtentQuery& query) const override;
    void TransformMaterialMapping(const Matrix4f& matrix, bool recordUndo) override;
    void SetMaterialMappingTransformation(const Matrix4f& matrix, bool byTextureSize,
                                          bool recordUndo) override;
    void ResetMaterialMappingTransformation(bool recordUndo) override;
    Core::Types::BoundingBox GetMaterialMappingExtent(
        const Base::MappingRegion* region) const override;
    void CollectTriangles(Base::TriangleCollector& collector) const override;

    // Brings the bodies up to date. Attached objects do so by themselves.
    virtual void BuildBodyModel();
    virtual Matrix4f GetDefaultMaterialMappingTransformation() const { return {}; }
    std::span<WizardPart* const> GetParts() const { return parts; }

    const Kinds WizardKind;
    Base::DocumentNodeProperty<WizardAnnotation> Annotation{this, 0x1E0004};  // there always is one

protected:
    static constexpr WizardPart::Definition assignable{WizardPart::Materials::Assignable};
    static constexpr WizardPart::Definition mappable{WizardPart::Materials::Mappable};

    Wizard(Base::Project* project, Base::NodeType type, Kinds kind);

    virtual void VisitRecord(WizardRecord& record) = 0;
    virtual void AddToKey(Base::BodyModelKey& key) const = 0;
    virtual void BuildPart(const WizardPart& part, Base::BodyModelBuilder& builder) const = 0;
    virtual bool HasBody(const WizardPart&) const { return true; }

private:
    void ForEachLabel(const LabelFunction& function) const override;
    std::vector<WizardPart*> parts;
};

}  // namespace Model::Wizards
