/*
 * Adds the lines that show the reach of a camera, plane, smoke, group or fixture to the outline
 * buffer of its billboard. Points are given in the space of the object, and the model matrix of
 * the outline state places them. The two plane grids share DrawPlaneGrid, which rules the
 * rectangle once in each direction, and GetPlaneState, which lifts it towards the eye. Each
 * drawing function casts the shown object to its class unchecked, so the caller must pick the
 * function by type.
 */
#include "UI/Gx/Overlays/Outlines.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "Model/Base/Bodies/BodyModel.h"
#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Scenery/FocusPlane.h"
#include "Model/Base/Scenery/Smoke.h"
#include "Model/Base/Views/Camera.h"
#include "UI/Gx/Scene/RenderCamera.h"

namespace UI::Gx {

using Core::Types::Composite::Vector3f;
using Model::Base::HorizontalPlane;
using Support::PrimitiveBuffer;

namespace {

constexpr float planeClearance = 0.005f;  // metres, so that a floor does not swallow the lines
constexpr float minGridPixels = 2, maxGridLines = 2000;
constexpr float reflectionGridSpacing = 4;

// Shifts the translation row along y after the object has been placed, up for an eye above the
// plane and down for one below, so the lines stay on the visible side of the surface.
Billboard::DrawState GetPlaneState(const Billboard& plane) {
    Billboard::DrawState state = plane.GetOutlineState();
    state.modelMatrix.m[3][1] += planeClearance * GetSideOfEye(plane);
    return state;
}

// The lines that cross one half axis of a rectangle: dim ones at the spacing, then middle and edges
void DrawGridLines(const Billboard& plane, const Billboard::DrawState& state, const Vector3f& axis,
                   const Vector3f& across, float spacing) {
    const auto addLine = [&](const Billboard::DrawState& line, const Vector3f& at) {
        plane.outlines.AddLine(line, at - across, at + across);
    };
    // The axis is half the side, hence the 2. A spacing of 0 gives infinity or NaN, and a negative
    // one a negative count; both fail the test below before the count is converted to int.
    const float count = std::floor(2 * axis.GetLength() / spacing);
    // When the origin lies behind the eye there is no size to judge by, and the fallback lets the
    // grid through.
    const float pixels = plane.pass.GetPixels(plane.origin, spacing).value_or(minGridPixels);
    if (count > 0 && count <= maxGridLines && pixels >= minGridPixels) {
        Billboard::DrawState dim = state;
        for (uint8_t* channel : {&dim.color.red, &dim.color.green, &dim.color.blue})
            *channel = uint8_t(std::lround(*channel * 0.6f));
        const Vector3f step = axis.Normalized() * spacing;
        // Works outwards from the middle, leaving out the edges. A side of 10 with a spacing of 1
        // gives 4 lines on either side, as the fifth would be the edge at 5.
        for (int i = 1; i <= (int(count) - 1) / 2; ++i) {
            addLine(dim, step * float(i));
            addLine(dim, step * float(-i));
        }
    }
    // Drawn even when the grid is too fine or has too many lines, so that the rectangle can still
    // be seen.
    for (const float share : {-1, 0, 1})
        addLine(state, axis * share);
}

void DrawPlaneGrid(const Billboard& plane, const Billboard::DrawState& state, float widthSpacing,
                   float depthSpacing) {
    const auto& object = static_cast<const HorizontalPlane&>(plane.shown.object);
    const Vector3f x{object.Width / 2, 0, 0}, z{0, 0, object.Depth / 2};
    // The lines that cross x run along z and are spaced by the width; the second call swaps the
    // two.
    DrawGridLines(plane, state, x, z, widthSpacing);
    DrawGridLines(plane, state, z, x, depthSpacing);
}

}  // namespace

// The second row of the placement is the object's upward axis. An eye exactly in the plane counts
// as above.
float GetSideOfEye(const Billboard& billboard) {
    const Vector3f toEye = billboard.pass.view.viewPlane.position - billboard.origin;
    return toEye.Dot(billboard.placement.GetRow(1)) >= 0 ? 1 : -1;
}

void DrawCameraFrustum(const Billboard& camera) {
    const auto& node = static_cast<const Model::Base::Camera&>(camera.shown.object);
    RenderCamera lens;
    lens.SetFromCamera(node);
    const float z = -node.FocalDistance;
    // The field of view is in degrees, and dividing by 360 halves it as well. With 90 degrees and
    // a focal distance of 5, y is 5, and an aspect ratio of 1.5 makes x 7.5.
    const float y = -z * std::tan(lens.verticalFieldOfView * std::numbers::pi_v<float> / 360);
    const float x = y * lens.aspectRatio;
    const Vector3f corners[] = {{-x, y, z}, {x, y, z}, {x, -y, z}, {-x, -y, z}, {-x, y, z}};
    const Billboard::DrawState state = camera.GetOutlineState();
    camera.outlines.AddPolyline(state, corners);
    for (const Vector3f& corner : std::span(corners).first(4))
        camera.outlines.AddLine(state, {}, corner);
}

void DrawFocusPlaneGrid(const Billboard& plane) {
    const auto& object = static_cast<const Model::Base::FocusPlane&>(plane.shown.object);
    const Billboard::DrawState visible = GetPlaneState(plane);
    // The same grid is added twice with opposite depth tests, so a line changes from solid to
    // stippled where something covers it.
    Billboard::DrawState hidden = visible;
    hidden.stippled = true;
    hidden.depthTest = PrimitiveBuffer::DepthTest::Farther;
    hidden.depthWrite = false;  // or the solid lines would pass there too
    DrawPlaneGrid(plane, hidden, object.WidthSpacing, object.DepthSpacing);
    DrawPlaneGrid(plane, visible, object.WidthSpacing, object.DepthSpacing);
}

void DrawReflectionPlaneGrid(const Billboard& plane) {
    const auto& object = static_cast<const HorizontalPlane&>(plane.shown.object);
    const Billboard::DrawState state = GetPlaneState(plane);
    DrawPlaneGrid(plane, state, reflectionGridSpacing, reflectionGridSpacing);
    // Short upright posts at the four corners.
    for (const float x : {-object.Width / 2, object.Width / 2}) {
        for (const float z : {-object.Depth / 2, object.Depth / 2})
            plane.outlines.AddLine(state, {x, 0, z}, {x, 0.2f, z});
    }
}

void DrawSmokeBox(const Billboard& smoke) {
    const auto& stored =
        static_cast<const Model::Base::Smoke&>(smoke.shown.object).Body->Model.Get();
    if (!stored)
        return;
    const Model::Base::BodyModel& grid = *stored->Model;
    const Billboard::DrawState state = smoke.GetOutlineState();
    // Indices come in pairs, one for each edge, so 24 of them give 12 lines. Starting at 1 skips
    // an empty list and an odd index at the end.
    for (uint32_t i = 1; i < grid.EdgeIndices.GetCount(); i += 2)
        smoke.outlines.AddLine(state, grid.Positions[grid.EdgeIndices[i - 1]],
                               grid.Positions[grid.EdgeIndices[i]]);
}

void DrawGroupCross(const Billboard& group) {
    constexpr Vector3f arms[] = {{-0.5f, 0, 0}, {0.5f, 0, 0},  {0, -0.5f, 0},
                                 {0, 0.5f, 0},  {0, 0, -0.5f}, {0, 0, 0.5f}};
    group.outlines.AddLineList(group.GetOutlineState(), arms);
}

// An arrow the way that its light leaves, and a line to its front, both clear of its bodies
void DrawFixtureOrientation(const Billboard& fixture) {
    const auto box =
        static_cast<const Model::Base::Fixture&>(fixture.shown.object).GetPartsExtent({});
    if (!box.valid)
        return;
    // Held at or below the origin, so the arrow still points down when the bodies lie wholly above
    // it. For a box whose bottom is at -0.4 the tip is at -0.7 and the barbs at -0.5.
    const float bottom = std::min(box.minimum.y, 0.0f), front = std::min(box.minimum.z, 0.0f);
    const Vector3f tip{0, bottom - 0.3f, 0};
    const Vector3f lines[] = {tip, {},
                              tip, {-0.2f, bottom - 0.1f, 0},
                              tip, {0.2f, bottom - 0.1f, 0},
                              {},  {0, 0, front - 0.1f}};
    fixture.outlines.AddLineList(fixture.GetOutlineState(), lines);
}

}  // namespace UI::Gx
