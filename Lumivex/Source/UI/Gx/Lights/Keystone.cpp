/*
 * Computes the corners of a picture that is projected or shown on a panel, in the order bottom
 * left, top left, bottom right, top right. GetProjectiveWeights gives a weight for each corner in
 * that same order, for mapping a picture onto the quadrilateral in perspective.
 */
#include "UI/Gx/Lights/Keystone.h"

#include <algorithm>

namespace UI::Gx {

using Core::Types::Composite::Vector2f;
using MediaValues = Model::RealTime::OpticalState::MediaValues;

namespace {

// Moves both ends of an edge along it, until one of their coordinates has been scaled.
void ScaleEdge(Vector2f& a, Vector2f& b, float Vector2f::*coordinate, float scale) {
    // `along` has 1 in the scaled coordinate, so the slope stays. With a scale of 0.5, the edge
    // from (-1, 0) to (1, 0.5) becomes (-0.5, 0.125) to (0.5, 0.375). The ends must differ in that
    // coordinate.
    const Vector2f along = (b - a) / (b.*coordinate - a.*coordinate);
    a += along * (a.*coordinate * (scale - 1));
    b += along * (b.*coordinate * (scale - 1));
}

}  // namespace

PictureCorners GetProjectedCorners(const MediaValues& media, float aspect) {
    // The longer side spans -1 to 1: an aspect of 2 gives width 1 and height 0.5.
    const float width = std::min(aspect, 1.0f), height = std::min(1 / aspect, 1.0f);
    // A negative YKeystone narrows the top and a positive one the bottom. At an aspect of 1, -0.5
    // halves the top.
    const float top = width * (1 + std::min(media.YKeystone, 0.0f) * height);
    const float bottom = width * (1 - std::max(media.YKeystone, 0.0f) * height);
    const float left = std::max(media.XKeystone, 0.0f), right = std::max(-media.XKeystone, 0.0f);
    PictureCorners corners{{{-bottom, -height * (1 - bottom * left)},
                            {-top, height * (1 - top * left)},
                            {bottom, -height * (1 - bottom * right)},
                            {top, height * (1 - top * right)}}};
    auto& [bottomLeft, topLeft, bottomRight, topRight] = corners;
    ScaleEdge(topLeft, topRight, &Vector2f::x, media.XScale);
    ScaleEdge(bottomLeft, bottomRight, &Vector2f::x, media.XScale);
    ScaleEdge(bottomLeft, topLeft, &Vector2f::y, media.YScale);
    ScaleEdge(bottomRight, topRight, &Vector2f::y, media.YScale);
    return corners;
}

PictureCorners GetPanelCorners(const MediaValues& media, const Vector2f& face) {
    // The left edge starts at positive x: with both segments 0 and scales of 1, the picture runs
    // from face.x down to -face.x.
    const float left = face.x * (1 - 2 * media.Segment1), right = left - 2 * face.x * media.XScale;
    const float top = face.y * (1 - 2 * media.Segment2), bottom = top - 2 * face.y * media.YScale;
    return {{{left, bottom}, {left, top}, {right, bottom}, {right, top}}};
}

std::optional<std::array<float, 4>> GetProjectiveWeights(const PictureCorners& corners) {
    const auto& [bottomLeft, topLeft, bottomRight, topRight] = corners;
    // How far along each diagonal the two cross
    const Vector2f rising = topRight - bottomLeft, falling = bottomRight - topLeft;
    const float up = (topLeft - bottomLeft).Cross(falling) / rising.Cross(falling);
    const float down = (topLeft - bottomLeft).Cross(rising) / rising.Cross(falling);
    // Negated as a whole, so that a NaN from a collapsed shape is turned down too. In a rectangle
    // both are 0.5, and every weight is 2.
    if (!(up > 0 && up < 1 && down > 0 && down < 1))
        return std::nullopt;
    return {{1 / (1 - up), 1 / (1 - down), 1 / down, 1 / up}};
}

}  // namespace UI::Gx
