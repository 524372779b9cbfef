#pragma once

#include <optional>

#include "Model/Plots/PlotStyle.h"
#include "UI/Gx/Scene/RenderView.h"
#include "UI/Support/Primitives/PrimitiveFont.h"

namespace UI::Gx {

class RenderResources;

// An object that a pass draws, as the view shows it.
struct ShownObject {
    Core::Types::Color GetPen() const { return colors.accent.value_or(colors.pen); }

    const Model::Base::Object& object;
    bool selected;  // false where the view shows no selection
    ObjectColors colors;
    Core::Types::Composite::Matrix4f preview;  // of the world, while it is being dragged
    // With its pen, and in a pick with its number. Points are those of the world.
    Support::PrimitiveBuffer::DrawState state;
};

// What the renderers of overlays draw one pass with.
class OverlayPass {
public:
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using Vector3f = Core::Types::Composite::Vector3f;
    using DrawState = Support::PrimitiveBuffer::DrawState;

    OverlayPass(const RenderView& view, RenderResources& resources);

    // None when the view hides it, or a pick has no number left. A label is hidden with its object
    // and has that one's colours, but is selected by itself.
    std::optional<ShownObject> Show(Model::Base::Object& object) const;

    bool IsPlot() const { return view.modelSpace == Model::Base::ModelSpace::Plot; }
    bool IsPlan() const { return IsPlot() && view.IsAxisAligned(); }  // shows symbols and labels
    Core::Types::Color GetLabelColor() const;
    // From the object to the world, with the adjustment of a plot or the motion of a live view
    Matrix4f GetViewObjectTransform(const ShownObject& shown) const;

    // In logical pixels, and the depth. None behind the eye.
    std::optional<Vector3f> Project(const Vector3f& point) const {
        return view.ProjectPoint(toClipSpace, point);
    }
    std::optional<float> GetPixels(const Vector3f& point, float metres) const {
        return view.GetProjectedSize(toClipSpace, point, metres);
    }
    // Whether text along the x axis of a matrix would stand on its head, or run downwards
    bool ReadsBackwards(const Matrix4f& toWorld) const;
    // Whether anything within the radius of the origin of a matrix can be seen
    bool IsInSight(const Matrix4f& toWorld, float radius) const;
    // Moves what is flat a millimetre for each step towards the eye, and to a higher layer.
    DrawState Raise(DrawState state, int steps) const;

    const RenderView& view;
    RenderResources& resources;
    const Model::Plots::PlotStyle& style;
    Support::PrimitiveFont& font;

private:
    const Matrix4f toClipSpace;
};

}  // namespace UI::Gx
