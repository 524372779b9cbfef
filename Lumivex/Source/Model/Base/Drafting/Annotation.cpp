/*
 * Places an object's label in plots, measures it, and stores its settings. Layer and scene
 * placement are copied from the owner on attachment and again whenever the owner reports a change,
 * while the plot adjustments belong to the label. GetLabelMatrix combines both into the path from
 * label to scene; GetExtent applies it, followed by the view matrix, to the corners of what
 * GetShapes returns. Transform works the other way, turning a movement in the scene into a new
 * adjustment.
 */
#include "Model/Base/Drafting/Annotation.h"

#include <cmath>
#include <numbers>

#include "Core/IO/BlockTree.h"
#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Drafting/TextMetrics.h"
#include "Model/Base/Objects/ProjectVisitor.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/RecordVisitor.h"
#include "Model/Plots/PlotStyle.h"

namespace Model::Base {

using Core::Types::BoundingBox;
using Core::Types::String;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;

namespace {

constexpr uint32_t firstVersionWithLabelVisibility = 2020000003;
constexpr uint32_t firstVersionWithLabelStyle = 2021000016;

bool IsPlotView(ViewClass view) {
    return view == ViewClass::Top || view == ViewClass::Front || view == ViewClass::Section;
}

}  // namespace

// The owner is held by plain reference and must outlive the label.
Annotation::Annotation(NodeType type, Object& owner, const Layout& layout)
    : Object(owner.GetProject(), ObjectKind::Annotation, true, type),
      Owner(owner),
      LabelLayout(layout) {}

// Each of the first three rows is where the label's x, y or z axis goes. The label point (1, 2, 0)
// becomes (1, 0, 2) for Top, (1, -2, 0) for Front and (0, -2, 1) for any other view.
Matrix4f Annotation::GetTurnIntoView(ViewClass view) {
    if (view == ViewClass::Top)
        return {{{1, 0, 0, 0}, {0, 0, 1, 0}, {0, -1, 0, 0}, {0, 0, 0, 1}}};
    if (view == ViewClass::Front)
        return {{{1, 0, 0, 0}, {0, -1, 0, 0}, {0, 0, -1, 0}, {0, 0, 0, 1}}};
    return {{{0, 0, 1, 0}, {0, -1, 0, 0}, {1, 0, 0, 0}, {0, 0, 0, 1}}};
}

// Asks for no undo step, since the layer is derived from the owner's and not an edit of the label.
void Annotation::FollowLayer() {
    Layer.Set(Owner.Layer.Get(), false);
}

void Annotation::FollowPlacement() {
    SetSceneTransformation(Owner.GetSceneTransformation(), false);
}

void Annotation::Attach(DocumentNode* newParent, bool replayed, bool silent) {
    Object::Attach(newParent, replayed, silent);
    AnnotatedObject.Set(&Owner, false);
    // A silent attachment leaves the layer and placement as they are.
    if (!silent) {
        FollowLayer();
        FollowPlacement();
    }
}

void Annotation::NotifyPropertyChanged(PropertyChange change) {
    Object::NotifyPropertyChanged(change);
    // Calls itself once more under another id, so that listeners interested in plots need not know
    // these two properties. The second call ends here, as the new id is neither of them.
    if (IsAttached() && change.IsOneOf(Visible, Style))
        NotifyPropertyChanged(change.WithId(plotAppearanceChanged));
}

void Annotation::NotifyReferencedNodeChanged(DocumentNode& node, PropertyChange change) {
    if (IsAttached() && &node == &Owner) {
        // The label's own property ids can be compared with the owner's news because an id depends
        // on the class that declares the property, here a shared base.
        if (change.id == Layer.GetId())
            FollowLayer();
        else if (change.id == Transformation.GetId() || change.id == sceneModeChanged)
            FollowPlacement();
    }
    Object::NotifyReferencedNodeChanged(node, change);
}

void Annotation::Accept(ProjectVisitor& visitor) {
    if (!visitor.VisitAnnotation(*this))
        Object::Accept(visitor);
}

void Annotation::Assign(const Object& source, uint32_t flags) {
    Object::Assign(source, flags);
    // The test of the kind is what makes the cast below valid; other sources give no more than the
    // base class takes.
    if (source.Kind != ObjectKind::Annotation || !(flags & AssignSettings))
        return;
    const auto& annotation = static_cast<const Annotation&>(source);
    Visible.SetWithoutUndo(annotation.Visible);
    Style.SetWithoutUndo(annotation.Style);
}

void Annotation::Transform(TransformationTarget target, const Matrix4f& matrix,
                           TransformationMode mode, bool recordUndo) {
    DocumentProperty<Matrix4f>* const plot = GetPlotProperty(target);
    if (!plot)
        return;
    if (mode != TransformationMode::World) {
        Object::Transform(target, matrix, mode, recordUndo);
        return;
    }
    const ViewClass view = target == TransformationTarget::PlotTop     ? ViewClass::Top
                           : target == TransformationTarget::PlotFront ? ViewClass::Front
                                                                       : ViewClass::Section;
    // The label is placed by adjustment * orientation * position. To append the matrix to that
    // product, the new adjustment must also undo the position and orientation that will follow it.
    // With an unturned owner at (5, 0, 0), a move by (1, 0, 0) just adds (1, 0, 0) to the
    // adjustment; with a turned owner, the inverse first turns the move back. An orientation that
    // cannot be inverted leaves the label alone.
    const Matrix4f orientation = GetLabelOrientation(view, nullptr);
    Matrix4f inverse = orientation;
    if (!inverse.Invert())
        return;
    const Vector3f position = GetSceneTransformation().GetTranslation();
    plot->Set(*plot * orientation * Matrix4f::FromTranslation(position) * matrix *
                  Matrix4f::FromTranslation(-position) * inverse,
              recordUndo);
}

void Annotation::ResetPlotTransformation(TransformationTarget target, bool recordUndo) {
    if (DocumentProperty<Matrix4f>* const plot = GetPlotProperty(target)) {
        // Takes over where the owner has been moved in this plot, but drops any turn or scale of
        // its adjustment.
        const Matrix4f& owners = *Owner.GetPlotProperty(target);
        plot->Set(Matrix4f::FromTranslation(owners.GetTranslation()), recordUndo);
    }
}

Vector3f Annotation::GetAnchorOffset(const Plots::PlotStyle*) const {
    return {};
}

// Reads the owner's tilt in the plane of the view from the scene directions of its axes: x for
// Top, y for the other two. In Section an upright y axis has m[1][1] = 1 and m[1][2] = 0, which
// gives pi/2 - pi/2 = 0, and one leaning equally both ways gives pi/4. Where the tested component
// is zero, the result stays the identity.
Matrix4f Annotation::GetLabelOrientation(ViewClass view, const Scene* scene) const {
    const auto& m = Owner.GetSceneTransformation(scene).m;
    Matrix4f result;
    if (view == ViewClass::Top && m[0][2] != 0)
        result.SetRotationY(-std::atan2(m[0][2], m[0][0]));
    else if (view == ViewClass::Front && m[1][0] != 0)
        result.SetEulerRotation({0, 0, -std::atan2(m[1][0], m[1][1])});
    else if (view == ViewClass::Section && m[1][1] != 0)
        result.SetEulerRotation(
            {std::numbers::pi_v<float> / 2 - std::atan2(m[1][1], m[1][2]), 0, 0});
    return result;
}

Matrix4f Annotation::GetSecondaryOrientation(ViewClass view, const Scene* scene) const {
    return GetLabelOrientation(view, scene);
}

std::vector<LabelShape> Annotation::GetShapes(const ExtentQuery& query) const {
    const Plots::PlotStyle& style = Plots::PlotStyle::OrDefault(query.Style);
    if (!style.ObjectAnnotations)
        return {};
    return GetTextBox(query, Owner.Unit, style.TextSize);
}

std::vector<LabelShape> Annotation::GetTextBox(const ExtentQuery& query, const String& text,
                                               float textSize) const {
    if (text.IsEmpty())
        return {};
    // Widths and margins count in text heights until the final factor. Text 3 heights wide at size
    // 0.2 with the default margins gives (1.5 + 0.23, 0.5 + 0.11) * 0.2 = (0.346, 0.122), half the
    // size of the box.
    const Vector2f corner =
        (Vector2f{GetTextWidth(query.TextMetrics, text) / 2, 0.5f} + LabelLayout.Margins) *
        textSize;
    return {{LabelShape::Forms::Box, -corner, corner, {text}, textSize}};
}

BoundingBox Annotation::GetLabelBoundingBox(const ExtentQuery& query,
                                            const Matrix4f& labelMatrix) const {
    BoundingBox box;
    for (const LabelShape& shape : GetShapes(query)) {
        // All four corners are needed, as after a turn the two opposite ones no longer bound the
        // shape.
        for (const float x : {shape.Minimum.x, shape.Maximum.x}) {
            for (const float y : {shape.Minimum.y, shape.Maximum.y})
                box.IncludePoint(labelMatrix.TransformPoint({x, y, 0}));
        }
    }
    return box;
}

Matrix4f Annotation::GetLabelMatrix(ViewClass view, const Plots::PlotStyle* style,
                                    const Scene* scene, bool adjusted) const {
    const Matrix4f& adjustment = view == ViewClass::Top     ? PlotTopTransformation
                                 : view == ViewClass::Front ? PlotFrontTransformation
                                                            : PlotSectionTransformation;
    // Points pass through the factors from left to right. Without offset, adjustment or
    // orientation, (1, 2, 0) in a Top view becomes (1, 0, 2), and with the owner at (5, 0, 3) it
    // ends at (6, 0, 5).
    return Matrix4f::FromTranslation(GetAnchorOffset(style)) * GetTurnIntoView(view) *
           (adjusted ? adjustment : Matrix4f()) * GetLabelOrientation(view, scene) *
           Matrix4f::FromTranslation(Owner.GetSceneTransformation(scene).GetTranslation());
}

BoundingBox Annotation::GetExtent(const ExtentQuery& query) const {
    if (!Visible || query.Space != ModelSpace::Plot || !IsPlotView(query.View))
        return {};
    return GetLabelBoundingBox(query,
                               GetLabelMatrix(query.View, query.Style, nullptr) * query.ViewMatrix);
}

// Serves reading and writing alike, so the order and the version tests are the layout of the
// record. A version between the two limits has Visible but no Style.
void Annotation::VisitFields(RecordVisitor&& fields) {
    if (fields.GetVersion() >= firstVersionWithLabelVisibility)
        fields.Visit(Visible);
    if (fields.GetVersion() >= firstVersionWithLabelStyle)
        fields.Visit(Style);
    VisitPlotTransformations(fields);
}

void Annotation::SerializeRecord(ProjectSerializationContext& context,
                                 Core::IO::StreamWriter& writer) {
    VisitFields(RecordVisitor(context, writer));
}

void Annotation::Deserialize(ProjectDeserializationContext& context,
                             Core::IO::StreamReader& reader) {
    VisitFields(RecordVisitor(context, reader));
    context.HasFailedWith(reader);
}

void Annotation::DeserializeBlockTree(ProjectDeserializationContext& context,
                                      const Core::IO::BlockTree& element, const String& prefix) {
    // The owner's adjustments are the starting values for the fields read below. They are copied
    // once, so the owner's must have been read before this call.
    PlotTopTransformation.Edit() = Owner.PlotTopTransformation;
    PlotFrontTransformation.Edit() = Owner.PlotFrontTransformation;
    PlotSectionTransformation.Edit() = Owner.PlotSectionTransformation;
    RecordVisitor fields(context, element);
    VisitPlotTransformations(fields, prefix);
}

}  // namespace Model::Base
