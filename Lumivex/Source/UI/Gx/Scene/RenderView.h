#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "Core/Types/Color.h"
#include "Core/Types/Composite/Vector2i.h"
#include "Core/Types/Frustum.h"
#include "Core/Types/Uuid.h"
#include "Model/Base/Objects/Object.h"
#include "UI/Gx/Device/RenderCommandEncoder.h"
#include "UI/Gx/Resources/PrimitiveRenderer.h"
#include "UI/Gx/Scene/RenderOptions.h"

namespace Application {
class Configuration;
}
namespace Model::Base {
class Camera;
class SimulatorView;
}  // namespace Model::Base

namespace UI::Gx {

struct PickList;
struct RenderCamera;

// What the scene's renderers are asked to draw.
enum class PassKind {
    GBuffer,
    GBufferEmissive,  // bodies that also give light
    PointPick,
    RectanglePick,
    DepthPick,
    PlotAdjustment,  // pale, where objects stood before they were moved on the plot
    Plan,
    PlanTransparent,
    SelectionOverlay,  // over a lit picture
    Emissive,
    TransparentDepth,
    Billboards,
    Heatmap,
};

enum class RenderPurpose {
    Display,
    HdrImage,    // the light of the scene as it is, without a tone curve and overlays
    Reflection,  // the mirrored scene, for a reflection plane
};

enum class FocusPlaneDisplay { Off, Grid, Solid, Heatmap };

// How a plan shows an object. All colours are opaque.
struct ObjectColors {
    Core::Types::Color pen, fill, text;
    float weight = 0.75f;                      // of lines, in points
    std::optional<Core::Types::Color> accent;  // while highlighted or selected
};

// Top, front and section by the camera of an orthographic view.
Model::Base::ViewClass ClassifySimulatorView(const Model::Base::SimulatorView& view);

// One rendering of one view: where it lands, how the scene is seen, what is shown and which pass is
// under way. Made on the stack for a frame or a pick, with the project held for reading:
//
//   RenderView view({0, 0, width, height}, configuration);
//   view.SetFromSimulatorView(node);
//   viewport.Render(output, view, camera, options);     which changes the view as it goes
struct RenderView {
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using Vector3f = Core::Types::Composite::Vector3f;
    using Rectangle = Platform::Graphics::Rectangle;

    // What decides whether an object is drawn, for renderers that keep it at hand.
    struct ObjectState {
        const Model::Base::Object* object = nullptr;
        const Model::Base::Layer* layer = nullptr;
        bool hidden = false;  // in the view's scene
        bool marked = false;
        bool selected = false;  // counts only while the selection is shown
    };

    RenderView(const Rectangle& rectangle, const Application::Configuration& configuration,
               OutputColorMode outputColorMode = OutputColorMode::Standard, float scaleFactor = 1);

    void SetFromSimulatorView(const Model::Base::SimulatorView& view);
    void SetFilterSet(const Model::Base::FilterSet& filterSet);
    // The matrices, the frustum and the view plane, by the view's class.
    void SetCamera(const RenderCamera& camera);
    void SetViewMatrix(const Matrix4f& matrix);  // and the frustum

    bool IsLive() const { return modelSpace == Model::Base::ModelSpace::Live; }
    bool IsLit() const {  // light needs a perspective
        return IsLive() && solidFaces && viewClass == Model::Base::ViewClass::Perspective;
    }
    bool IsAxisAligned() const;  // from the top, the front or the side
    bool IsPicking() const;      // at a point or in a rectangle
    SelectionPass GetSelectionPass() const;
    bool IsReflection() const { return purpose == RenderPurpose::Reflection; }
    Core::Types::Composite::Vector2i GetPixelSize() const {
        return {pixelRectangle.width, pixelRectangle.height};
    }
    Matrix4f GetViewProjection() const { return transform.view * transform.projection; }
    // From logical pixels, counted from the top left corner, to clip space. Leaves z as it is.
    Matrix4f GetPixelProjection() const;

    // In logical pixels from the top left corner, and the depth. None behind the eye.
    std::optional<Vector3f> ProjectPoint(const Matrix4f& toClipSpace, const Vector3f& point) const;
    // About as many logical pixels as `factor` metres take at a point of the world.
    std::optional<float> GetProjectedSize(const Matrix4f& toClipSpace, const Vector3f& point,
                                          float factor) const;

    bool IsObjectVisible(const Model::Base::Object& object) const;
    bool IsVisibleByState(const ObjectState& state) const;
    ObjectColors GetObjectColors(const Model::Base::Object* object, bool selected, bool highlighted,
                                 const Model::Base::Layer* layer) const;

    const Application::Configuration* configuration;  // has the colours; never null

    // Where it lands
    Rectangle logicalRectangle;
    Rectangle pixelRectangle;
    float scaleFactor;  // pixels of the device for a logical one
    float horizontalScale = 1;
    float resolutionScale = 1;  // of lines and texts in stills: their height / 1080
    static constexpr float pointsToPixels = 96.0f / 72;
    float scaledPointsToPixels;

    // How it is encoded
    OutputColorMode outputColorMode;
    RenderPurpose purpose = RenderPurpose::Display;
    bool hdrOutput = false;         // the output holds floats
    float midGreyLuminance = 7.5f;  // cd/m² of the display
    float peakLuminance = 100;
    float outputScale = 1;  // what the peak is written as, with hdrOutput
    bool multisampling = true;
    RenderOptions options;
    float volumetricQuality = 1;  // the level of adaptive quality in this frame

    // How the scene is seen
    Model::Base::ViewClass viewClass = Model::Base::ViewClass::Perspective;
    Model::Base::ModelSpace modelSpace = Model::Base::ModelSpace::Screen;
    bool solidFaces = false;
    ViewTransform transform;   // mirrored while a reflection is drawn
    Matrix4f frameViewMatrix;  // never mirrored
    Core::Types::Frustum frustum;
    float orthographicDepth = 0;  // metres from depth 0 to 1
    struct {
        Vector3f position, direction, up;
        float width = 0, height = 0;  // metres, in orthographic views
    } viewPlane;
    uint32_t timeStamp;  // milliseconds, for what moves by itself

    // What is shown
    bool selectionShown = true;
    bool gridShown = false, gridAxesShown = false;
    float gridWidth = 1, gridHeight = 1;
    bool fixtureInformationShown = false;
    bool widgetsShown = true;
    bool hiddenObjectsShown = false;
    bool projectInformationShown = false;
    bool statisticsShown = false, compactStatisticsShown = false, warningsShown = false;
    bool laserFlicker = true;
    bool hideMarkedObjects = false;
    const Model::Base::Camera* camera = nullptr;
    const Model::Base::Scene* scene = nullptr;  // null for the current one
    const Model::Plots::PlotStyle* plotStyle = nullptr;
    Core::Types::Uuid filterIdentifier;
    std::vector<bool> layerFilter, universeFilter;  // by their index; empty for all

    // What the user is doing
    bool focusing = false;
    bool allFocusPlanesShown = false;  // else only the selected ones
    FocusPlaneDisplay focusPlaneDisplay = FocusPlaneDisplay::Off;
    bool materialMappingShown = false;
    struct MappingRectangle {
        float left, top, right, bottom;  // from 0 to 1 over the picture
    };
    std::optional<MappingRectangle> mappingRegion;
    const Model::Base::Object* draftedObject = nullptr;  // its bodies are not drawn
    // A move that is being dragged, and what follows it
    struct {
        Matrix4f transform;
        bool selected = false, marked = false, inPlotAdjustmentPass = false;
    } preview;

    // The pass under way
    PassKind passKind = PassKind::Plan;
    bool transparencyPresent = false;
    const Model::Base::Object* reflectionPlane = nullptr;  // while its reflection is drawn
    uint8_t reflectionIndex = 0;                           // its mark in the stencil, from 1 on
    PickList* pickList = nullptr;
    bool includeUnselectable = false;

private:
    // The slope is that of the picture's upper edge, seen from the camera.
    void SetPerspectiveCamera(const RenderCamera& camera, float slope, float aspect);
    void SetOrthographicCamera(const RenderCamera& camera, float slope, float aspect);
};

}  // namespace UI::Gx
