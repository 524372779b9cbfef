/*
 * Places a picture on a flat rectangle. The mesh is built from Width and Height alone, and
 * DrawingUnit is applied as the scale of the body. Both are kept in step by NotifyPropertyChanged
 * when a property changes, and by VisitRecord when values are read or copied. Changes of the
 * body's model or scale arrive in NotifyChildPropertyChanged, which turns them into
 * drawingChanged.
 */
#include "Model/Base/Scenery/RasterImage.h"

#include <string>

#include "Core/Types/StringFormatter.h"
#include "Model/Base/Bodies/BodyModelBuilder.h"
#include "Model/Base/Bodies/BodyModelKey.h"
#include "Model/Base/Bodies/TriangleCollector.h"
#include "Model/Base/Objects/ProjectVisitor.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/RecordVisitor.h"

namespace Model::Base {

using Core::Types::String;
using Core::Types::Composite::Matrix4f;

namespace {

constexpr uint32_t firstVersionWithRasterImages = 2024000001;
constexpr uint32_t meshSeed = 0x129547E2;

}  // namespace

RasterImage::RasterImage(Project* project)
    : RecordedObject(project, ObjectKind::RasterImage, true, NodeType::RasterImage) {
    Body.Set(std::make_unique<Base::Body>(project), false);
    BuildBodyModel();
}

void RasterImage::BuildBodyModel() {
    Body->Build(BodyModelKey(meshSeed).Add(Width, Height), [&](BodyModelBuilder& builder) {
        // The shift is half of each size: for 4 by 3 it is (2, 0, -1.5), so a box centred on its
        // origin comes to reach from 0 to 4 in x and from -3 to 0 in z, with a corner at the
        // object's position.
        builder.SetTransform(Matrix4f::FromTranslation({Width / 2, 0, -Height / 2}));
        builder.AddBox({Width, 0, -Height});
        builder.DetectEdges();
    });
}

void RasterImage::NotifyPropertyChanged(PropertyChange change) {
    // The scale follows from DrawingUnit, so it makes no undo step of its own.
    if (change.id == DrawingUnit.GetId())
        Body->Scale.SetWithoutUndo(DrawingUnit);
    else if (change.IsOneOf(Width, Height))
        BuildBodyModel();
    Object::NotifyPropertyChanged(change);
    // A new picture leaves the body as it is, so no change of the child would announce it.
    if (IsAttached() && change.id == Image.GetId())
        NotifyPropertyChanged(change.WithId(drawingChanged));
}

void RasterImage::NotifyChildPropertyChanged(DocumentNode& child, PropertyChange change) {
    Object::NotifyChildPropertyChanged(child, change);
    if (IsAttached() && change.IsOneOf(Body->Model, Body->Scale))
        NotifyPropertyChanged(change.WithId(drawingChanged));
}

void RasterImage::Describe(const String& category, uint32_t indent) const {
    Object::Describe(category, indent);
    const auto describe = [&](const String& name, const String::Formatter& value) {
        DescribeValue(category, indent, name, value.ToString());
    };
    // Three decimals each: 1.5 by 2 reads 1.500/2.000.
    describe(U"Width/Height", String::Formatter(U"{0}/{1}")
                                  .AddPrintfArgument("%.*f", 3, Width.Get())
                                  .AddPrintfArgument("%.*f", 3, Height.Get()));
    describe(U"Drawing Unit",
             String::Formatter(U"{0}").AddPrintfArgument("%.*f", 3, DrawingUnit.Get()));
    DescribeValue(category, indent, U"Drawing Name", DrawingName);
    DescribeValue(category, indent, U"Drawing Block Name", DrawingBlockName);
}

void RasterImage::Accept(ProjectVisitor& visitor) {
    if (!visitor.VisitRasterImage(*this))
        Object::Accept(visitor);
}

Core::Types::BoundingBox RasterImage::GetExtent(const ExtentQuery& query) const {
    return Body->GetBoundingBox(GetExtentTransformation(query));
}

void RasterImage::CollectTriangles(TriangleCollector& collector) const {
    // Without a picture nothing is collected. The collector is not given the body and its scale,
    // so the sizes are multiplied here: 200 at a unit of 0.01 becomes 2.
    if (const auto picture = Image.Get() ? Image.Get()->GetImage() : nullptr)
        collector.CollectImage(Width * DrawingUnit, Height * DrawingUnit, *picture, DrawingName);
}

void RasterImage::VisitRecord(RecordVisitor& record) {
    record.VisitObject(*this);
    record.Visit(DrawingUnit);
    record.Visit(DrawingName);
    record.Visit(DrawingBlockName);
    record.Visit(Width);
    record.Visit(Height);
    record.VisitImage(Image);
    // The record leaves out the body and raises no notification, so scale and mesh are set here,
    // once the unit and both sizes are known.
    if (record.SetsValues()) {
        Body->Scale.Edit() = DrawingUnit;
        BuildBodyModel();
    }
}

bool RasterImage::CanSerialize(const ProjectSerializationContext& context) const {
    return context.Version >= firstVersionWithRasterImages;
}

}  // namespace Model::Base
