#pragma once

#include <array>
#include <span>

#include "UI/Gx/Overlays/OverlayPass.h"
#include "UI/Gx/Resources/RenderResources.h"

namespace UI::Gx {

// Draws for one object: outlines in the world, and on the screen what keeps its size in pixels. All
// points are the world's; what has one behind the eye is left out.
class Billboard {
public:
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using Vector3f = Core::Types::Composite::Vector3f;
    using DrawState = Support::PrimitiveBuffer::DrawState;

    static constexpr float textScale = 12.0f / RenderResources::labelFontSize;

    Billboard(const OverlayPass& pass, const ShownObject& shown, Support::PrimitiveBuffer& outlines,
              Support::PrimitiveBuffer& screen);

    // For lines in the object's own coordinates, in the colour of labels
    DrawState GetOutlineState() const;
    // For pixels about a point, which is rounded to a whole one. None when it is far off the view.
    std::optional<DrawState> PlaceAt(const Vector3f& point) const;

    void DrawLine(std::span<const Vector3f> points) const;
    void DrawLine(const Vector3f& from, const Vector3f& to) const {
        DrawLine(std::array{from, to});
    }
    void DrawMarker(const Vector3f& point, float pixels) const;

    const OverlayPass& pass;
    const ShownObject& shown;
    Support::PrimitiveBuffer &outlines, &screen;
    const Matrix4f placement;  // of the object, as the view shows it
    const Vector3f origin;
    DrawState state;  // on the screen
};

}  // namespace UI::Gx
