/*
 * Sets up a small plot view in which overlay tests pick objects by pixel or collect the geometry
 * of one object in memory. Tests change the camera and view freely; both ways of looking at the
 * result read them at the moment of the call.
 */
#pragma once

#include "Lumivex/Model/Base/Fixtures/SampleFixtures.h"
#include "Lumivex/UI/Gx/SceneTest.h"
#include "Model/Base/Drafting/PlotSymbol.h"
#include "Model/Base/Project/ModelResources.h"
#include "UI/Gx/Overlays/BillboardRenderer.h"
#include "UI/Gx/Scene/PickList.h"

namespace UI::Gx {

// A plot from the top, 200 pixels square, with 100 to a metre and the origin in its middle
class OverlayTest : public SceneTest {
protected:
    using Pixel = ViewportRenderer::Pixel;

    // At 90 degrees and 1 m the view is 2 m high, which over 200 pixels gives 100 to a metre.
    OverlayTest() {
        camera.verticalFieldOfView = 90;
        LookAt({0, 0, 1}, {});
        view.viewClass = Model::Base::ViewClass::Top;
        view.modelSpace = Model::Base::ModelSpace::Plot;
        view.solidFaces = false;
        view.widgetsShown = true;
    }

    // 0.4 m wide, and from 0.3 m in front of its origin, where it is pointed, to 0.2 m behind
    std::unique_ptr<Model::Base::PlotSymbol> MakeSymbol() const {
        using Shape = Model::Base::PlotSymbol::Shape;
        // Two shapes share one outline: the first keeps its default type, the second is a
        // polyline. The first point is repeated at the end to close it.
        std::vector<Shape> shapes(2);
        shapes[1].Type = Shape::Types::Polyline;
        for (const auto& [x, y] : {std::pair{-0.2f, -0.2f},
                                   {0.2f, -0.2f},
                                   {0.2f, 0.1f},
                                   {0.0f, 0.3f},
                                   {-0.2f, 0.1f},
                                   {-0.2f, -0.2f}}) {
            for (Shape& shape : shapes)
                shape.Points.Append({x, y});
        }
        auto symbol = std::make_unique<Model::Base::PlotSymbol>(project.get());
        symbol->SetShapes(std::move(shapes));
        return symbol;
    }

    Model::Base::LightingFixture& AddLamp(const Vector3f& position = {}) {
        auto lamp = Model::Base::Samples::MakeProfile(project.get());
        lamp->PlotSymbol.Set(MakeSymbol(), false);
        return Add(std::move(lamp), position);
    }

    // Works on a copy, so the view stays as the test set it. Returns the first entry of the list,
    // or null if nothing was hit.
    Model::Base::Object* Pick(Pixel pixel) {
        PickList list;
        RenderView picked = view;
        viewport.PickAtPoint(picked, camera, pixel, list);
        return list.picked.GetCount() ? list.picked[0].object : nullptr;
    }

    // Into the two buffers, without the device
    void BuildBillboard(Model::Base::Object& object) {
        outlines.Clear();
        screen.Clear();
        // Must come before the pass is made from the view, or a LookAt since the last call would
        // go unnoticed.
        view.SetCamera(camera);
        const OverlayPass pass(view, *resources);
        BillboardRenderer(pass, outlines, screen).Draw(object);
    }

    // Works for world positions and for pixels alike.
    template <typename List>
    static Core::Types::BoundingBox GetBox(const List& list) {
        Core::Types::BoundingBox box;
        for (const auto& vertex : list.vertices)
            box.IncludePoint(vertex.position);
        return box;
    }

    const std::unique_ptr<Model::Base::ModelResources> modelResources =
        Model::Base::ModelResources::Load();
    RenderView view = MakeView(200, 200);
    Support::PrimitiveBuffer outlines, screen;
};

}  // namespace UI::Gx
