/*
 * Answers snap queries for one view and shows their outcome. SnapObjects and SnapPoint refill the
 * store through Collect and have Solve turn the solver's result into a movement in the world.
 * Solve also keeps what Draw needs: lines for a snap to lines, or a target point for one between
 * connectors. Draw therefore shows the latest query until another replaces it.
 */
#include "UI/Support/Snapping/SnapOrchestrator.h"

#include <algorithm>

#include "Application/Settings/Configuration.h"
#include "Core/Resource.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Views/SimulatorView.h"
#include "UI/Gx/Scene/RenderView.h"
#include "UI/Support/Primitives/PrimitiveBuffer.h"
#include "UI/Support/Snapping/ObjectsVisitor.h"

namespace UI::Support {

using Core::Types::BoundingBox;
using Core::Types::Color;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;
using Model::Base::DocumentReadTransactionLock;
using Model::Base::VisitorFilter;
using Kind = SnapResult::Kind;

namespace {

// In a view 10 metres high, things snap from 0.25 metres.
constexpr float toleranceByHeight = 0.025f;  // of the picture
// Pixels at 96 dpi. The flash of the picture, not its middle, lies on the target.
constexpr float magnetSize = 28, magnetOffset = 18.76f;

BoundingBox MakePointBox(const Vector3f& point) {
    // The last value marks the box as valid.
    return {point, point, true};
}

// Long enough to cross the picture. In the focal plane, where a view in perspective sees it too.
std::array<Vector3f, 2> ExtendIntoWorld(const SnapLine& line, float reach, float focalDistance,
                                        const Matrix4f& toWorld) {
    // The camera looks along negative z, hence the sign. A vertical line at x 2 with a reach of 10
    // and a focal distance of 5 runs from (2, -10, -5) to (2, 10, -5).
    const auto getPoint = [&](float along) {
        return toWorld.TransformPoint(line.isVertical
                                          ? Vector3f{line.position, along, -focalDistance}
                                          : Vector3f{along, line.position, -focalDistance});
    };
    return {getPoint(-reach), getPoint(reach)};
}

PrimitiveBuffer::DrawState GetHighlightState(const PrimitiveBuffer& buffer,
                                             const Gx::RenderView& renderView) {
    PrimitiveBuffer::DrawState state;
    // The added bits make the colour opaque, whatever alpha the setting has.
    state.color = Color::FromArgb(0xFF000000 | renderView.configuration->HighlightColor.GetValue());
    // Above all that the buffer holds at this moment, so drawing comes after what it should cover.
    state.layer = buffer.GetHighestLayer() + 1;
    state.transform = renderView.GetPixelProjection();
    return state;
}

}  // namespace

SnapOrchestrator::SnapOrchestrator(const Model::Base::SimulatorView& view,
                                   const Model::Base::TextMetrics* textMetrics)
    : view(view),
      textMetrics(textMetrics),
      magnetBend(Core::Resource::LoadImage("Images/SnapMagnetBend.png", true)),
      magnetEdges(Core::Resource::LoadImage("Images/SnapMagnetEdges.png", true)),
      flash(Core::Resource::LoadImage("Images/SnapFlash.png", true)) {}

std::optional<Matrix4f> SnapOrchestrator::SnapObjects(VisitorFilter dragged) {
    // Held through Solve too, which reads the camera.
    const DocumentReadTransactionLock lock(view.GetProject());
    Collect(dragged);
    Solve();
    return snapMatrix;
}

std::optional<Matrix4f> SnapOrchestrator::SnapPoint(const Vector3f& point,
                                                    std::span<const Vector3f> extraPoints) {
    const DocumentReadTransactionLock lock(view.GetProject());
    // Without a dragged set the visitor gives lines only, so the dragged rectangle is filled in
    // here, as a single point.
    Collect(std::nullopt);
    const Matrix4f toView = view.Camera->GetViewMatrix();
    store.draggedRect = MakePointBox(toView.TransformPoint(point));
    // The extra points are things to snap to: each adds a small cross to the lines of the objects.
    for (const Vector3f& extra : extraPoints)
        store.AddBoxLines(MakePointBox(toView.TransformPoint(extra)));
    Solve();
    return snapMatrix;
}

void SnapOrchestrator::Collect(std::optional<VisitorFilter> dragged) {
    store.Clear();
    ObjectsVisitor(view, textMetrics, dragged, store).Walk(*view.GetProject());
}

void SnapOrchestrator::Solve() {
    // Reset before anything can return early, so that a query without a result leaves nothing of
    // the last one to draw.
    snapMatrix.reset();
    targetPoint.reset();
    indicator.clear();

    const Model::Base::Camera& camera = *view.Camera.Get();
    const float height = camera.GetViewHeight();
    const Vector2f extent{height * camera.ViewAspectRatio, height};
    const SnapResult result = solver.Solve(store, extent, height * toleranceByHeight);
    Matrix4f toWorld = camera.GetViewMatrix();
    // Inverts in place: the matrix leads from the view to the world only from here on. If that
    // fails there is no snap.
    if (result.kind == Kind::None || !toWorld.Invert())
        return;

    if (result.kind == Kind::Line || result.kind == Kind::Corner) {
        // Turned as a vector, without the camera's position. With z at 0 the move stays parallel
        // to the picture and keeps the depth.
        const Vector3f move = toWorld.TransformVector({result.offset.x, result.offset.y, 0});
        snapMatrix = Matrix4f::FromTranslation(move);
        // A picture of 16 by 9 metres ends at 8 and 4.5 from its middle, so 16 either way crosses
        // it in both directions.
        const float reach = std::max(extent.x, extent.y);
        indicator.push_back(ExtendIntoWorld(result.line, reach, camera.FocalDistance, toWorld));
        if (result.kind == Kind::Corner)
            indicator.push_back(
                ExtendIntoWorld(result.secondLine, reach, camera.FocalDistance, toWorld));
    } else if (result.transformation.IsFinite()) {
        // A transformation that is not finite never gets here and counts as no snap.
        snapMatrix = result.transformation;
        targetPoint = result.targetPoint;
    }
}

void SnapOrchestrator::Draw(PrimitiveBuffer& buffer, const Gx::RenderView& renderView,
                            float dpiScale) const {
    if (!snapMatrix)
        return;
    // Set only for a snap between connectors, so it also tells which of the two marks to draw.
    if (targetPoint)
        DrawMagnet(buffer, renderView, dpiScale);
    else
        DrawLines(buffer, renderView, dpiScale);
}

void SnapOrchestrator::DrawLines(PrimitiveBuffer& buffer, const Gx::RenderView& renderView,
                                 float dpiScale) const {
    const PrimitiveBuffer::DrawState state = GetHighlightState(buffer, renderView);
    const Matrix4f toClipSpace = renderView.GetViewProjection();
    for (const auto& [start, end] : indicator) {
        const auto from = renderView.ProjectPoint(toClipSpace, start);
        const auto to = renderView.ProjectPoint(toClipSpace, end);
        // When either end cannot be projected, the whole line is left out.
        if (from && to)
            buffer.AddThickLine(state, {from->x, from->y}, {to->x, to->y}, dpiScale);
    }
}

void SnapOrchestrator::DrawMagnet(PrimitiveBuffer& buffer, const Gx::RenderView& renderView,
                                  float dpiScale) const {
    const auto pixel = renderView.ProjectPoint(renderView.GetViewProjection(), *targetPoint);
    if (!pixel)
        return;
    PrimitiveBuffer::DrawState state = GetHighlightState(buffer, renderView);
    state.blendMode = PrimitiveBuffer::BlendMode::Alpha;
    // At a scale of 1.5 the picture is 42 pixels wide and starts 28.14 left of and above the
    // target, which puts the target about two thirds across and down.
    const float offset = magnetOffset * dpiScale, size = magnetSize * dpiScale;
    const auto add = [&](const Core::Types::Ref<Core::Imaging::Image>& image) {
        state.texture = image.Get();
        // A picture that did not load is skipped, and the others keep their order.
        if (image)
            buffer.AddRectangle(state, pixel->x - offset, pixel->y - offset, size, size);
        ++state.layer;
    };
    add(magnetBend);
    add(flash);
    // White in place of the highlight colour, which tints only the bend and the flash.
    state.color = Color::FromArgb(0xFFFFFFFF);
    add(magnetEdges);
}

}  // namespace UI::Support
