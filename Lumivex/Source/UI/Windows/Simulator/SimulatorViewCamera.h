#pragma once

#include <cstdint>
#include <optional>

#include "Core/Types/Composite/Matrix4f.h"
#include "Platform/Windowing/Types.h"

namespace Model::Base {
class SimulatorView;
}

namespace UI::Windows {

// How the camera of a view sees the stage through a window of some size: from pixels to metres, and
// the moves that commands make with it. Pixels count from the top left corner.
class SimulatorViewCamera {
public:
    using Vector3f = Core::Types::Composite::Vector3f;
    using Size = Platform::Windowing::Size;

    explicit SimulatorViewCamera(Model::Base::SimulatorView& view) : view(view) {}

    void SetSize(Size newSize);
    Size GetSize() const { return size; }
    float GetAspectRatio() const;  // 1 without a height

    float GetPixelSize() const;  // in metres at the focus point; 0 without a height

    // Orthographic, and from the top, the front or the side.
    bool IsAxisAligned() const;
    // That, or swung to the selection: things can be placed and snapped as on paper.
    bool IsPlanAligned() const { return IsSwungToSelection() || IsAxisAligned(); }
    bool IsSwungToSelection() const { return swingDirection.has_value(); }

    // As deep as the reference point; that point itself unless the view is axis-aligned.
    Vector3f PixelToPlanePoint(float x, float y, const Vector3f& reference) const;
    Vector3f PixelDeltaToWorld(float dx, float dy) const;

    // That of a camera which looks along the frame's axis that is nearest to the line of sight.
    Core::Types::Composite::Matrix4f GetNearestOrientation(
        const Core::Types::Composite::Matrix4f& frame) const;
    // Turns the camera so, about its focus point.
    void SwingTo(const Core::Types::Composite::Matrix4f& frame);
    void ClearStaleSwing();  // once the camera has turned away by more than a degree

    // The project's numbered positions, from 0.
    void RecallCameraPosition(uint32_t index);
    void StoreCameraPosition(uint32_t index);

private:
    Model::Base::SimulatorView& view;
    Size size{};
    std::optional<Vector3f> swingDirection;
};

}  // namespace UI::Windows
