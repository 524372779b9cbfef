/*
 * Keeps the body of a truss in step with its properties and tells the document what a change means
 * for drawing and light. A change enters at NotifyPropertyChanged, where ChangesShape decides
 * whether BuildBody has to hand the body a new TrussShape. Once the model of the body has changed,
 * NotifyChildPropertyChanged turns that into notices about drawing and light. Body and Label are
 * made in the constructor, and the other methods rely on both being there.
 */
#include "Model/Base/Scenery/Truss.h"

#include <algorithm>

#include "Core/Types/StringFormatter.h"
#include "Core/Types/Units.h"
#include "Model/Base/Bodies/BodyModelKey.h"
#include "Model/Base/Objects/ProjectVisitor.h"
#include "Model/Base/Objects/Visitor.h"
#include "Model/Base/Records/RecordVisitor.h"

namespace Model::Base {

using Core::Types::String;

Truss::Truss(Project* project, ModelTypes type)
    : RecordedObject(project, ObjectKind::Truss, true, NodeType::Truss) {
    Type.Edit() = type;
    AffectsLight.Edit() = true;
    Body.Set(std::make_unique<Base::Body>(project), false);
    Label.Set(std::make_unique<TrussAnnotation>(*this), false);
}

TrussShape Truss::GetShape() const {
    return {.Type = Type,
            .Endings = Endings,
            .Sides = {VerticalBracings, VerticalBracingCount},
            .Top = {TopBracings, TopBracingCount},
            .Bottom = {BottomBracings, BottomBracingCount},
            .Color = Color,
            .TubeDiameter = TubeDiameter,
            .BraceDiameter = BraceDiameter,
            .SectionWidth = SectionWidth,
            .SectionHeight = SectionHeight,
            .SectionLength = SectionLength,
            .CircleAngle = CircleAngle,
            .CircleDiameter = CircleDiameter,
            .LegLengths = {LegLengths[0], LegLengths[1], LegLengths[2], LegLengths[3],
                           LegLengths[4], LegLengths[5]}};
}

// Has to name each property that GetShape reads: one that is missing here would leave the old body
// standing after an edit. TrussAnnotation asks the same question to learn whether its dimensions
// and height may have changed.
bool Truss::ChangesShape(PropertyChange change) const {
    return change.IsOneOf(Type, Endings, VerticalBracings, TopBracings, BottomBracings, Color,
                          TubeDiameter, BraceDiameter, SectionWidth, SectionHeight, SectionLength,
                          CircleAngle, CircleDiameter, VerticalBracingCount, TopBracingCount,
                          BottomBracingCount) ||
           std::ranges::any_of(LegLengths, [&](const auto& leg) { return change.IsOneOf(leg); });
}

void Truss::BuildBody() {
    const TrussShape shape = GetShape();
    // The key and the geometry come from one snapshot, so they describe the same shape. The lambda
    // refers to the local shape, so Build has to run it before it returns.
    Body->Build(shape.GetKey(), [&](BodyModelBuilder& builder) { shape.Build(builder); });
}

void Truss::Attach(DocumentNode* newParent, bool replayed, bool silent) {
    if (!silent)
        BuildBody();
    Object::Attach(newParent, replayed, silent);
}

void Truss::NotifyPropertyChanged(PropertyChange change) {
    if (IsAttached() && ChangesShape(change))
        BuildBody();
    Object::NotifyPropertyChanged(change);
    // The material is no part of TrussShape, so it causes no rebuild and the drawing has to be
    // told here. The nested call carries drawingChanged and does not come back to this branch.
    if (IsAttached() && change.id == MaterialSlot.GetId())
        NotifyPropertyChanged(change.WithId(drawingChanged));
}

void Truss::NotifyChildPropertyChanged(DocumentNode& child, PropertyChange change) {
    Object::NotifyChildPropertyChanged(child, change);
    if (!IsAttached())
        return;
    const bool isReshaped = change.id == Body->Model.GetId();
    if (isReshaped || change.id == Material::appearanceChanged)
        NotifyPropertyChanged(change.WithId(drawingChanged));
    // A changed appearance stops at the drawing notice. Light hears only of a new model, and not
    // from a hidden truss or one with AffectsLight off.
    if (isReshaped && AffectsLight && !IsHidden())
        NotifyPropertyChanged(change.WithId(lightChanged));
}

void Truss::Assign(const Object& source, uint32_t flags) {
    Object::Assign(source, flags);
    if (source.Kind != ObjectKind::Truss)
        return;
    // The check of Kind makes this cast valid. From other kinds of object only what Object::Assign
    // copies is taken.
    const auto& truss = static_cast<const Truss&>(source);
    if (flags & AssignSettings) {
        RecordVisitor record(*this, truss);
        VisitSettings(record);
    }
    Label->Assign(*truss.Label.Get(), flags);
}

void Truss::Accept(ProjectVisitor& visitor) {
    if (!visitor.VisitTruss(*this))
        Object::Accept(visitor);
}

void Truss::AcceptParts(ProjectVisitor& visitor, bool matches) {
    if (matches && visitor.WalkScope == ProjectVisitor::Scope::All && MaterialSlot.Material)
        visitor.VisitMaterial(*MaterialSlot.Material.Get());
    Object::AcceptParts(visitor, matches);
}

void Truss::ForEachLabel(const LabelFunction& function) const {
    function(*Label.Get());
}

Core::Types::BoundingBox Truss::GetExtent(const ExtentQuery& query) const {
    return Body->GetBoundingBox(GetExtentTransformation(query));
}

void Truss::CollectTriangles(TriangleCollector& collector) const {
    Body->CollectTriangles({}, collector);
}

String Truss::GetLengthText() const {
    using Core::Types::Units::Format;
    using Quantity = Core::Types::Units::Kind;
    const TrussShape shape = GetShape();
    // The text uses GetBuiltAngle in place of CircleAngle, so that it names the angle the geometry
    // is made with.
    if (shape.IsArc()) {
        return String::FormatWithString(U"{0} / {1}",
                                        Format(shape.GetBuiltAngle(), Quantity::Angle))
            .AddArgument(Format(CircleDiameter, Quantity::Length))
            .ToString();
    }
    if (shape.IsAngledCorner())
        return Format(shape.GetBuiltAngle(), Quantity::Angle);
    return shape.IsSection() ? Format(SectionLength, Quantity::Length) : U"";
}

}  // namespace Model::Base
