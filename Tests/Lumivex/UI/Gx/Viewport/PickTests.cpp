/*
 * Checks which objects a click or a rectangle takes, and which point in space lies under a pixel.
 * Cover places boxes by the pixels they are to fill in a view from the top, and Pick sends one or
 * two pixels to the viewport and returns the objects found in the order of the list. Tests that
 * need another view change the camera and view of the fixture first.
 */
#include "Lumivex/UI/Gx/SceneTest.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Views/SimulatorView.h"
#include "Model/Wizards/Actor.h"
#include "UI/Gx/Scene/PickList.h"

namespace UI::Gx {

using Model::Base::Object;
using Model::Base::SimulatorView;
using Model::Base::ViewClass;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;
using Pixel = ViewportRenderer::Pixel;

namespace {

// From the top, 10 pixels to a metre, with the point (20, 0, -30) in the middle.
class Picks : public SceneTest {
protected:
    Picks() {
        // From 5 metres, 90 degrees span 10 metres, which over 100 rows makes the 10 pixels to a
        // metre.
        camera.verticalFieldOfView = 90;
        LookAt({20, 5, -30}, {20, 0, -30});
        view.viewClass = ViewClass::Top;
    }

    // Over these pixels, the last ones left out
    Object* Cover(Pixel from, Pixel to, float height = 0) {
        // Pixel (0, 0) lies at x = 10 and z = -35, so pixel (20, 10) becomes x = 12 and z = -34.
        // The height is that of the underside.
        const Vector3f corner{10 + from.x / 10.0f, height, -35 + from.y / 10.0f};
        const Vector3f size{(to.x - from.x) / 10.0f, 0.5f, (to.y - from.y) / 10.0f};
        return &AddBox(size, corner + size / 2);
    }
    std::vector<Object*> Pick(Pixel from, std::optional<Pixel> to = {}) {
        PickList list;
        if (to)
            viewport.PickInRectangle(view, camera, from, *to, list);
        else
            viewport.PickAtPoint(view, camera, from, list);
        std::vector<Object*> objects;
        for (const auto& slot : list.picked)
            objects.push_back(slot.object);
        return objects;
    }

    RenderView view = MakeView(200, 100);
};

}  // namespace

TEST_F(Picks, AClickTakesTheNearestObjectWithinTwoPixels) {
    Object *below = Cover({20, 10}, {60, 40}), *above = Cover({40, 20}, {50, 30}, 1);
    Object* atEdge = Cover({0, 80}, {1, 90});
    Cover({2, 80}, {10, 90});
    EXPECT_THAT(Pick({25, 15}), ElementsAre(below));
    EXPECT_THAT(Pick({45, 25}), ElementsAre(above));
    // The box ends with pixel 59, so 61 is two pixels off and still hits, while 62 is three off.
    EXPECT_THAT(Pick({61, 15}), ElementsAre(below));
    EXPECT_THAT(Pick({62, 15}), IsEmpty());
    EXPECT_THAT(Pick({0, 85}), ElementsAre(atEdge));
    // A click outside the view must not be moved to its rim, where it would find the box at column
    // 0.
    EXPECT_THAT(Pick({-50, 85}), IsEmpty());
}

TEST_F(Picks, ARectangleTakesWhatItEnclosesOrLeftwardsWhatItTouches) {
    Object *enclosed = Cover({30, 10}, {40, 20}), *touched = Cover({45, 10}, {70, 20});
    // This strip crosses the whole view beneath the others, so a rectangle 25 pixels wide can
    // touch but never enclose it.
    Object* hiddenBelow = Cover({0, 15}, {200, 18}, -2);
    Cover({30, 70}, {40, 90});
    EXPECT_THAT(Pick({25, 5}, {{50, 30}}), ElementsAre(enclosed));
    EXPECT_THAT(Pick({50, 5}, {{25, 30}}), UnorderedElementsAre(enclosed, touched, hiddenBelow));

    // Its visible part lies inside the rectangle below, but what is cut off by the view must still
    // count as not enclosed.
    Cover({180, 80}, {230, 90});  // runs on beyond the view
    Object* atRim = Cover({190, 60}, {199, 70});
    EXPECT_THAT(Pick({170, 50}, {{199, 99}}), ElementsAre(atRim));
}

TEST_F(Picks, AnObjectOfSeveralBodiesIsEnclosedOnlyWithThemAll) {
    Object* actor = &Add(std::make_unique<Model::Wizards::Actor>(project.get()));
    LookAt({0, 1, 1}, {0, 1, 0});
    view.viewClass = ViewClass::Front;
    // Around its hair, eyes and lips
    EXPECT_THAT(Pick({60, 5}, {{140, 40}}), IsEmpty());
    // Leftwards, touching one body is enough, and the actor is listed once however many of its
    // bodies are met.
    EXPECT_THAT(Pick({140, 5}, {{60, 40}}), ElementsAre(actor));
    // At 50 pixels to a metre, height 0 falls on row 100, just below the view, so the rectangle
    // has to reach past the last row.
    EXPECT_THAT(Pick({60, 5}, {{140, 120}}), ElementsAre(actor));
}

TEST_F(Picks, UnselectableLayersAreLeftOutUnlessAskedFor) {
    auto layer = std::make_unique<Model::Base::Layer>(project.get());
    layer->Unselectable.SetWithoutUndo(true);
    Object* object = Cover({20, 10}, {60, 40});
    // Taken before the move, which leaves the unique_ptr null; the project owns the layer from
    // then on.
    Model::Base::Layer* added = layer.get();
    project->Layers.AddWithoutUndo(std::move(layer));
    object->Layer.Set(added, false);
    EXPECT_THAT(Pick({25, 15}), IsEmpty());
    view.includeUnselectable = true;
    EXPECT_THAT(Pick({25, 15}), ElementsAre(object));
}

TEST_F(Picks, DepthGivesThePointThatThePickRayMeets) {
    AddBox({60, 1, 60}, {0, -0.5f, 0});
    const auto node = SimulatorView::CreateDefault(project.get(), 1, {3, 4, 9}, {0, 0, 0});
    camera.SetFromCamera(*node->Camera.Get());
    for (const auto type : {SimulatorView::Types::Live, SimulatorView::Types::Wireframe}) {
        node->Type.SetWithoutUndo(type);
        view.SetFromSimulatorView(*node);
        for (const Pixel pixel : {Pixel{100, 50}, {10, 90}, {150, 40}}) {
            // The floor's upper face is y = 0, so the expected point is where the ray crosses that
            // plane: from height 4 with a direction of -0.5, 8 lengths along it. Both ways must
            // agree within 5 mm.
            const auto [origin, direction] = *node->GetPickRay(pixel.x, pixel.y, 200, 100);
            const auto point = viewport.PickAtPixel(view, camera, pixel);
            ASSERT_TRUE(point);
            EXPECT_LT((*point - (origin - direction * (origin.y / direction.y))).GetLength(),
                      0.005);
        }
    }
    node->Type.SetWithoutUndo(SimulatorView::Types::Live);
    view.SetFromSimulatorView(*node);
    // The top row passes over the floor and meets nothing; column 200 is the first beyond the
    // view.
    EXPECT_FALSE(viewport.PickAtPixel(view, camera, {100, 0}));
    EXPECT_FALSE(viewport.PickAtPixel(view, camera, {200, 50}));
}

}  // namespace UI::Gx
