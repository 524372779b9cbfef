/*
 * Checks snapping from the scene to the screen: what in a project attracts a dragged object or
 * point, where it comes to rest, and which marks are drawn. The tests fill a project and go
 * through SnapOrchestrator, or through ObjectsVisitor alone when the gathered candidates are what
 * matters. The view looks straight down, so x and z are compared on the picture while y is depth.
 * Draw() shows what the latest snap left behind, so a test has to snap first.
 */
#include "UI/Support/Snapping/SnapOrchestrator.h"

#include <gtest/gtest.h>

#include "Application/Settings/Configuration.h"
#include "Core/Resource.h"
#include "DemoShow/FixtureTypes.h"
#include "Model/Base/Drafting/Measure.h"
#include "Model/Base/Drafting/Snapper.h"
#include "Model/Base/Objects/Group.h"
#include "Model/Base/Objects/Selection.h"
#include "Model/Base/Scenery/Smoke.h"
#include "Model/Base/Scenery/Truss.h"
#include "Model/Base/Views/SimulatorView.h"
#include "Support/Near.h"
#include "UI/Gx/Scene/RenderCamera.h"
#include "UI/Gx/Scene/RenderView.h"
#include "UI/Support/Snapping/ObjectsVisitor.h"

namespace UI::Support {
namespace {

using namespace DemoShow;

// From the top, 20 m high: the tolerance is half a metre.
class Snapping : public testing::Test {
protected:
    static void SetUpTestSuite() { ASSERT_TRUE(Core::Resource::Initialize()); }
    static void TearDownTestSuite() { Core::Resource::Release(); }

    Snapping() {
        view.Type.SetWithoutUndo(SimulatorView::Types::Wireframe);
        view.Camera->VerticalFieldOfView.SetWithoutUndo(90);
        view.Camera->SetTopView();
        // A focal distance of 10 and 90 degrees of view give a height of 2 * 10 * tan 45° = 20 m.
        // Draw() has 400 pixels for it, so a metre is 20 pixels and x = 1 falls on 200 + 20 = 220.
        view.Camera->Zoom(10 - view.Camera->FocalDistance);
    }

    Truss& AddTruss(const Matrix4f& placement) {
        return Place(project, std::make_unique<Truss>(&project, TrussType::Square), placement);
    }
    Snapper& AddSnapper(Snapper::Types type, const Matrix4f& placement) {
        return Place(project, std::make_unique<Snapper>(&project, type), placement);
    }
    CandidateStore Collect(std::optional<VisitorFilter> dragged = VisitorFilter::Selected) {
        CandidateStore store;
        ObjectsVisitor(view, nullptr, dragged, store).Walk(project);
        return store;
    }
    // Where the object would come to rest.
    Matrix4f Drag(Object& object) {
        Selection::DeselectAll(project);
        Selection::Select(object);
        // SnapObjects() only returns the move, in world space, so it is multiplied on after the
        // object's own placement. The object itself stays put, and without a snap the identity
        // makes that placement the result.
        return object.GetSceneTransformation() *
               snapping.SnapObjects(VisitorFilter::Selected).value_or(Matrix4f());
    }
    PrimitiveBuffer Draw() const {
        Gx::RenderView renderView({0, 0, 400, 400}, configuration);
        renderView.SetFromSimulatorView(view);
        Gx::RenderCamera camera;
        camera.SetFromCamera(*view.Camera.Get());
        renderView.SetCamera(camera);
        PrimitiveBuffer buffer;
        snapping.Draw(buffer, renderView, 1);
        return buffer;
    }

    // The order of these members matters: configuration takes the translator, view lives in the
    // project, and snapping takes the view.
    const std::unique_ptr<Application::Translator> translator = Application::Translator::Create();
    const Application::Configuration configuration{*translator};
    Project project;
    SimulatorView& view = *project.SimulatorViews.AddWithoutUndo(
        SimulatorView::CreateDefault(&project, 0, {0, 0, 20}, {}));
    SnapOrchestrator snapping{view, nullptr};
};

TEST_F(Snapping, TrussesJoinEndToEnd) {
    AddTruss(At({0, 6, 0}));
    const Matrix4f joined = Drag(AddTruss(Turn(yAxis, 20) * At({2.1f, 3, -0.2f})));
    EXPECT_TRUE(IsNear(joined.GetTranslation(), {2, 6, 0}));
    EXPECT_TRUE(IsNear(joined.GetRow(0), xAxis));
    EXPECT_TRUE(IsNear(joined.GetRow(1), yAxis));

    // The magnet, with its flash on the joint.
    const PrimitiveBuffer buffer = Draw();
    ASSERT_EQ(buffer.GetTriangles().batches.size(), 3u);
    Core::Types::BoundingBox box;
    for (const auto& vertex : buffer.GetTriangles().vertices)
        box.IncludePoint(vertex.position);
    // The trusses meet at x = 1, halfway between their centres at 0 and 2, which is pixel 220.
    EXPECT_TRUE(IsNear(box.minimum, {220 - 18.76f, 200 - 18.76f, 0}, 0.01f));
}

TEST_F(Snapping, LampsHangUnderTheNearestTube) {
    const Truss& truss = AddTruss(At({0, 6, 0}));
    const float chord = (truss.SectionWidth - truss.TubeDiameter) / 2;
    const auto hang = [&](std::unique_ptr<LightingFixture> lamp) {
        // Has to be read before the lamp is moved into Place(), which leaves the pointer empty.
        const float top = lamp->GetPartsExtent({}).maximum.y;
        const Matrix4f hung =
            Drag(Place(project, std::move(lamp), Turn(yAxis, 10) * At({0.3f, 2, 0.4f})));
        // Dropped at z = 0.4, the lamp goes to the tube on the +z side. Its x of 0.3 stays, as a
        // tube attracts across its length and not along it.
        EXPECT_TRUE(IsNear(hung.GetTranslation(), {0.3f, 6 - chord - 0.05f - top, chord}));
        return hung.GetRow(0);
    };
    EXPECT_TRUE(IsNear(hang(MakeSpot(project)), xAxis));
    EXPECT_TRUE(IsNear(hang(MakeProfile(project, U"", {})), Turn(yAxis, 10).GetRow(0)));
}

TEST_F(Snapping, SnappersMeetOnlyThoseThatMatch) {
    Snapper& socket = AddSnapper(Snapper::Types::Directional, MakeScale(2) * At({0, 3, 0}));
    Snapper& plug = AddSnapper(Snapper::Types::Directional, At({0.2f, 0, 0}));
    plug.Match.SetWithoutUndo(nullptr);
    const Matrix4f plugged = Drag(plug);
    EXPECT_TRUE(IsNear(plugged.GetTranslation(), {0, 3, 0}));
    // The two face each other, hence the reversed x axis. Its length of 1 shows that the socket's
    // scale of 2 is not passed on.
    EXPECT_TRUE(IsNear(plugged.GetRow(0), -xAxis));

    socket.Match.SetWithoutUndo(U"Deck");
    // The earlier Drag() did not move the plug, so it starts from y = 0 again. Now that the names
    // differ, x is pulled from 0.2 to 0 and the height stays.
    EXPECT_TRUE(IsNear(Drag(plug).GetTranslation(), {0, 0, 0}));  // only lined up
}

TEST_F(Snapping, LinesAndArcsAreSegmentsUnlessTheyAreDragged) {
    Snapper& arc = AddSnapper(Snapper::Types::Circular, {});
    arc.Angle.SetWithoutUndo(90);
    arc.Sections.SetWithoutUndo(3);
    const Snapper& line = AddSnapper(Snapper::Types::Line, {});
    const CandidateStore store = Collect();
    ASSERT_EQ(store.segments.size(), 4u);
    EXPECT_TRUE(IsNear(store.segments[0].start, {0, 0, -1}));
    EXPECT_TRUE(IsNear(store.segments[2].end, {1, 0, 0}));
    EXPECT_TRUE(Collect(std::nullopt).segments.empty());

    // One selected handle makes its whole line count as dragged, so the count below is the arc's
    // alone, capped however many sections it asks for.
    Selection::Select(*line.HandleB.Get());
    arc.Sections.SetWithoutUndo(0x7FFFFFFF);
    EXPECT_EQ(Collect().segments.size(), 10'000u);
    Selection::Select(arc);
    EXPECT_TRUE(Collect().segments.empty());
}

TEST_F(Snapping, OnlyWhatTheViewShowsAttracts) {
    Place<Camera>(project, {});
    Place<Smoke>(project, {});
    EXPECT_TRUE(Collect().centreLines.empty());

    Layer* layer = project.Layers.AddWithoutUndo(std::make_unique<Layer>(&project));
    Truss& truss = AddTruss({});
    truss.Layer.Set(layer, false);
    EXPECT_EQ(Collect().edgeLines.size(), 4u);
    truss.SetSceneHidden(true, false);
    EXPECT_TRUE(Collect().edgeLines.empty());
    view.HiddenObjects.SetWithoutUndo(true);
    EXPECT_EQ(Collect().edgeLines.size(), 4u);
    // The new set has been given no layer, so the truss drops out although hidden objects are
    // shown.
    view.LayerSet.Set(project.LayerSets.AddWithoutUndo(std::make_unique<FilterSet>(&project)),
                      false);
    EXPECT_TRUE(Collect().edgeLines.empty());
}

TEST_F(Snapping, APointLinesUpAndKeepsItsDepth) {
    auto measure = std::make_unique<Measure>(&project, Measure::Types::Distance);
    measure->Handles[1]->SetSceneTransformation(At({3, 1, 8}), false);
    Place(project, std::move(measure), {});
    const Vector3f point{3.2f, 5, -4.1f}, extra[] = {{-6, 0, -4}};
    // x = 3.2 is 0.2 from the handle at 3 and is pulled there, while y is depth and stays at 5.
    // Nothing attracts z = -4.1 until the extra point offers -4.
    EXPECT_TRUE(IsNear(snapping.SnapPoint(point).value().TransformPoint(point), {3, 5, -4.1f}));
    EXPECT_TRUE(IsNear(snapping.SnapPoint(point, extra).value().TransformPoint(point), {3, 5, -4}));

    const PrimitiveBuffer buffer = Draw();
    // Two lines of six vertices each, from the last SnapPoint(): one at x = 200 + 3 * 20 = 260,
    // the other at y = 200 - 4 * 20 = 120.
    ASSERT_EQ(buffer.GetTriangles().vertices.size(), 12u);
    for (const auto& vertex : buffer.GetTriangles().vertices)
        EXPECT_LT(std::min(std::abs(vertex.position.x - 260), std::abs(vertex.position.y - 120)),
                  1);

    snapping.Reset();
    EXPECT_TRUE(Draw().GetTriangles().vertices.empty());
    EXPECT_FALSE(snapping.SnapPoint({7, 0, -7}));
}

}  // namespace
}  // namespace UI::Support
