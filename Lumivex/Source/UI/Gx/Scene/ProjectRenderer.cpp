/*
 * Keeps the render state of a project in step with its document and draws it into the passes of
 * the views. Changes and new frames mostly just set or clear marks; Prepare reads these and does
 * the outstanding work in a fixed order: instances and layer set, bodies, lights, indirect light.
 * Each stage uses what the one before it has left, such as the shadow casters and LED panels of
 * the bodies. The draw methods prepare nothing themselves, so Prepare has to come first.
 */
#include "UI/Gx/Scene/ProjectRenderer.h"

#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/ReflectionPlane.h"
#include "Model/Base/Scenery/Smoke.h"
#include "Model/Base/Views/SimulatorView.h"
#include "Model/RealTime/RealTimeManager.h"
#include "UI/Gx/Bodies/BodyRenderer.h"
#include "UI/Gx/Bodies/MaterialCache.h"
#include "UI/Gx/Device/Renderer.h"
#include "UI/Gx/Lights/EnvironmentLighting.h"
#include "UI/Gx/Lights/FillLightingRenderer.h"
#include "UI/Gx/Lights/LightPasses.h"
#include "UI/Gx/Overlays/OverlayRenderer.h"
#include "UI/Gx/Scene/ReferenceGrid.h"
#include "UI/Gx/Scene/RenderView.h"
#include "UI/Gx/Scene/SynchronizationVisitor.h"

namespace UI::Gx {

using Model::Base::DocumentNode;
using Model::Base::NodeType;
using Model::Base::Project;
using Model::Base::PropertyChange;
using Model::Base::SimulatorView;
using Model::RealTime::RealTimeManager;

ProjectRenderer& ProjectRenderer::Get(Project& project, Renderer& renderer,
                                      RenderResources& resources) {
    if (DocumentNodeExtension* existing = project.FindExtension(ExtensionKind::projectRenderer))
        return static_cast<ProjectRenderer&>(*existing);
    // Not a leak: the constructor attaches the object to the project, and OnNodeRemoved deletes
    // it. Later calls find it there and ignore their renderer and resources.
    return *new ProjectRenderer(project, renderer, resources);
}

// Members are built in the order of their declaration, which must keep each cache before those
// that are given a reference to it. The body renderer receives this object while the members after
// it do not exist yet.
ProjectRenderer::ProjectRenderer(Project& project, Renderer& renderer, RenderResources& resources)
    : DocumentNodeExtension(ExtensionKind::projectRenderer),
      project(project),
      renderer(renderer),
      resources(resources),
      textureCache(std::make_unique<TextureCache>(renderer, "Shared Texture Cache")),
      materialCache(std::make_unique<MaterialCache>(renderer, *textureCache)),
      bodyRenderer(std::make_unique<BodyRenderer>(renderer, resources, *materialCache, *this)),
      environmentLighting(std::make_unique<EnvironmentLighting>(resources)),
      fillLighting(std::make_unique<FillLightingRenderer>(resources)),
      lightSources(std::make_unique<LightSources>(resources, *textureCache)),
      grid(std::make_unique<ReferenceGrid>(resources)),
      overlays(std::make_unique<OverlayRenderer>(project, resources)) {
    project.AddExtension(*this);
    if (RealTimeManager* manager = RealTimeManager::GetInstance())
        manager->AddRenderer(this);
}

ProjectRenderer::~ProjectRenderer() {
    // The manager holds a plain pointer, which must not outlive the object.
    if (RealTimeManager* manager = RealTimeManager::GetInstance())
        manager->RemoveRenderer(this);
}

void ProjectRenderer::OnNodeRemoved(DocumentNode&) {
    // Nothing may touch a member after this, and references from Get end here.
    delete this;
}

void ProjectRenderer::OnChildPropertyChanged(DocumentNode& child, PropertyChange change) {
    // A pick or a still may come before the next frame begins.
    areBodiesPrepared = false;
    areLightsPrepared = false;
    overlays->OnChange(child, change);
    // Marks add up until the next Synchronize; a later change of another kind must not clear them.
    needsSynchronization |= change.id == DocumentNode::attachmentChanged;
    isLayerSetStale |=
        child.GetType() == NodeType::SimulatorView || child.GetType() == NodeType::FilterSet;
}

void ProjectRenderer::BeginRealTimeFrame(bool) {
    areBodiesPrepared = false;
    areLightsPrepared = false;
}

void ProjectRenderer::EndRealTimeFrame() {
    textureCache->Update();
}

void ProjectRenderer::Prepare(bool live) {
    Synchronize();
    // A view that is not live leaves the light mark alone. After a pick has prepared the bodies,
    // the first live view thus prepares them once more, now with animation, and then the lights; a
    // second live view finds both done. The marks are set before the work, so a change that clears
    // them meanwhile is not lost.
    const bool updatesLights = live && !areLightsPrepared.exchange(true);
    // The exchange stands first because it must run in either case; behind updatesLights it would
    // be skipped, and the next view would repeat the work.
    if (!areBodiesPrepared.exchange(true) || updatesLights)
        PrepareBodies(live);
    if (updatesLights) {
        PrepareLights();
        PrepareIndirectLight();
    }
}

void ProjectRenderer::Synchronize() {
    bodyRenderer->DestroyRetiredInstances();
    // Runs in every Prepare, but walks the project only after an attachment has changed. The mark
    // is cleared before the walk, so that one set during it leads to another walk next time.
    if (std::exchange(needsSynchronization, false)) {
        SynchronizationVisitor visitor(*this);
        project.Accept(visitor, true);
    }
    if (std::exchange(isLayerSetStale, false))
        UpdateActiveLayerSet();
}

void ProjectRenderer::UpdateActiveLayerSet() {
    activeLayerSet = nullptr;
    for (const SimulatorView* view : project.SimulatorViews) {
        // The first lit view that has a layer set decides: with sets of null, A and B the result
        // is A. Without any it stays null, which restricts nothing.
        const bool isLit =
            view->GetModelSpace() == Model::Base::ModelSpace::Live && view->HasSolidFaces();
        if (isLit && !activeLayerSet)
            activeLayerSet = view->LayerSet.Get();
    }
    bodyRenderer->SetActiveLayerSet(activeLayerSet);
}

void ProjectRenderer::PrepareBodies(bool live) {
    CommandBuffer& uploads = renderer.AcquireCommandBuffer();
    RenderCommandEncoder encoder(uploads, {});
    const bool haveCastersChanged = bodyRenderer->Update(encoder);
    // Animate must stay on the left of the ||, or the animation would stand still whenever casters
    // have changed. The recheck is requested here because PrepareLights, which follows in a live
    // Prepare, updates the light sources.
    if ((live && bodyRenderer->Animate(encoder, RealTimeManager::GetTimeOrZero() / 1000.0)) ||
        haveCastersChanged)
        lightSources->RequestShadowRecheck();
    uploads.Submit();
}

void ProjectRenderer::PrepareLights() {
    lightSources->Update(bodyRenderer->GetShadowCasters(), activeLayerSet);
}

void ProjectRenderer::PrepareIndirectLight() {
    CommandBuffer& commands = renderer.AcquireCommandBuffer();
    environmentLighting->Update(commands);
    // The fill is collected anew each time, from light sources that PrepareLights has just updated
    // and from the panels, and must be complete before its Update records commands.
    fillLighting->Clear();
    lightSources->AddToFill(*fillLighting);
    for (const BodyRenderInstance* panel : bodyRenderer->GetLedPanels())
        fillLighting->AddPanel(*panel);
    fillLighting->Update(commands);
    commands.Submit();
}

void ProjectRenderer::DrawViewGeometry(RenderCommandEncoder& encoder, const RenderView& view) {
    bodyRenderer->Draw(encoder, view);
    // The apertures of the lights belong to no body, so the emissive pass adds them here, between
    // bodies and overlays.
    if (view.passKind == PassKind::Emissive)
        LightPasses(*lightSources, resources, encoder).DrawApertureEmissive();
    overlays->Draw(encoder, view);
}

void ProjectRenderer::DrawGrid(RenderCommandEncoder& encoder, const RenderView& view) {
    grid->Draw(encoder, view);
}

}  // namespace UI::Gx
