/*
 * Keeps the bodies of stage objects in step with their parameters and does for all kinds what can
 * be done part by part, such as materials, extents and records. A changed parameter reaches
 * NotifyPropertyChanged, which rebuilds the bodies of an attached object; a new model comes back
 * through NotifyChildPropertyChanged and goes out as a change of drawing and, where it matters, of
 * light. Before Attach such changes build nothing, so whoever needs bodies earlier must call
 * BuildBodyModel.
 */
#include "Model/Wizards/Wizard.h"

#include <algorithm>
#include <ranges>

#include "Core/IO/StreamWriter.h"
#include "Model/Base/Bodies/BodyModel.h"
#include "Model/Base/Bodies/BodyModelKey.h"
#include "Model/Base/Document/Document.h"
#include "Model/Base/Objects/ProjectVisitor.h"
#include "Model/Base/Objects/Visitor.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Wizards/WizardRecord.h"

namespace Model::Wizards {

using namespace Base;
using Core::Types::BoundingBox;

namespace {

// The view reads the object's own list and must not outlive the object. Of a StageDeck it yields
// Deck alone, of a Staircase nothing.
auto GetMappableParts(const Wizard& wizard) {
    return wizard.GetParts() | std::views::filter([](const WizardPart* part) {
               return part->Defined.Material == WizardPart::Materials::Mappable;
           });
}

}  // namespace

// Runs while the members of the derived class are constructed, when the list in the base already
// exists. The order of declaration thus becomes the order of the parts, by which Assign pairs
// them.
Wizard::Part::Part(Wizard* owner, uint32_t id, const WizardPart::Definition& definition,
                   uint32_t partId)
    : DocumentNodeProperty(owner, id) {
    owner->parts.push_back(
        Set(std::make_unique<WizardPart>(owner->GetProject(), partId ? partId : id, definition),
            false));
}

// No part exists yet at this point and BuildPart is pure virtual, so the bodies cannot be built
// here.
Wizard::Wizard(Project* project, NodeType type, Kinds kind)
    : Object(project, ObjectKind::Wizard, true, type), WizardKind(kind) {
    AffectsLight.Edit() = true;
    Annotation.Set(std::make_unique<WizardAnnotation>(*this), false);
}

void Wizard::BuildBodyModel() {
    for (WizardPart* part : parts) {
        auto& model = part->Body->Model;
        if (!HasBody(*part)) {
            if (model.Get())
                model.SetWithoutUndo(nullptr);
            continue;
        }
        // The type keeps kinds with equal numbers apart, and the id does the same for the parts of
        // one object, which all add the same parameters.
        BodyModelKey key(Core::Types::Hash::contentSeed);
        AddToKey(key.Add(GetType()));
        key.Add(part->Id);
        // An equal key keeps the model, so a change of Weight costs no more than this comparison.
        if (!model.Get() || model.Get()->Model->Parameters != key.Words)
            part->Body->Build(key, [&](BodyModelBuilder& builder) { BuildPart(*part, builder); });
    }
}

// Builds first, so that the object already has its bodies when it joins the parent.
void Wizard::Attach(DocumentNode* newParent, bool replayed, bool silent) {
    BuildBodyModel();
    Object::Attach(newParent, replayed, silent);
}

void Wizard::NotifyPropertyChanged(PropertyChange change) {
    // The upper half of a parameter's id is the type of its object: DeckWidth, 0x2B0004, gives
    // 0x2B0000. The bodies are rebuilt before the change is passed on, so that listeners meet the
    // new shape.
    const bool isOfKind = NodeType(change.id & 0xFFFF0000) == GetType();
    if (isOfKind && IsAttached())
        BuildBodyModel();
    Object::NotifyPropertyChanged(change);
}

void Wizard::NotifyChildPropertyChanged(DocumentNode& child, PropertyChange change) {
    Object::NotifyChildPropertyChanged(child, change);
    if (!IsAttached())
        return;
    // Only the id is taken from the first part, but every kind must have one.
    const bool isReshaped = change.id == parts.front()->Body->Model.GetId();
    if (isReshaped || change.id == Material::appearanceChanged ||
        change.id == WizardPart::materialSlotId)
        NotifyPropertyChanged(change.WithId(drawingChanged));
    if (isReshaped && AffectsLight && !IsHidden())
        NotifyPropertyChanged(change.WithId(lightChanged));
}

void Wizard::Assign(const Object& source, uint32_t flags) {
    Object::Assign(source, flags);
    if (source.Kind != ObjectKind::Wizard)
        return;
    const auto& other = static_cast<const Wizard&>(source);
    if (flags & AssignSettings) {
        // Pairs go by position and end with the shorter list: from a Staircase, a StageDeck takes
        // a material for Deck and keeps that of Support.
        for (size_t index = 0; index < std::min(parts.size(), other.parts.size()); ++index) {
            if (parts[index]->Defined.Material != WizardPart::Materials::Fixed)
                parts[index]->MaterialSlot.Assign(other.parts[index]->MaterialSlot);
        }
    }
    Annotation->Assign(*other.Annotation.Get(), flags);
}

void Wizard::Describe(const Core::Types::String& category, uint32_t indent) const {
    Object::Describe(category, indent);
    Annotation->Describe(category, indent + 2);
}

// The kind comes first, since Deserialize needs it to choose the class. The rest must keep the
// order in which that method reads.
void Wizard::SerializeRecord(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) {
    writer.WriteUInt32(static_cast<uint32_t>(WizardKind));
    Object::SerializeRecord(context, writer);
    Annotation->SerializeRecord(context, writer);
    WizardRecord record(context, writer);
    VisitRecord(record);
}

// The Accept of a kind comes here when the visitor returned false for it; a visit that returns
// true ends the chain.
void Wizard::Accept(ProjectVisitor& visitor) {
    if (!visitor.VisitWizard(*this))
        Object::Accept(visitor);
}

void Wizard::AcceptParts(ProjectVisitor& visitor, bool matches) {
    if (matches && visitor.WalkScope == ProjectVisitor::Scope::All) {
        for (WizardPart* part : parts) {
            if (Material* material = part->MaterialSlot.Material.Get())
                visitor.VisitMaterial(*material);
        }
    }
    Object::AcceptParts(visitor, matches);
}

void Wizard::ForEachLabel(const LabelFunction& function) const {
    function(*Annotation.Get());
}

BoundingBox Wizard::GetExtent(const ExtentQuery& query) const {
    const Matrix4f matrix = GetExtentTransformation(query);
    BoundingBox box;
    for (const WizardPart* part : parts)
        box.Include(part->Body->GetBoundingBox(matrix));
    return box;
}

void Wizard::TransformMaterialMapping(const Matrix4f& matrix, bool recordUndo) {
    const DocumentWriteTransactionLock lock(GetDocument());
    for (WizardPart* part : GetMappableParts(*this))
        part->MaterialSlot.TransformMapping(GetSceneTransformation(), matrix, recordUndo);
}

void Wizard::SetMaterialMappingTransformation(const Matrix4f& matrix, bool byTextureSize,
                                              bool recordUndo) {
    const DocumentWriteTransactionLock lock(GetDocument());
    for (WizardPart* part : GetMappableParts(*this))
        part->MaterialSlot.SetMapping(GetSceneTransformation(), matrix, byTextureSize, recordUndo);
}

void Wizard::ResetMaterialMappingTransformation(bool recordUndo) {
    const DocumentWriteTransactionLock lock(GetDocument());
    // The scene transformation is left out, unlike in the method above, so the default mapping
    // does not depend on where the object stands.
    for (WizardPart* part : GetMappableParts(*this))
        part->MaterialSlot.SetMapping({}, GetDefaultMaterialMappingTransformation(), false,
                                      recordUndo);
}

BoundingBox Wizard::GetMaterialMappingExtent(const MappingRegion* region) const {
    BoundingBox box;
    for (const WizardPart* part : GetMappableParts(*this))
        box.Include(part->MaterialSlot.GetMappingExtent(GetSceneTransformation(), region));
    return box;
}

void Wizard::CollectTriangles(TriangleCollector& collector) const {
    for (const WizardPart* part : parts)
        part->Body->CollectTriangles({}, collector);
}

}  // namespace Model::Wizards
