#pragma once

#include <array>
#include <optional>

#include "Core/Types/Plane.h"
#include "Core/Types/String.h"
#include "UI/Support/Navigation/NavigatorTypes.h"
#include "UI/Support/Widgets/GxUiTypes.h"

namespace Application {
class Configuration;
}

namespace UI::Support {

class GxUiSpace;

// What the navigator shows around the selection, and which part of it the pointer takes hold of.
//
//   in a plan: a frame                                 elsewhere: a box, of which up to three
//     +-+-------+-+  corners scale                     faces look at the eye; dragging one
//     | |  o====|=|==))  the anchor: its sector moves  moves the selection along that face
//     +-+-------+-+      the pivot, its bands rotate
class SelectionFrame {
public:
    using DrawState = PrimitiveBuffer::DrawState;
    using Vector2f = Core::Types::Composite::Vector2f;
    using Vector3f = Core::Types::Composite::Vector3f;

    struct Face {
        int axis = 0;  // x, y or z
        bool atMaximum = false;
        bool operator==(const Face&) const = default;
    };
    struct Grip {
        enum Parts { None, Pivot, InnerBand, OuterBand, Corner, Body } part = None;
        FrameCorner corner{};
        std::optional<Face> face{};  // of the box; the frame has none
    };
    // Where the strips hang from
    struct Hooks {
        Point top, bottom;
    };

    SelectionFrame(const GxUiSpace& space, const Application::Configuration& configuration)
        : space(space), configuration(configuration) {}

    // After every change of the bounds, the flags or the camera.
    void Project(const NavigatorCamera& newCamera, Size newViewSize);

    Grip HitTest(Point point) const;
    const Hooks& GetHooks() const { return hooks; }
    Vector2f GetAnchorCentre() const { return anchorCentre; }
    Core::Types::Plane GetFacePlane(Face face) const;
    // Pulls a corner of the frame, as far as the frame can shrink. Gives by how much it has grown,
    // and leaves in `step` what was followed.
    Vector2f PullCorner(FrameCorner corner, Point& step);

    // The first two leave the state's layer above what they have drawn.
    void Draw(PrimitiveBuffer& buffer, DrawState& state, std::optional<Face> draggedFace) const;
    void DrawAnchor(PrimitiveBuffer& buffer, DrawState& state,
                    const std::optional<Vector3f>& snappedPivot) const;
    void DrawHint(const GxUiDrawContext& context, DrawState state,
                  const Core::Types::String& text) const;

    // Blended in linear light: on black, 27 already shows as 92, and more would drown the
    // selection.
    static uint8_t GetFillAlpha(const NavigatorCamera& camera) {
        return camera.lightBackground ? 23 : 27;
    }

    SelectionBounds bounds;  // nothing is selected while its box is not valid
    uint32_t flags = 0;      // NavigatorFlags

private:
    // Pixels at 96 dpi
    static constexpr int32_t frameMargin = 14, cornerSize = 13;
    // Of the anchor's radius
    static constexpr float sectorEnd = 0.8f, innerBandEnd = 0.9f;

    void ProjectFrame();
    void ProjectBox();
    std::optional<Vector2f> ToPixels(const Vector3f& point) const;  // none behind the eye
    std::optional<Face> FindVisibleFace(int axis) const;

    Grip::Parts HitTestAnchor(Point point) const;
    std::optional<FrameCorner> HitTestCorners(Point point) const;
    bool HitTestFace(Face face, Point point) const;
    bool HasCornerHandles() const;
    float GetAnchorAngle() const;  // radians

    void DrawFrame(PrimitiveBuffer& buffer, DrawState state) const;
    void DrawBrackets(PrimitiveBuffer& buffer, const DrawState& state) const;
    void DrawBox(PrimitiveBuffer& buffer, DrawState state, std::optional<Face> draggedFace) const;
    void DrawBoxEdges(PrimitiveBuffer& buffer, DrawState state) const;
    void DrawBoxFace(PrimitiveBuffer& buffer, const DrawState& state, Face face) const;
    void DrawRotationAnchor(PrimitiveBuffer& buffer, DrawState state, Vector2f centre,
                            uint32_t color) const;
    void SetStroke(DrawState& state) const;
    void SetFill(DrawState& state) const;

    const GxUiSpace& space;
    const Application::Configuration& configuration;
    NavigatorCamera camera;
    Size viewSize;
    Hooks hooks;

    // In a plan
    Rect frame;
    Vector2f anchorCentre;
    float anchorRadius = 0;  // 0 without an anchor

    // Elsewhere
    Core::Types::BoundingBox expanded;
    float handleSize = 0;  // metres
    std::array<std::optional<Face>, 3> visibleFaces;
};

}  // namespace UI::Support
