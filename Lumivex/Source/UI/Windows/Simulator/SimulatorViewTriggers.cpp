/*
 * Turns changes in the project into as few updates of the view as possible. Fire translates each
 * trigger into a bit, Post collects the bits and schedules a single call, and Flush handles them
 * together. A full refresh of the selection is made only when NeedsRefresh finds a reason or the
 * camera's swing has changed; otherwise a redraw is enough. While a preview is active, much of
 * this is held back.
 */
#include "UI/Windows/Simulator/SimulatorViewTriggers.h"

#include "Application/Settings/Configuration.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Views/SimulatorView.h"
#include "UI/Windows/Simulator/SimulatorViewWindow.h"

namespace UI::Windows {

using Model::Base::ModelSpace;
using Model::Base::NodeType;
using Model::Base::Object;
using Model::Base::SimulatorView;
using Matches = std::vector<Model::Base::DocumentPropertiesTrigger::Match>;

namespace {

// Pairs the one node type with the identifier of each property: three properties give three
// matches.
template <typename... Properties>
Matches MatchAll(NodeType type, const Properties&... properties) {
    return {{type, properties.GetId()}...};
}

Matches MatchSettings(const SimulatorView& view) {
    Matches matches = MatchAll(
        NodeType::SimulatorView, view.Type, view.CustomTypeProjection, view.CustomTypeFaceStyle,
        view.CustomTypeModelSpace, view.LayerSet, view.PlotStyle, view.Widgets, view.HiddenObjects,
        view.ProjectInformation, view.FixtureInformation, view.SelectionNavigator,
        view.ViewNavigator, view.Grid, view.GridWidth, view.GridHeight);
    // The contents of filter sets and plot styles are nodes of their own, so the view's own
    // properties would not report a change in them.
    matches.push_back({NodeType::FilterSet, Model::Base::FilterSet::itemsId});
    matches.push_back({NodeType::PlotStyle, Model::Plots::PlotStyle::styleChanged});
    return matches;
}

Matches MatchCamera(const Model::Base::Camera& camera) {
    return MatchAll(NodeType::Camera, camera.Transformation, camera.VerticalFieldOfView,
                    camera.AspectRatio, camera.AspectRatioMasking, camera.BloomAmount,
                    camera.LaserFlickerEffect, camera.ExposureAdjustment, camera.AmbientLighting,
                    camera.FillLighting);
}

}  // namespace

SimulatorViewTriggers::SimulatorViewTriggers(SimulatorViewWindow& window)
    : window(window),
      showsPlot(window.view.GetModelSpace() == ModelSpace::Plot),
      settings(*this, MatchSettings(window.view)),
      camera(*this, MatchCamera(*window.view.Camera.Get())),
      drawing(*this, {{NodeType::Any, Object::drawingChanged}}),
      plotAppearance(*this, {{NodeType::Any, Object::plotAppearanceChanged}}),
      highlight(*this, {{NodeType::Any, Object::highlightedId}}),
      selection(*this, {{NodeType::Any, Object::selectedId},
                        {NodeType::Layer, Model::Base::Layer::lockedId}}) {
    // Attached only here, when all the triggers exist, because Fire tells them apart by address.
    for (Trigger* trigger : {&settings, &camera})
        trigger->Attach(window.view);
    for (Trigger* trigger : {&drawing, &plotAppearance, &highlight, &selection})
        trigger->Attach(window.project);
}

void SimulatorViewTriggers::Fire(Model::Base::DocumentTrigger& trigger, bool) {
    // Whoever drags asks for frames, and has the view refreshed at the end.
    const bool isDragging = window.services.coordinator.PreviewActive;
    // Settings and selection are posted even during a drag. Object changes are too, but Flush
    // decides about them. Changes of plot appearance are dropped unless the view shows a plot.
    if (&trigger == &settings)
        Post(Settings);
    else if (&trigger == &selection)
        Post(Selection);
    else if (&trigger == &drawing || (&trigger == &plotAppearance && showsPlot))
        Post(Objects);
    else if (&trigger == &camera && !isDragging)
        Post(Camera);
    else if (&trigger == &highlight && !isDragging)
        window.RequestRedraw();
}

void SimulatorViewTriggers::Post(Change change) {
    // Only the change that finds no bits waiting posts a call. If Selection is followed by Objects
    // before the flush, the second sees a value other than 0 and just adds its bit.
    if (waiting.fetch_or(change) == 0)
        window.PostCall([this] { Flush(); });
}

void SimulatorViewTriggers::Flush() {
    // Emptied before the work starts, so that a change arriving meanwhile posts a new call instead
    // of getting lost.
    uint32_t changes = waiting.exchange(0);
    // Objects alone leaves nothing after this and ends below; Objects with Selection goes on as
    // Selection.
    if (window.services.coordinator.PreviewActive && (changes & Objects)) {
        changes &= ~Objects;
        if (window.services.configuration.LiveUpdateTransformations.GetValue())
            window.RequestRedraw();
    }
    if (!changes)
        return;
    // Read before the stale swing is cleared, as the comparison below needs the state from before.
    const bool wasSwung = window.camera.IsSwungToSelection();
    window.camera.ClearStaleSwing();
    if (changes & Settings) {
        // Fire relies on this copy to filter plot appearance, so it has to follow the view's model
        // space.
        showsPlot = window.view.GetModelSpace() == ModelSpace::Plot;
        window.ApplyViewSettings();
    }
    // Only a new selection recentres the pivot and withdraws the insertion point; other changes
    // leave both alone.
    if (NeedsRefresh(changes) || wasSwung != window.camera.IsSwungToSelection())
        window.selection.RefreshSelectionState(changes & Selection, changes & Selection);
    window.RequestRedraw();
}

// A refresh walks the project, and what consoles move changes in every frame.
bool SimulatorViewTriggers::NeedsRefresh(uint32_t changes) const {
    if (changes & (Settings | Selection))
        return true;
    // Moved objects matter only to a visible frame. Without one, Objects leads to a mere redraw.
    const bool isBoxShown = window.selection.IsBoxShown();
    if ((changes & Objects) && isBoxShown)
        return true;
    // Turning an orthographic camera can change its alignment, on which handles such as Snap and
    // Rotate depend. Without a frame, the command states still need it if this view serves the
    // menu bar.
    return (changes & Camera) && window.view.IsOrthographic() &&
           (isBoxShown || window.ServesMenuBar());
}

}  // namespace UI::Windows
