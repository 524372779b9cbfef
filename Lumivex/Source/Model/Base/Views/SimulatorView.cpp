/*
 * Creates the views of a project, answers what they draw and how, turns pixels into rays and reads
 * or writes the record. CreateDefault, VisitRecord and DeserializeBlockTree all hand their camera
 * to TakeCamera, which ties it to the view. The view number must be set before that, because the
 * camera's name is made from it. The fixed types decide the drawing by themselves, while a custom
 * one asks the CustomType values. PickPointOnPlane builds on GetPickRay, and both need a camera to
 * be there.
 */
#include "Model/Base/Views/SimulatorView.h"

#include <cmath>
#include <numbers>

#include "Application/Settings/Translator.h"
#include "Core/IO/BlockTree.h"
#include "Core/Types/Units.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/RecordVisitor.h"

namespace Model::Base {

using Application::Translator;
using Core::Types::String;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

constexpr uint32_t firstVersionWithViewTypes = 220000004;
constexpr uint32_t firstVersionWithSelectionNavigator = 2020000008;
constexpr uint32_t firstVersionWithViewNavigator = 2021000021;

// Half of a degree in radians: a field of view of 90 degrees times this is 45 degrees, whose
// tangent is 1.
constexpr float radiansOfHalfDegree = 0.00872664712f;

float GetDefaultGridSize() {
    return Core::Types::Units::Imperial ? 0.3048f : 1.0f;
}

}  // namespace

// The grid sizes are set here and not in the header because their default depends on the units in
// use when the view is made.
SimulatorView::SimulatorView(Project* project, int32_t viewNumber)
    : RecordedItem(project, NodeType::SimulatorView),
      GridWidth(this, 0x70010, GetDefaultGridSize()),
      GridHeight(this, 0x70011, GetDefaultGridSize()),
      ViewNumber(viewNumber) {}

std::unique_ptr<SimulatorView> SimulatorView::CreateDefault(Project* project, int32_t viewNumber,
                                                            const Vector3f& eye,
                                                            const Vector3f& target) {
    auto view = std::make_unique<SimulatorView>(project, viewNumber);
    auto camera = std::make_unique<Base::Camera>(project);
    CameraPose pose;
    pose.SetLookAt(eye, target);
    camera->Transformation.Edit() = pose.Transformation;
    view->TakeCamera(std::move(camera));
    return view;
}

// The name and the handler have to be set first, as the pointer is empty once the camera has been
// moved into the property. Being a handler is what lets SelectFilterSet be called on the view.
void SimulatorView::TakeCamera(std::unique_ptr<Base::Camera> camera) {
    camera->ViewName = GetDefaultName();
    camera->Handlers.Append(this);
    Camera.Set(std::move(camera), false);
}

String SimulatorView::GetDefaultName() const {
    switch (ViewNumber) {
        case 1:
            return Translator::Translate(U"SimulatorView", U"AlphaName");
        case 2:
            return Translator::Translate(U"SimulatorView", U"BetaName");
        case 3:
            return Translator::Translate(U"SimulatorView", U"GammaName");
        default:
            return Translator::Translate(U"SimulatorView", U"DefaultName");
    }
}

// A custom view set to orthographic is still drawn in perspective if it has solid faces in the
// live model space; with wireframe faces it stays orthographic.
bool SimulatorView::IsOrthographic() const {
    if (Type == Types::Wireframe || Type == Types::Plot)
        return true;
    // The live picture needs a perspective.
    return Type != Types::Live && CustomTypeProjection == Projections::Orthographic &&
           !(CustomTypeFaceStyle == FaceStyles::Solid && CustomTypeModelSpace == ModelSpace::Live);
}

ModelSpace SimulatorView::GetModelSpace() const {
    switch (Type) {
        case Types::Wireframe:
            return ModelSpace::Screen;
        case Types::Plot:
            return ModelSpace::Plot;
        case Types::Live:
            return ModelSpace::Live;
        default:
            // Whatever a custom view holds besides Plot and Live counts as Screen.
            return CustomTypeModelSpace == ModelSpace::Plot ||
                           CustomTypeModelSpace == ModelSpace::Live
                       ? CustomTypeModelSpace
                       : ModelSpace::Screen;
    }
}

bool SimulatorView::HasSolidFaces() const {
    if (Type == Types::Wireframe || Type == Types::Plot)
        return false;
    return Type == Types::Live || CustomTypeFaceStyle != FaceStyles::Wireframe;
}

std::optional<TransformationTarget> SimulatorView::GetAlignedPlotView() const {
    // A perspective view matches no plot, even when it looks exactly along an axis.
    if (!IsOrthographic() || !Camera)
        return {};
    if (Camera->IsTopView())
        return TransformationTarget::PlotTop;
    if (Camera->IsFrontView())
        return TransformationTarget::PlotFront;
    if (Camera->IsSideView())
        return TransformationTarget::PlotSection;
    return {};
}

std::optional<SimulatorView::Ray> SimulatorView::GetPickRay(float x, float y, float width,
                                                            float height) const {
    const Matrix4f& camera = Camera->GetSceneTransformation();
    const float halfHeight = std::tan(Camera->VerticalFieldOfView * radiansOfHalfDegree);
    // Offsets in pixels from the middle of the window to the middle of the pixel. Window y runs
    // downwards, so it is subtracted to make up positive.
    const float right = x + 0.5f - width * 0.5f;
    const float up = height * 0.5f - (y + 0.5f);
    Ray ray{camera.GetTranslation(), -camera.GetRow(2)};
    if (IsOrthographic()) {
        // Size of a pixel at the focal distance, where both projections show things equally large.
        // With 90 degrees, a focal distance of 20 and a height of 1000 it is 2 * 20 / 1000 = 0.04.
        const float scale = halfHeight * 2.0f * Camera->FocalDistance / height;
        ray.Origin += camera.GetRow(0) * (right * scale) + camera.GetRow(1) * (up * scale);
    } else {
        // Measured in pixels: with 90 degrees and a height of 1000 the picture lies 500 ahead, so
        // the ray through its upper edge rises by about 45 degrees.
        ray.Direction = camera.GetRow(0) * right + camera.GetRow(1) * up +
                        camera.GetRow(2) * (-0.5f / halfHeight * height);
    }
    // A height of 0 makes the orthographic scale infinite, and a field of view of 0 does the same
    // to the perspective direction.
    if (!ray.Origin.IsFinite() || !ray.Direction.IsFinite())
        return {};
    return ray;
}

Vector3f SimulatorView::PickPointOnPlane(float x, float y, float width, float height,
                                         const Vector3f& point) const {
    const std::optional<Ray> ray = GetPickRay(x, y, width, height);
    if (!ray)
        return {};
    const CameraPose pose = Camera->GetPose();
    const Vector3f normal =
        (pose.Transformation.GetTranslation() - pose.GetFocusPoint()).Normalized();
    const float slope = ray->Direction.Dot(normal);
    // The slope is the divisor below, so a ray almost parallel to the plane is turned away. The
    // negated test catches NaN as well.
    if (!(std::abs(double{slope}) >= 0.000001))
        return {};
    // The length of the direction cancels out. From (0, 0, 20) along (0, 0, -500) to the plane at
    // z = 5 the factor is (5 - 20) / -500 = 0.03, which ends at (0, 0, 5).
    return ray->Origin + ray->Direction * ((normal.Dot(point) - normal.Dot(ray->Origin)) / slope);
}

void SimulatorView::SelectFilterSet(FilterSet* filterSet) {
    LayerSet.Set(filterSet, false);
}

void SimulatorView::VisitRecord(RecordVisitor& record) {
    const Project& project = *GetProject();
    record.Visit(ViewNumber);
    if (record.Has(firstVersionWithViewTypes)) {
        record.Visit(Type);
        record.Visit(CustomTypeProjection);
        record.Visit(CustomTypeFaceStyle);
        record.Visit(CustomTypeModelSpace);
    } else {
        // Older records have eight bytes in place of the four values. They are dropped on reading
        // and written as 0.
        uint64_t unused = 0;
        record.Visit(unused);
    }
    record.VisitReference(LayerSet, project.LayerSets);
    record.VisitReference(PlotStyle, project.PlotStyles);
    record.Visit(Widgets);
    record.Visit(HiddenObjects);
    record.Visit(ProjectInformation);
    record.Visit(FixtureInformation);
    // Older records have a switch here too, but it does not reach SelectionNavigator: it is read
    // into this local, and written as false.
    bool withoutNavigator = false;
    record.Visit(record.Has(firstVersionWithSelectionNavigator) ? SelectionNavigator.Edit()
                                                                : withoutNavigator);
    if (record.Has(firstVersionWithViewNavigator))
        record.Visit(ViewNavigator);
    record.Visit(Grid);
    record.Visit(GridWidth);
    record.Visit(GridHeight);
    // The camera closes the record. Writing needs one; if none can be read, the view stays
    // without.
    if (record.IsWriting())
        Camera->Object::Serialize(record.GetWriting(), record.GetWriter());
    else if (auto camera = record.GetReading().DeserializeObject<Base::Camera>(record.GetReader(),
                                                                               GetProject()))
        TakeCamera(std::move(camera));
}

std::unique_ptr<SimulatorView> SimulatorView::DeserializeBlockTree(
    ProjectDeserializationContext& context, const Core::IO::BlockTree& element, Project* project) {
    if (element.GetName() != U"SimulatorView")
        return nullptr;
    auto view = std::make_unique<SimulatorView>(project, 0);
    // In those files one number told the direction, another one what the view draws.
    enum Directions : uint32_t { Top, Front, Side, Orthographic, Perspective };
    uint32_t direction = Perspective, drawing = 0;
    RecordVisitor fields(context, element);
    fields.Visit(view->ViewNumber, U"Name");
    fields.Visit(direction, U"Type");
    fields.Visit(drawing, U"Mode");
    fields.VisitReference(view->LayerSet, project->LayerSets, U"LayerSet");
    fields.VisitReference(view->PlotStyle, project->PlotStyles, U"PlotStyle");
    fields.Visit(view->HiddenObjects, U"HiddenObjects");
    fields.Visit(view->ProjectInformation, U"ProjectInformation");
    fields.Visit(view->FixtureInformation, U"FixtureInformation");
    fields.Visit(view->Grid, U"Grid");
    fields.Visit(view->GridWidth, U"GridWidth");
    fields.Visit(view->GridHeight, U"GridHeight");
    if (drawing == 0 && (direction == Orthographic || direction == Perspective))
        view->Type.Edit() = Types::Custom;
    else if (drawing == 1 || drawing == 2)
        view->Type.Edit() = drawing == 1 ? Types::Plot : Types::Live;

    // Children that yield no camera are passed over. Exactly one camera is required: a second one
    // is an error, and so is none at all.
    for (const auto& child : element.GetChildren()) {
        auto camera = Base::Camera::DeserializeBlockTree(context, *child, project);
        if (!camera)
            continue;
        if (view->Camera)
            context.SetError();
        view->TakeCamera(std::move(camera));
    }
    if (!view->Camera)
        context.SetError();
    // This has to come before the directions, which use the camera without asking whether it
    // exists.
    if (context.HasFailed())
        return nullptr;
    // Applied last, because it turns the camera that was just read. The other two directions leave
    // it as it was stored.
    if (direction == Top)
        view->Camera->SetTopView();
    else if (direction == Front)
        view->Camera->SetFrontView();
    else if (direction == Side)
        view->Camera->SetSideView();
    return view;
}

}  // namespace Model::Base
