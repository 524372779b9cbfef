/*
 * Assembles the project: BuildEmptyStage lays down the layer set, universes and views, and
 * BuildShow adds the concert on top. Later steps find those objects by index, so the order in
 * which they are added matters. The venue comes before the rig, which needs its hoist and screen,
 * and the views are set up before the paperwork copies the camera of the plan. The looks are
 * recorded last, when the fixtures they play with are patched.
 */
#include "DemoShow/Show.h"

#include "DemoShow/Looks.h"
#include "DemoShow/Paperwork.h"
#include "DemoShow/Rig.h"
#include "DemoShow/Venue.h"
#include "Model/Base/Drafting/Measure.h"
#include "Model/Base/Drafting/MeasureAnnotation.h"
#include "Model/Base/Views/CameraPosition.h"
#include "Model/Base/Views/CameraPositionCatalog.h"
#include "Model/Base/Views/SimulatorView.h"

namespace DemoShow {

namespace {

// The rig patches up to index 3 of the universes, so fewer than four would leave the screen
// without one.
constexpr int32_t universeCount = 4;

// One for all viewpoints, as recalling one leaves it as it is.
constexpr float fieldOfView = 35;

struct Viewpoint {
    String name;
    Vector3f eye, target;
};

// The first entry is also where the live view starts, and the order sets the control slots from 1
// to 5. Inserting an entry renumbers those after it.
const Viewpoint viewpoints[] = {
    {U"Front of house", {0, 4, 18.5f}, {0, 5.1f, 0}},
    {U"Stalls", {-5, 1.9f, 14}, {0.3f, 4.4f, -1}},
    {U"Balcony", {11.5f, 8.5f, 18}, {0, 4.4f, -0.5f}},
    {U"Wings", {-14, 3.2f, 9.5f}, {0.5f, 4.6f, -0.5f}},
    {U"Drummer", {0.7f, 3.6f, -4.7f}, {0, 4.9f, 10}},
};

std::unique_ptr<CameraPosition> MakePosition(Project& project, const Viewpoint& viewpoint) {
    CameraPose pose;
    // Derives both the transformation and the focal distance copied below from eye and target.
    pose.SetLookAt(viewpoint.eye, viewpoint.target);
    auto position = std::make_unique<CameraPosition>(&project);
    position->Name.Edit() = viewpoint.name;
    position->Transformation.Edit() = pose.Transformation;
    position->FocalDistance.Edit() = pose.FocalDistance;
    position->VerticalFieldOfView.Edit() = fieldOfView;
    return position;
}

// The project's own are for the user, those of a catalog for a console that flies the camera.
void AddCameraPositions(Project& project) {
    auto* catalog = project.CameraPositionCatalogs.AddWithoutUndo(
        std::make_unique<CameraPositionCatalog>(&project));
    catalog->Name.SetWithoutUndo(U"Seats");
    for (int32_t slot = 1; const Viewpoint& viewpoint : viewpoints) {
        // Made twice because each list takes ownership of its own object; a later edit to one does
        // not reach the other.
        project.CameraPositions.AddWithoutUndo(MakePosition(project, viewpoint));
        catalog->Positions.AddWithoutUndo(MakePosition(project, viewpoint))
            ->DMXControlSlot.SetWithoutUndo(slot++);
    }
}

void SetUpViews(Project& project) {
    // The looks are balanced for one exposure, as for a camera at a concert.
    SimulatorView& live = *project.SimulatorViews[0];
    live.Grid.SetWithoutUndo(false);
    live.Widgets.SetWithoutUndo(false);
    live.Camera->AutomaticExposure.SetWithoutUndo(false);
    live.Camera->ExposureAdjustment.SetWithoutUndo(2.2f);
    live.Camera->AmbientLighting.SetWithoutUndo(0.03f);
    live.Camera->FillLighting.SetWithoutUndo(0.3f);

    // The plan, from the floor package to the front truss.
    SimulatorView& plan = *project.SimulatorViews[1];
    plan.Type.SetWithoutUndo(SimulatorView::Types::Plot);
    // Keeps the direction of the camera and centres it on z = 2.5, downstage of the origin, since
    // the front truss lies far out in the house.
    plan.Camera->SetFocus(plan.Camera->GetSceneTransformation(), {0, 0, 2.5f}, 30);
}

void AddMeasures(Project& project) {
    BeginLayer(project, U"Dimensions", {160, 160, 160}, notePen);
    // Named, since a plot along a measure shows its label too
    const auto measure = [&](const String& name, const Vector3f& from, const Vector3f& to) {
        Measure& added =
            Place(project, std::make_unique<Measure>(&project, Measure::Types::Distance), At(from));
        added.Unit.SetWithoutUndo(name);
        // The handles are set in scene coordinates, after the measure has been placed at its
        // start.
        added.Handles[0]->SetSceneTransformation(At(from), false);
        added.Handles[1]->SetSceneTransformation(At(to), false);
        // Returns the label and not the measure, because the labels are what gets moved
        // afterwards.
        return added.SegmentLabels[0];
    };
    // Six outside the stage edge, so the two measures along the depth share one line beside the
    // stage.
    constexpr float beside = stageHalfWidth + 6;
    MeasureAnnotation& width = *measure(U"Width", {-stageHalfWidth, 0, stageFront + 2.6f},
                                        {stageHalfWidth, 0, stageFront + 2.6f});
    MeasureAnnotation& depth = *measure(U"Depth", {beside, 0, stageBack}, {beside, 0, stageFront});
    MeasureAnnotation& distance =
        *measure(U"To FOH", {beside, 0, stageFront}, {beside, 0, frontOfHouse});
    // Off their lines, and those of the floor
    LiftFromFront(width, -0.25f);
    ShiftInPlot(TransformationTarget::PlotSection, width, {0, -0.75f, 0});
    LiftFromFront(distance, -0.5f);
    // These two run along the same line at different depths, so one shift clears both.
    for (MeasureAnnotation* label : {&depth, &distance}) {
        ShiftInPlan(*label, {1.2f, 0, 0});
        ShiftInPlot(TransformationTarget::PlotSection, *label, {0, -0.25f, 0});
    }
}

}  // namespace

void BuildEmptyStage(Project& project) {
    const DocumentWriteTransactionLock lock(&project);
    project.ProjectName.SetWithoutUndo(U"Empty stage");
    // Stays at index 0 of the layer sets, where the report, the plan and the layer key look for
    // it.
    FilterSet* all = project.LayerSets.AddWithoutUndo(std::make_unique<FilterSet>(&project));
    all->Name.SetWithoutUndo(U"All");
    BeginLayer(project, U"Stage", {255, 255, 255}, venuePen);
    for (int32_t number = 1; number <= universeCount; ++number) {
        auto* universe =
            project.DmxUniverses.AddWithoutUndo(std::make_unique<DmxUniverse>(&project));
        universe->Name.SetWithoutUndo(Number(U"{0}", number));
        // Bases run from 1 to 4, while the rig finds the same universes by index from 0 to 3.
        universe->PatchBase.SetWithoutUndo(number);
        all->AddItem(*universe, false);
    }
    const Viewpoint& seat = viewpoints[0];
    // Has to be added before the default views, since SetUpViews expects the live view first and
    // the plan second.
    SimulatorView* live = project.SimulatorViews.AddWithoutUndo(
        SimulatorView::CreateDefault(&project, 0, seat.eye, seat.target));
    live->Type.SetWithoutUndo(SimulatorView::Types::Live);
    live->Camera->VerticalFieldOfView.SetWithoutUndo(fieldOfView);
    project.CreateDefaultSimulatorViews();
}

void BuildShow(Project& project) {
    const DocumentWriteTransactionLock lock(&project);
    // Takes the write lock again while this function holds it, so the lock has to allow nesting.
    BuildEmptyStage(project);
    // Replaces the name that BuildEmptyStage has just set.
    project.ProjectName.SetWithoutUndo(U"Northern Lights Tour");
    project.ProjectLocation.SetWithoutUndo(U"The Old Tram Depot");
    project.ClientName.SetWithoutUndo(U"The Paper Lanterns");
    project.LightingDesigner.SetWithoutUndo(U"Lumivex");
    project.DrawingVersion.SetWithoutUndo(U"1");

    const Venue venue = BuildVenue(project);
    const Rig rig = HangRig(project, venue);
    AddMeasures(project);
    AddCameraPositions(project);
    SetUpViews(project);
    AddPaperwork(project);
    RecordLooks(project, rig);
}

}  // namespace DemoShow
