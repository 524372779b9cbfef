/*
 * Checks what a RenderView derives from its camera, filters and pass: the class of a view, where
 * points land, how large things appear, and whether and in which colours an object is drawn.
 * Nothing is rendered; the tests set up the view and ask it directly. SetCamera must follow each
 * change of camera or class before points are projected.
 */
#include "Lumivex/UI/Gx/SceneTest.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Views/SimulatorView.h"

namespace UI::Gx {

using Core::Types::Color;
using Model::Base::Layer;
using Model::Base::ModelSpace;
using Model::Base::SimulatorView;
using Model::Base::ViewClass;
using Views = SceneTest;

TEST_F(Views, OnlyOrthographicOnesAreClassedByTheirCamera) {
    const auto node = SimulatorView::CreateDefault(project.get(), 1, {3, 4, 9}, {});
    EXPECT_EQ(ClassifySimulatorView(*node), ViewClass::Orthographic);
    node->Camera->SetSideView();
    EXPECT_EQ(ClassifySimulatorView(*node), ViewClass::Section);
    // The camera still looks from the side, but a live view is a perspective whatever its
    // direction.
    node->Type.SetWithoutUndo(SimulatorView::Types::Live);
    EXPECT_EQ(ClassifySimulatorView(*node), ViewClass::Perspective);
}

TEST_F(Views, PointsLandWhereEachClassOfViewShowsThem) {
    RenderView view({0, 0, 200, 100}, configuration, OutputColorMode::Standard, 1.5f);
    camera.verticalFieldOfView = 90;
    // 10 pixels to a metre; the point lies (1, 2, -5) from the target.
    const std::tuple<ViewClass, float, float> cases[] = {{ViewClass::Top, 110, 0},
                                                         {ViewClass::Front, 110, 30},
                                                         {ViewClass::Section, 50, 30},
                                                         {ViewClass::Orthographic, 110, 30},
                                                         {ViewClass::Perspective, 105, 40}};
    // Near 16384 floats lie about 0.002 apart, which is 0.02 pixels at this scale, so the distant
    // venue gets a wider tolerance.
    for (const float far : {16384.0f, 0.0f}) {  // a venue may stand where its survey has it
        const Vector3f venue{far, 0, far};
        LookAt(venue + Vector3f{1, 2, 8}, venue + Vector3f{1, 2, 3});
        // In the front view the point lands at 100 + 10 and 50 - 20. The section shows z across,
        // hence 100 - 50. In perspective it is 10 metres from the eye, where a metre takes only 5
        // pixels, hence 105 and 40.
        for (const auto& [viewClass, x, y] : cases) {
            view.viewClass = viewClass;
            view.SetCamera(camera);
            const Vector3f point =
                view.ProjectPoint(view.GetViewProjection(), venue + Vector3f{2, 4, -2}).value();
            EXPECT_NEAR(point.x, x, far > 0 ? 0.1 : 1e-3);
            EXPECT_NEAR(point.y, y, far > 0 ? 0.1 : 1e-3);
            EXPECT_TRUE(point.z > 0 && point.z < 1);
        }
    }
    // Relies on the last round of both loops, a perspective from (1, 2, 8): this point is 0.1
    // behind the eye and has no place in the picture.
    EXPECT_FALSE(view.ProjectPoint(view.GetViewProjection(), {1, 2, 8.1f}));
}

TEST_F(Views, SizesDoNotDependOnTheSideFromWhichTheyAreSeen) {
    RenderView view = MakeView(100, 100);
    camera.verticalFieldOfView = 90;
    for (const Vector3f eye : {Vector3f{0, 0, 1}, {1, 1, 1}, {-1, 0, 0}}) {
        // Normalising keeps the eye 10 metres away from every direction, so only the angle
        // differs.
        LookAt(eye.Normalized() * 10, {});
        view.SetCamera(camera);
        EXPECT_NEAR(view.GetProjectedSize(view.GetViewProjection(), {}, 1).value(), 4.95, 1e-3);
    }
}

TEST_F(Views, FiltersAndPassesDecideWhatIsVisibleAndInWhichColour) {
    project->Layers.AddWithoutUndo(std::make_unique<Layer>(project.get()));
    Layer& layer = **project->Layers.begin();
    Model::Base::Static& box = AddBox({1, 1, 1}, {});
    box.Layer.Set(&layer, false);
    RenderView view = MakeView(8, 8);
    Model::Base::FilterSet filter(project.get());
    // An empty filter hides the box; it appears once its layer is among the items.
    view.SetFilterSet(filter);
    EXPECT_FALSE(view.IsObjectVisible(box));
    filter.AddItem(layer, false);
    view.SetFilterSet(filter);
    EXPECT_TRUE(view.IsObjectVisible(box));
    EXPECT_EQ(view.GetObjectColors(&box, true, true, &layer).accent, Color::FromArgb(0xFF8C54FF));

    // In this pass a selected box shows only after its plot has been moved away from its place in
    // the scene.
    view.passKind = PassKind::PlotAdjustment;
    view.viewClass = ViewClass::Top;
    view.modelSpace = ModelSpace::Plot;
    box.SetSelected(true, false);
    EXPECT_FALSE(view.IsObjectVisible(box));
    box.PlotTopTransformation.SetWithoutUndo(Matrix4f::FromTranslation({1, 0, 0}));
    EXPECT_TRUE(view.IsObjectVisible(box));
    // Unlike above, the box gets a pale pen and no accent here, although it is selected.
    const ObjectColors pale = view.GetObjectColors(&box, true, false, &layer);
    EXPECT_EQ(pale.pen, Color::FromArgb(0xFFCCCCCC));
    EXPECT_FALSE(pale.accent);
    // Hiding the box in the scene outweighs its selection and its moved plot.
    box.SetSceneHidden(true, false);
    EXPECT_FALSE(view.IsObjectVisible(box));
}

}  // namespace UI::Gx
