/*
 * Sets up one rendering of a view and answers the questions that renderers ask while drawing it.
 * SetFromSimulatorView has to come before SetCamera, because the view class chooses between the
 * two projections. SetCamera then derives the matrices, the view plane and the frustum. The
 * visibility and colour methods combine this state with the pass under way, so their answers
 * change when the pass kind does.
 */
#include "UI/Gx/Scene/RenderView.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "Application/Settings/Configuration.h"
#include "Core/Clock.h"
#include "Model/Base/Dmx/DmxUniverse.h"
#include "Model/Base/Lighting/LightingFixture.h"
#include "Model/Base/Objects/As.h"
#include "Model/Base/Optics/FrameList.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Views/SimulatorView.h"
#include "UI/Gx/Scene/RenderCamera.h"

namespace UI::Gx {

using Core::Types::Color;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Model::Base::Fixture;
using Model::Base::Layer;
using Model::Base::ModelSpace;
using Model::Base::Object;
using Model::Base::SimulatorView;
using Model::Base::ViewClass;

namespace {

constexpr Color black{0, 0, 0}, white{255, 255, 255};

// An empty filter lets everything through, but an index past the end of a filled one fails: with
// {true, false}, both 1 and 5 are left out.
bool Passes(const std::vector<bool>& filter, uint32_t index) {
    return filter.empty() || (index < filter.size() && filter[index]);
}

Color MakeOpaque(Color color) {
    color.alpha = 255;
    return color;
}

// A strength of 1 keeps the colour and 0 gives white. Black at 0.25 becomes 191 in each channel.
// The strength has to lie from 0 to 1 for the result to fit a byte.
Color FadeToWhite(Color color, float strength) {
    const auto fade = [strength](uint8_t value) {
        return uint8_t((1 - (1 - value / 255.0f) * strength) * 255 + 0.5f);
    };
    return {fade(color.red), fade(color.green), fade(color.blue)};
}

// Outside plots one screen colour serves for pen, fill and text, except that text without a layer
// is black on white. Only plots take a line weight from the layer; otherwise the default of
// ObjectColors stands.
ObjectColors GetLayerColors(const Layer* layer, ModelSpace space) {
    if (space != ModelSpace::Plot) {
        const Color color = layer ? MakeOpaque(layer->ScreenColor) : white;
        return {color, color, layer ? color : black};
    }
    if (!layer)
        return {black, white, black};
    return {MakeOpaque(layer->PaperColor), MakeOpaque(layer->PaperSolidColor),
            MakeOpaque(layer->PaperTextColor), layer->PaperWeight};
}

// For a fixture that plots show in the colour of its filters
std::optional<Color> GetFilterFill(const Fixture* fixture) {
    const auto* lamp = As<Model::Base::LightingFixture>(fixture);
    if (!lamp)
        return {};
    const Model::Base::FrameList& slots = *lamp->SlotFrames.Get();
    bool hasFilters = false;
    // One slot with a filter is enough. Without any, the caller keeps the fill of the layer.
    for (const auto* frame : slots.Frames)
        hasFilters |= bool(frame->Filter);
    if (!lamp->PlotSymbolColorByFilter || !hasFilters)
        return {};
    const Vector3f rgb =
        Color::XyzToSrgb(Core::Types::AcesColor::Ap1ToXyz(slots.GetCombinedFilterColor())) * 255;
    return Color{uint8_t(rgb.x + 0.5f), uint8_t(rgb.y + 0.5f), uint8_t(rgb.z + 0.5f)};
}

// A default matrix means that the object was not moved for that plot view. Perspective and freely
// turned orthographic views have no adjustment of their own.
bool HasPlotAdjustment(const Object& object, ViewClass view) {
    switch (view) {
        case ViewClass::Top:
            return object.PlotTopTransformation.Get() != Matrix4f();
        case ViewClass::Front:
            return object.PlotFrontTransformation.Get() != Matrix4f();
        case ViewClass::Section:
            return object.PlotSectionTransformation.Get() != Matrix4f();
        default:
            return false;
    }
}

}  // namespace

// An orthographic view that lines up with none of the three plot views stays plain Orthographic,
// and SetOrthographicCamera then follows the camera's own direction.
ViewClass ClassifySimulatorView(const SimulatorView& view) {
    using Model::Base::TransformationTarget;
    if (!view.IsOrthographic())
        return ViewClass::Perspective;
    const auto plot = view.GetAlignedPlotView();
    if (plot == TransformationTarget::PlotTop)
        return ViewClass::Top;
    if (plot == TransformationTarget::PlotFront)
        return ViewClass::Front;
    return plot == TransformationTarget::PlotSection ? ViewClass::Section : ViewClass::Orthographic;
}

// Keeps a pointer to the configuration, which must outlive the view. Pixel sizes are cut to whole
// numbers: a width of 101 at a scale of 1.5 gives 151. At that scale a point is 2 pixels. The time
// stamp wraps around after about 49 days.
RenderView::RenderView(const Rectangle& rectangle, const Application::Configuration& configuration,
                       OutputColorMode outputColorMode, float scaleFactor)
    : configuration(&configuration),
      logicalRectangle(rectangle),
      pixelRectangle{int32_t(rectangle.x * scaleFactor), int32_t(rectangle.y * scaleFactor),
                     int32_t(rectangle.width * scaleFactor),
                     int32_t(rectangle.height * scaleFactor)},
      scaleFactor(scaleFactor),
      scaledPointsToPixels(scaleFactor * pointsToPixels),
      outputColorMode(outputColorMode),
      timeStamp(uint32_t(Core::Clock::GetMilliseconds())) {}

void RenderView::SetFromSimulatorView(const SimulatorView& view) {
    viewClass = ClassifySimulatorView(view);
    modelSpace = view.GetModelSpace();
    solidFaces = view.HasSolidFaces();
    selectionShown = true;
    gridShown = gridAxesShown = view.Grid;
    gridWidth = view.GridWidth;
    gridHeight = view.GridHeight;
    // Relies on modelSpace having been set above.
    fixtureInformationShown = view.FixtureInformation && modelSpace != ModelSpace::Plot;
    widgetsShown = view.Widgets;
    hiddenObjectsShown = view.HiddenObjects;
    projectInformationShown = view.ProjectInformation;
    camera = view.Camera.Get();
    // Without a camera there is no flicker.
    laserFlicker = camera && camera->LaserFlickerEffect;
    plotStyle = view.PlotStyle.Get();
    // Without a layer set the filters stay as they were; in a new view they are empty and let
    // everything pass.
    if (view.LayerSet)
        SetFilterSet(*view.LayerSet.Get());
}

// Entries are appended in project order but looked up by Index in IsVisibleByState, so an object's
// Index must be its position in the project's list. Clearing first lets a second call replace the
// filters.
void RenderView::SetFilterSet(const Model::Base::FilterSet& filterSet) {
    filterIdentifier = filterSet.Identifier;
    const Model::Base::Project& project = *filterSet.GetProject();
    layerFilter.clear();
    for (const Layer* layer : project.Layers)
        layerFilter.push_back(filterSet.Contains(*layer));
    universeFilter.clear();
    for (const Model::Base::DmxUniverse* universe : project.DmxUniverses)
        universeFilter.push_back(filterSet.Contains(*universe));
}

// The view class must be set by now. An empty rectangle counts as square, which avoids a division
// by zero, and a field of view that is NaN ends up as 0.01 degrees.
void RenderView::SetCamera(const RenderCamera& camera) {
    const float aspect = logicalRectangle.width > 0 && logicalRectangle.height > 0
                             ? float(logicalRectangle.width) / logicalRectangle.height
                             : 1;
    // A file or a console may bring any angle.
    const float degrees = std::fmin(std::fmax(camera.verticalFieldOfView, 0.01f), 179);
    // Dividing by 360 rather than 180 takes half the angle: 90 degrees give a slope of 1.
    const float slope = std::tan(degrees * std::numbers::pi_v<float> / 360);
    if (viewClass == ViewClass::Perspective)
        SetPerspectiveCamera(camera, slope, aspect);
    else
        SetOrthographicCamera(camera, slope, aspect);
    // This copy stays as it is when SetViewMatrix later brings in another matrix, such as a
    // mirrored one.
    frameViewMatrix = transform.view;
    SetViewMatrix(frameViewMatrix);
}

void RenderView::SetPerspectiveCamera(const RenderCamera& camera, float slope, float aspect) {
    const float near = RenderCamera::nearDistance, far = camera.farDistance;
    orthographicDepth = far - near;
    // For row vectors, with w = -z. The third column maps the near distance to depth 0 and the far
    // distance to 1.
    transform = {.projection = {{{1 / (slope * aspect * horizontalScale), 0, 0, 0},
                                 {0, 1 / slope, 0, 0},
                                 {0, 0, far / (near - far), -1},
                                 {0, 0, near * far / (near - far), 0}}},
                 .nearDistance = near,
                 .farDistance = far};
    transform.view.SetLookAt(camera.position, camera.target, camera.up);
    // The direction is not normalized here, and the plane's width and height are left alone, as
    // they belong to orthographic views.
    viewPlane = {camera.position, camera.target - camera.position, camera.up};
}

// The eye stands far back, so that the target lies in the middle of the depth.
void RenderView::SetOrthographicCamera(const RenderCamera& camera, float slope, float aspect) {
    const Vector3f &from = camera.position, &to = camera.target;
    // The aligned views ignore the camera's direction. They take the two coordinates across the
    // view from the target, which centres it, and only the one along the view from the camera's
    // position.
    if (viewClass == ViewClass::Top)
        viewPlane = {{to.x, from.y, to.z}, {0, -1, 0}, {0, 0, -1}};
    else if (viewClass == ViewClass::Front)
        viewPlane = {{to.x, to.y, from.z}, {0, 0, -1}, {0, 1, 0}};
    else if (viewClass == ViewClass::Section)
        viewPlane = {{from.x, to.y, to.z}, {1, 0, 0}, {0, 1, 0}};
    else
        viewPlane = {from, camera.GetDirection(), camera.up};
    // Shows as much as a perspective camera would at the target's distance: 10 metres away with a
    // slope of 1, the height is 20. Moving the camera closer therefore zooms in.
    viewPlane.height = 2 * (to - from).GetLength() * slope;
    viewPlane.width = viewPlane.height * aspect;

    orthographicDepth = 3 * camera.farDistance;
    // Depth runs from 0 at the eye to 1 at orthographicDepth, linearly, and w stays 1.
    transform = {.projection = {{{2 / viewPlane.width, 0, 0, 0},
                                 {0, 2 / viewPlane.height, 0, 0},
                                 {0, 0, -1 / orthographicDepth, 0},
                                 {0, 0, 0, 1}}},
                 .farDistance = orthographicDepth};
    // Moved back afterwards: from that far away, rounding would shake the picture.
    transform.view.SetLookAt({}, viewPlane.direction, viewPlane.up);
    // Brings the target to the middle of the picture at half the depth. With a far distance of
    // 2000 the depth is 6000, so the target lands at {0, 0, -3000}, which projects to a depth of
    // 0.5.
    transform.view.SetTranslation(-transform.view.TransformVector(to) -
                                  Vector3f{0, 0, orthographicDepth / 2});
}

// Needs the projection to be set already. Assigning transform.view directly would leave the
// frustum of the former matrix behind.
void RenderView::SetViewMatrix(const Matrix4f& matrix) {
    transform.view = matrix;
    frustum = Core::Types::Frustum::FromMatrix(GetViewProjection());
}

bool RenderView::IsAxisAligned() const {
    return viewClass != ViewClass::Perspective && viewClass != ViewClass::Orthographic;
}

// DepthPick is left out, so objects on unselectable layers still count in that pass, although
// GetSelectionPass treats it as a point.
bool RenderView::IsPicking() const {
    return passKind == PassKind::PointPick || passKind == PassKind::RectanglePick;
}

SelectionPass RenderView::GetSelectionPass() const {
    if (passKind == PassKind::RectanglePick)
        return SelectionPass::Rectangle;
    return passKind == PassKind::PointPick || passKind == PassKind::DepthPick ? SelectionPass::Point
                                                                              : SelectionPass::None;
}

// The y axis is flipped, as pixels count downwards. In a view 800 wide, x = 0 becomes -1 and x =
// 800 becomes 1. The lower limit of 1 avoids dividing by an empty size.
Matrix4f RenderView::GetPixelProjection() const {
    return {{{2.0f / std::max(logicalRectangle.width, 1), 0, 0, 0},
             {0, -2.0f / std::max(logicalRectangle.height, 1), 0, 0},
             {0, 0, 1, 0},
             {-1, 1, 0, 1}}};
}

std::optional<Vector3f> RenderView::ProjectPoint(const Matrix4f& toClipSpace,
                                                 const Vector3f& point) const {
    const auto& m = toClipSpace.m;
    const float w = m[0][3] * point.x + m[1][3] * point.y + m[2][3] * point.z + m[3][3];
    // Rejects points behind the eye or level with it, where the division would mirror them or
    // fail, and NaN as well.
    if (!(w > 0))
        return {};
    const Vector3f clip = toClipSpace.TransformPoint(point) / w;
    return Vector3f{(clip.x + 1) / 2 * logicalRectangle.width,
                    (1 - clip.y) / 2 * logicalRectangle.height, clip.z};
}

// Projects two points 0.099 metres apart and multiplies by 10, hence about a metre. Where a metre
// takes 100 pixels, a factor of 1 gives 99. There is no result if either point is behind the eye.
std::optional<float> RenderView::GetProjectedSize(const Matrix4f& toClipSpace,
                                                  const Vector3f& point, float factor) const {
    const auto& m = transform.view.m;
    // The first column of the view matrix is the view's x axis in the world, so the two points lie
    // side by side in the picture.
    const Vector3f aside = Vector3f{m[0][0], m[1][0], m[2][0]} * 0.0495f;
    const auto left = ProjectPoint(toClipSpace, point - aside);
    const auto right = ProjectPoint(toClipSpace, point + aside);
    if (!left || !right)
        return {};
    return (*right - *left).GetLength() * factor * 10;
}

bool RenderView::IsObjectVisible(const Object& object) const {
    return IsVisibleByState({.object = &object,
                             .layer = object.Layer.Get(),
                             .hidden = object.IsHidden(scene),
                             .marked = object.Marked,
                             .selected = object.Selected});
}

bool RenderView::IsVisibleByState(const ObjectState& state) const {
    if ((state.hidden && !hiddenObjectsShown) || (state.marked && hideMarkedObjects))
        return false;
    // Objects without a layer pass any layer filter. Unselectable layers matter only while
    // picking.
    if (state.layer && (!Passes(layerFilter, state.layer->Index) ||
                        (IsPicking() && !includeUnselectable && state.layer->Unselectable)))
        return false;
    // Without a universe filter the cast is skipped. With one, only fixtures are tested.
    if (const Fixture* fixture = universeFilter.empty() ? nullptr : As<Fixture>(state.object)) {
        if (!fixture->TestPatchedUniverses([this](const Model::Base::DmxUniverse& universe) {
                return Passes(universeFilter, universe.Index);
            }))
            return false;
    }
    // With the selection not shown, nothing counts as selected, so the plot adjustment and overlay
    // passes below draw nothing.
    const bool selected = state.selected && selectionShown;
    if (passKind == PassKind::PlotAdjustment)
        return selected && state.object && HasPlotAdjustment(*state.object, viewClass);
    return passKind != PassKind::SelectionOverlay || selected;
}

ObjectColors RenderView::GetObjectColors(const Object* object, bool selected, bool highlighted,
                                         const Layer* layer) const {
    ObjectColors colors = GetLayerColors(layer, modelSpace);
    if (passKind == PassKind::PlotAdjustment) {
        const float strength = configuration->PlotTransformationShadowStrength.GetValue();
        for (Color* color : {&colors.pen, &colors.fill, &colors.text})
            *color = FadeToWhite(*color, strength);
    } else if (selectionShown && (highlighted || selected)) {
        // Highlighting wins over selection when an object has both.
        const auto& setting =
            highlighted ? configuration->HighlightColor : configuration->SelectionColor;
        colors.accent = MakeOpaque(Color::FromArgb(setting.GetValue()));
    }
    if (modelSpace == ModelSpace::Plot)
        colors.fill = GetFilterFill(As<Fixture>(object)).value_or(colors.fill);
    return colors;
}

}  // namespace UI::Gx
