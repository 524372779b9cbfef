#pragma once

#include <array>
#include <optional>
#include <span>
#include <vector>

#include "Model/Base/Drafting/LabelShape.h"
#include "UI/Gx/Overlays/OverlayPass.h"

namespace Model::Base {
class Annotation;
}

namespace UI::Gx {

// Draws the labels of objects in plans. The model lays them out; here the layouts are kept.
class AnnotationRenderer {
public:
    // Takes the labels among these objects, which must stay until the next call.
    void Reset(std::span<Model::Base::Object* const> objects);
    void Draw(const OverlayPass& pass, Support::PrimitiveBuffer& buffer);

private:
    struct Layout {
        const Model::Plots::PlotStyle* style;
        std::vector<Model::Base::LabelShape> shapes;
        float radius = 0;  // about the origin of the label
    };
    struct Label {
        Model::Base::Annotation* annotation;
        std::array<std::optional<Layout>, 3> layouts;  // by the class of the view, once needed
    };

    static const Layout& GetLayout(const OverlayPass& pass, Label& label);

    std::vector<Label> labels;
};

}  // namespace UI::Gx
