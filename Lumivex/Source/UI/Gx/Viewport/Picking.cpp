/*
 * Finds objects and points of the scene by drawing it into small-purpose targets, submitting the
 * commands and reading the texels back. In those targets a number n stands for entry n - 1 of the
 * pick list's `drawn`, and 0 for no object. Point picks compare the numbers around a pixel,
 * rectangle picks collect marks for each number, and the third kind turns a depth back into a
 * place in the world. Each of them narrows the view's frustum first and leaves it narrowed.
 */
#include "UI/Gx/Viewport/Picking.h"

#include <algorithm>
#include <unordered_map>
#include <vector>

#include "UI/Gx/Device/Renderer.h"
#include "UI/Gx/Resources/RenderResources.h"
#include "UI/Gx/Scene/PickList.h"

namespace UI::Gx::Picking {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Platform::Graphics::Rectangle;

namespace {

constexpr int32_t windowSize = 5;  // of a point pick
constexpr uint32_t gridSize = PrimitiveRenderer::pickGridSize;
// Marks are kept in a square grid with one texel for each number. The grid must therefore hold as
// many as the list can, or a number would have no texel of its own.
static_assert(gridSize * gridSize == PickList::Objects::maxCount);

// Leaves the matrices as they are: only what cannot touch the area is left out.
void CullTo(RenderView& view, const Rectangle& area) {
    const float width = view.pixelRectangle.width, height = view.pixelRectangle.height;
    Matrix4f zoom;
    // Stretches the area over the whole clip space. In a view 100 wide, an area from 0 to 20 gets
    // scale 5 and shift 4, so its edges at -1 and -0.6 land on -1 and 1. The shift in y has the
    // opposite sign because pixel rows count downwards.
    zoom.m[0][0] = width / area.width;
    zoom.m[1][1] = height / area.height;
    zoom.SetTranslation({(width - 2.0f * area.x - area.width) / area.width,
                         (2.0f * area.y + area.height - height) / area.height});
    view.frustum = Core::Types::Frustum::FromMatrix(view.GetViewProjection() * zoom);
}

// Only the area is drawn.
void RenderIdPass(FrameContext& frame, PassKind kind, const Rectangle& area) {
    CullTo(frame.view, area);
    RenderOutputDescriptor output;
    output.colors[0] = {.texture = frame.targets.ids, .clearColor = {}};
    output.depth.texture = frame.targets.pickDepth;
    RenderCommandEncoder encoder(frame.GetCommands(), output);
    encoder.SetViewTransform(frame.view.transform);
    // The frustum only leaves out whole draws; the scissor cuts the remaining ones to the area.
    encoder.defaultScissor = area;
    encoder.ResetState();
    frame.DrawScene(encoder, kind);
    frame.Submit();
}

bool Read(const FrameContext& frame, const TextureHandle& texture, const Rectangle& area,
          void* texels) {
    return frame.resources.renderer.ReadTexture(*texture, texels, area.x, area.y, area.width,
                                                area.height);
}

// One byte for each number, from 1 on. Empty when they cannot be read.
std::vector<uint8_t> ReadMarks(const FrameContext& frame, int32_t firstRow) {
    // Rounded up to whole rows, so gridSize + 1 entries read two rows, and each index into `drawn`
    // is also valid in the result.
    const auto rowCount = int32_t((frame.view.pickList->drawn.size() + gridSize - 1) / gridSize);
    std::vector<uint8_t> marks(rowCount * gridSize);
    // With nothing drawn there is nothing to read, and the result is empty, just as after a failed
    // read.
    if (rowCount &&
        !Read(frame, frame.targets.activeIds, {0, firstRow, gridSize, rowCount}, marks.data()))
        marks.clear();
    return marks;
}

}  // namespace

void PickAtPoint(FrameContext& frame, Pixel pixel) {
    const auto [width, height] = frame.view.GetPixelSize();
    // In a smaller view the window would not fit, and std::clamp would get an upper limit below
    // its lower one.
    if (width < windowSize || height < windowSize)
        return;
    // At the border the window is pushed inwards: for x = 1 it covers 0 to 4, not -1 to 3. The
    // pixel is then not in its middle, so distances below are measured from the pixel itself.
    const Rectangle window{std::clamp(pixel.x - windowSize / 2, 0, width - windowSize),
                           std::clamp(pixel.y - windowSize / 2, 0, height - windowSize), windowSize,
                           windowSize};
    RenderIdPass(frame, PassKind::PointPick, window);
    uint32_t ids[windowSize * windowSize];
    if (!Read(frame, frame.targets.ids, window, ids))
        return;

    PickList& list = *frame.view.pickList;
    Model::Base::Object* nearest = nullptr;
    int64_t leastSquare = windowSize * windowSize;
    for (int32_t i = 0; i < windowSize * windowSize; ++i) {
        const int64_t x = window.x + i % windowSize - pixel.x,
                      y = window.y + i / windowSize - pixel.y;
        // The number is checked against the list before it serves as an index. At equal distance
        // the first texel in row order wins.
        if (ids[i] && ids[i] <= list.drawn.size() && x * x + y * y < leastSquare) {
            leastSquare = x * x + y * y;
            nearest = list.drawn[ids[i] - 1];
        }
    }
    if (nearest)
        list.picked.Insert(nearest);
}

void PickInRectangle(FrameContext& frame, Pixel from, Pixel to) {
    const auto [width, height] = frame.view.GetPixelSize();
    if (width < windowSize && height < windowSize)
        return;
    const auto [left, right] = std::minmax(from.x, to.x);
    const auto [top, bottom] = std::minmax(from.y, to.y);
    // Both corners belong to the rectangle, hence the + 1.
    CullTo(frame.view, {left, top, right - left + 1, bottom - top + 1});
    RenderOutputDescriptor output;
    output.depth.texture = frame.targets.pickDepth;
    output.unorderedAccess[0].texture = frame.targets.activeIds;
    // Unlike in RenderIdPass, no scissor is set: pixels outside the rectangle must be drawn too,
    // as they show that an object reaches beyond it.
    RenderCommandEncoder encoder(frame.GetCommands(), output);
    encoder.SetViewTransform(frame.view.transform);
    // What runs on beyond the view leaves no pixel outside the rectangle, but one on the rim.
    const bool touchIsEnough = from.x >= to.x;
    const int32_t rim = touchIsEnough ? 0 : 1;
    // In a view 100 wide, a rectangle up to 99 ends at 98 when objects must lie wholly inside.
    // Pixel 99 then counts as outside, and so does a body that is cut off there.
    encoder.passParameters = encoder.WriteParameters(std::array{
        float(std::max(left, rim)), float(std::max(top, rim)),
        float(std::min(right, width - 1 - rim)), float(std::min(bottom, height - 1 - rim))});
    frame.DrawScene(encoder, PassKind::RectanglePick);
    frame.Submit();

    PickList& list = *frame.view.pickList;
    // The marks for inside fill the first gridSize rows, those for outside the rows below.
    const std::vector<uint8_t> inside = ReadMarks(frame, 0), outside = ReadMarks(frame, gridSize);
    if (inside.empty() || outside.empty())
        return;
    // An object has a number for each place in which it was drawn.
    struct Marks {
        bool inside = false, outside = false;
    };
    std::unordered_map<Model::Base::Object*, Marks> objects;
    for (size_t i = 0; i < list.drawn.size(); ++i) {
        // Marks are joined over all places of an object, so one place outside is enough to rule it
        // out when it must lie wholly inside.
        Marks& marks = objects[list.drawn[i]];
        marks.inside |= inside[i];
        marks.outside |= outside[i];
    }
    for (const auto& [object, marks] : objects) {
        if (marks.inside && (touchIsEnough || !marks.outside))
            list.picked.Insert(object);
    }
}

std::optional<Vector3f> PickAtPixel(FrameContext& frame, Pixel pixel) {
    const auto [width, height] = frame.view.GetPixelSize();
    if (pixel.x < 0 || pixel.y < 0 || pixel.x >= width || pixel.y >= height)
        return {};
    const Rectangle area{pixel.x, pixel.y, 1, 1};
    RenderIdPass(frame, PassKind::DepthPick, area);
    float depth;
    // A depth of 1 is the far end of the range: nothing was drawn at this pixel.
    if (!Read(frame, frame.targets.pickDepth, area, &depth) || depth == 1)
        return {};
    // One after the other, as the inverse of their product is too coarse in the distance.
    Matrix4f toView = frame.view.transform.projection, toWorld = frame.view.transform.view;
    if (!toView.Invert() || !toWorld.Invert())
        return {};
    // The half leads to the middle of the pixel: in a view 100 wide, pixel 50 gives 2 * 50.5 / 100
    // - 1 = 0.01. The y axis is turned round, as rows count downwards.
    const Vector3f clip{2 * (pixel.x + 0.5f) / width - 1, 1 - 2 * (pixel.y + 0.5f) / height, depth};
    return toWorld.TransformPoint(toView.ProjectPoint(clip));
}

}  // namespace UI::Gx::Picking
