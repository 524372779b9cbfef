#pragma once

#include <vector>

#include "Model/Base/Document/DocumentNode.h"
#include "UI/Gx/Overlays/AnnotationRenderer.h"
#include "UI/Gx/Overlays/PlotSymbolRenderer.h"
#include "UI/Gx/Resources/PrimitiveRenderer.h"

namespace Model::Base {
class Project;
}

namespace UI::Gx {

// What makes a view a drawing. It belongs to the project renderer, and is used as that is.
//
//   plans and picks   PlotSymbolRenderer, AnnotationRenderer   flat, in metres
//   last, and picks   BillboardRenderer                        outlines; icons and texts in pixels
//
// All of it goes through primitive buffers, so that the number of draws is that of the colours.
class OverlayRenderer {
public:
    OverlayRenderer(Model::Base::Project& project, RenderResources& resources);

    // Of any node of the project, on the thread that writes. Only leaves marks.
    void OnChange(const Model::Base::DocumentNode& node, Model::Base::PropertyChange change);
    // By the view's pass. Leaves the encoder with nothing bound, and with the view's matrices.
    void Draw(RenderCommandEncoder& encoder, const RenderView& view);

private:
    void Update();
    void DrawPlot(RenderCommandEncoder& encoder, const OverlayPass& pass);
    void DrawBillboards(RenderCommandEncoder& encoder, const OverlayPass& pass);
    void Flush(RenderCommandEncoder& encoder, const RenderView& view,
               Support::PrimitiveBuffer& buffer);

    Model::Base::Project& project;
    RenderResources& resources;
    bool areObjectsStale = true, areLayoutsStale = true;

    std::vector<Model::Base::Object*> objects;  // all that may have overlays
    std::vector<Model::Base::Object*> objectsButLamps;
    PlotSymbolRenderer symbols;
    AnnotationRenderer annotations;

    PrimitiveRenderer primitives;
    Support::PrimitiveBuffer outlines, thin, wide{true};
};

}  // namespace UI::Gx
