#pragma once

#include <cstdint>

#include "Core/Types/BoundingBox.h"
#include "Core/Types/Composite/Matrix4f.h"

// What the navigator and its view tell each other.
namespace UI::Support {

// What a drag does to the camera, and what the wheel does.
enum class NavigationType {
    FreeFlight,  // moves it sideways; forwards
    Orbit,       // turns it about the focus point; brings it nearer to that
    LookAround,  // turns it on the spot; narrows its field of view
};

// What may be done with the selection.
namespace NavigatorFlags {
enum : uint32_t {
    Move = 1 << 0,
    Rotate = 1 << 1,      // with Move
    RotateEach = 1 << 2,  // every object about itself
    Scale = 1 << 3,
    Snap = 1 << 4,
    ClickFocuses = 1 << 5,
    RightButtonFocuses = 1 << 6,

    InsertionPointButton = 1 << 7,
    ControlPaneButton = 1 << 8,
    SelectionMenuButton = 1 << 9,
    EditMenuButton = 1 << 10,
    NavigationButtons = 1 << 11,
    DragButton = 1 << 12,
    InformationButton = 1 << 13,
    ExitButton = 1 << 14,
    PlotAdjustmentsOption = 1 << 15,
    FocusPlaneOption = 1 << 16,
};
}  // namespace NavigatorFlags

// The selection as the navigator shows it. Whoever moves the objects keeps this in step.
struct SelectionBounds {
    Core::Types::BoundingBox box;
    Core::Types::Composite::Vector3f pivot;
    float pivotAngle = 0;  // of the rotation anchor: radians, counter-clockwise on the screen
};

// Of the frame around the selection, on the screen.
struct FrameCorner {
    bool isLeft = false, isTop = false;
    bool operator==(const FrameCorner&) const = default;
};

// How the frame that is being drawn sees the scene.
struct NavigatorCamera {
    Core::Types::Composite::Matrix4f viewProjection;
    Core::Types::Composite::Matrix4f viewRotation;  // its translation is ignored
    Core::Types::Composite::Vector3f eye;
    bool flatFrame = false;        // a plan: the selection gets a frame in place of a box
    bool lightBackground = false;  // paper
    bool faceCornersOnly = false;  // filled faces would falsify the light
};

}  // namespace UI::Support
