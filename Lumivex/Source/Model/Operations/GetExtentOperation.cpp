/*
 * Measures the box around objects, and aims a camera at it. The queries each run an ExtentVisitor
 * and differ in where it walks, in its filter and in the function that says what counts; its box
 * grows with every object that it accepts. FocusCamera builds on the project query: it measures
 * along the camera's axes and turns the centre back into the scene.
 */
#include "Model/Operations/GetExtentOperation.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>

#include "Model/Base/Objects/Selection.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Views/Camera.h"
#include "Model/Operations/Walk.h"

namespace Model::Operations::GetExtentOperation {

using namespace Base;
using Core::Types::BoundingBox;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

constexpr float focusMargin = 1.8f;           // times the distance at which it just fits
constexpr float largestFocusedSize = 1.0e5f;  // metres across

// Marks that views draw only outside of groups.
bool IsHiddenByGrouping(const Object& object) {
    // A handle goes by its owner: it is hidden when that is in a group.
    if (object.IsHandle())
        return object.GetParent() && IsInGroup(*object.GetParent());
    return (object.Kind == ObjectKind::ReportItem || object.Kind == ObjectKind::Snapper) &&
           IsInGroup(object);
}

class ExtentVisitor final : public Visitor {
public:
    using Counts = bool (*)(const Object&);

    ExtentVisitor(VisitorFilter filter, const ExtentOptions& options, Counts counts)
        : Visitor(filter), options(options), counts(counts) {}

    bool Accepts(Object& object) override {
        // Asked before the filter, as && would skip it for objects that the filter turns down, and
        // then their parts would not be known as hidden.
        const bool isShown = options.IncludeHidden || IsShown(object);
        return isShown && Visitor::Accepts(object) && counts(object);
    }
    void Visit(Object& object) override { Box.Include(object.GetExtent(options.Query)); }

    BoundingBox Box;

private:
    // Must see every object of the walk: labels and handles do not know that their owner is hidden.
    bool IsShown(const Object& object) {
        // Whatever is deeper than the hidden object belongs to it. If that is at depth 1, nodes at
        // 2 and 3 are left out, and the next one at 1 is judged afresh.
        if (hiddenDepth && Depth > *hiddenDepth)
            return false;
        hiddenDepth = object.IsHidden() ? std::optional(Depth) : std::nullopt;
        return !hiddenDepth && !IsHiddenByGrouping(object);
    }

    // A reference, so the options must outlive the visitor.
    const ExtentOptions& options;
    const Counts counts;
    std::optional<int32_t> hiddenDepth;  // of the hidden object that the walk is in
};

bool IsAnything(const Object&) {
    return true;
}
bool IsNoHelper(const Object& object) {
    return !Selection::IsTakenOnlyByForce(object);
}
bool IsNoGroup(const Object& object) {
    return object.Kind != ObjectKind::Group;
}

}  // namespace

BoundingBox Execute(Project& project, const ExtentOptions& options, bool selectionOnly) {
    const DocumentReadTransactionLock lock(&project);
    // A helper counts if it is selected, but not when the whole project is measured.
    ExtentVisitor visitor(selectionOnly ? VisitorFilter::Selected : VisitorFilter::All, options,
                          selectionOnly ? IsAnything : IsNoHelper);
    visitor.Walk(project);
    return visitor.Box;
}

BoundingBox Execute(std::span<Object* const> objects, const ExtentOptions& options) {
    ExtentVisitor visitor(VisitorFilter::All, options, IsAnything);
    for (Object* object : objects) {
        // Locked one by one, as the objects need not share a document.
        const DocumentReadTransactionLock lock(object->GetDocument());
        visitor.WalkNode(*object);
    }
    return visitor.Box;
}

BoundingBox ExecuteOn(Object& object, const ExtentOptions& options) {
    const DocumentReadTransactionLock lock(object.GetDocument());
    ExtentVisitor visitor(VisitorFilter::Selected, options, IsNoGroup);
    visitor.WalkNode(object);
    return visitor.Box;
}

void FocusCamera(Camera& camera, ExtentOptions options, float aspectRatio, bool selectionOnly) {
    Matrix4f orientation = camera.GetSceneTransformation();
    // Only the rotation is wanted: the box is then aligned with the camera but does not depend on
    // where it stands.
    orientation.SetTranslation({});
    options.Query.ViewMatrix = orientation;
    // Inverted in place, to lead from the scene to the camera's axes. Without an inverse the
    // camera stays as it is.
    if (!options.Query.ViewMatrix.Invert())
        return;
    const BoundingBox box = Execute(*camera.GetProject(), options, selectionOnly);
    const Vector3f size = box.maximum - box.minimum;
    if (size.GetLength() > largestFocusedSize)
        return;

    // The height in view at a distance of 1 m. The 360 both halves the angle and converts it from
    // degrees: 90 degrees give 2 * tan(45°) = 2 m.
    const float heightAtOneMetre =
        2 * std::tan(camera.VerticalFieldOfView * std::numbers::pi_v<float> / 360);
    // The width counts as the height that it calls for. A size of 4 by 1 at an aspect ratio of 2
    // gives max(1, 2) = 2, and with 90 degrees a distance of 1.8 * 2 / 2 = 1.8 m before the
    // limits. A ratio of zero or less leaves the width out.
    const float height = aspectRatio > 0 ? std::max(size.y, size.x / aspectRatio) : size.y;
    const float distance = std::clamp(focusMargin * height / heightAtOneMetre,
                                      CameraPose::minFocalDistance, CameraPose::maxFocalDistance);
    const DocumentWriteTransactionLock lock(camera.GetDocument());
    // The centre is in the camera's axes, so the rotation that was not inverted takes it back to
    // the scene.
    camera.SetFocus(orientation, orientation.TransformPoint((box.minimum + box.maximum) * 0.5f),
                    distance);
}

}  // namespace Model::Operations::GetExtentOperation
