/*
 * Ties a mesh, a material and a label together and passes on news of their changes. A new drawing
 * unit goes to the body's scale first and is then announced as a change of the drawing and, for a
 * visible object, of the light. Changes of the mesh or of a material's look arrive from the child
 * nodes and end in the same drawing news. Measuring and collecting triangles are left to the body,
 * texture mapping to the material slot.
 */
#include "Model/Base/Scenery/Static.h"

#include <string>

#include "Core/Types/StringFormatter.h"
#include "Model/Base/Bodies/BodyModel.h"
#include "Model/Base/Objects/ProjectVisitor.h"
#include "Model/Base/Objects/Visitor.h"
#include "Model/Base/Scenery/StaticAnnotation.h"

namespace Model::Base {

using Core::Types::BoundingBox;
using Core::Types::String;
using Core::Types::Composite::Matrix4f;

Static::Static(Project* project)
    : RecordedObject(project, ObjectKind::Static, true, NodeType::Static) {
    // The other methods use the body and the annotation without a test, so both are made here and
    // must never be set to null.
    Body.Set(std::make_unique<Base::Body>(project), false);
    Annotation.Set(std::make_unique<StaticAnnotation>(*this), false);
}

const BodyModel* Static::GetModel() const {
    // Two steps can be null: the body may have no stored mesh, and a stored one may hold no model.
    const auto& stored = Body->Model.Get();
    return stored ? stored->Model.Get() : nullptr;
}

void Static::NotifyPropertyChanged(PropertyChange change) {
    const bool isResized = change.id == DrawingUnit.GetId();
    // The scale is set before anyone is told, so that whoever measures the object in response
    // finds the new size.
    if (isResized)
        Body->Scale.SetWithoutUndo(DrawingUnit);
    Object::NotifyPropertyChanged(change);
    if (!IsAttached())
        return;
    if (isResized || change.id == MaterialSlot.GetId())
        NotifyPropertyChanged(change.WithId(drawingChanged));
    // A hidden object leaves the light as it is, so its resizing is announced for the drawing
    // alone.
    if (isResized && !IsHidden())
        NotifyPropertyChanged(change.WithId(lightChanged));
}

void Static::NotifyChildPropertyChanged(DocumentNode& child, PropertyChange change) {
    Object::NotifyChildPropertyChanged(child, change);
    // The mesh and the material's look belong to child nodes, so a change in them does not reach
    // NotifyPropertyChanged by itself.
    if (IsAttached() &&
        (change.id == Material::appearanceChanged || change.id == Body->Model.GetId()))
        NotifyPropertyChanged(change.WithId(drawingChanged));
}

void Static::Describe(const String& category, uint32_t indent) const {
    Object::Describe(category, indent);
    const auto describeCount = [&](const String& name, uint32_t count) {
        if (count > 0)
            DescribeValue(category, indent, name,
                          String::FormatWithUnsigned(U"{0}", count).ToString());
    };
    DescribeValue(
        category, indent, U"Drawing Unit",
        String::Formatter(U"{0}").AddPrintfArgument("%.*f", 3, DrawingUnit.Get()).ToString());
    if (!DrawingName->IsEmpty())
        DescribeValue(category, indent, U"Drawing Name", DrawingName);
    if (!DrawingBlockName->IsEmpty())
        DescribeValue(category, indent, U"Drawing Block Name", DrawingBlockName);
    if (const BodyModel* model = GetModel()) {
        describeCount(U"# Polygons", model->GetTriangleCount());
        describeCount(U"# Lines", model->Lines.GetCount());
    }
}

void Static::Accept(ProjectVisitor& visitor) {
    if (!visitor.VisitStatic(*this))
        Object::Accept(visitor);
}

void Static::AcceptParts(ProjectVisitor& visitor, bool matches) {
    // The material is offered only to a visitor that walks everything and has matched this object,
    // and before the base class goes on to the other parts.
    if (matches && visitor.WalkScope == ProjectVisitor::Scope::All && MaterialSlot.Material)
        visitor.VisitMaterial(*MaterialSlot.Material.Get());
    Object::AcceptParts(visitor, matches);
}

void Static::ForEachLabel(const LabelFunction& function) const {
    function(*Annotation.Get());
}

BoundingBox Static::GetExtent(const ExtentQuery& query) const {
    return Body->GetBoundingBox(GetExtentTransformation(query));
}

void Static::TransformMaterialMapping(const Matrix4f& matrix, bool recordUndo) {
    MaterialSlot.TransformMapping(GetSceneTransformation(), matrix, recordUndo);
}

void Static::SetMaterialMappingTransformation(const Matrix4f& matrix, bool byTextureSize,
                                              bool recordUndo) {
    MaterialSlot.SetMapping(GetSceneTransformation(), matrix, byTextureSize, recordUndo);
}

void Static::ResetMaterialMappingTransformation(bool recordUndo) {
    // Puts the origin of the mapping at the lowest corner of the body, in the object's own space.
    // A body that reaches from 2 to 5 along x gets a shift of 2 there. Without a material nothing
    // is set.
    if (MaterialSlot.Material)
        MaterialSlot.MappingTransformation.Set(
            Matrix4f::FromTranslation(Body->GetBoundingBox({}).minimum), recordUndo);
}

BoundingBox Static::GetMaterialMappingExtent(const MappingRegion* region) const {
    return MaterialSlot.GetMappingExtent(GetSceneTransformation(), region);
}

void Static::CollectTriangles(TriangleCollector& collector) const {
    Body->CollectTriangles({}, collector);
}

}  // namespace Model::Base
