/*
 * Keeps the lists of objects and layouts behind a project's overlays, and draws those that the
 * pass of a view asks for. OnChange only sets two marks; the next Draw that has something to do
 * rebuilds what they name in Update, and then fills primitive buffers and renders them. Drawing
 * thus relies on OnChange having been told of changes to the project, as the lists hold plain
 * pointers to its objects.
 */
#include "UI/Gx/Overlays/OverlayRenderer.h"

#include "Model/Base/Lighting/LightingFixture.h"
#include "Model/Base/Objects/As.h"
#include "Model/Base/Objects/ProjectVisitor.h"
#include "Model/Base/Project/Project.h"
#include "UI/Gx/Overlays/BillboardRenderer.h"

namespace UI::Gx {

using Model::Base::DocumentNode;
using Model::Base::LightingFixture;
using Model::Base::NodeType;
using Model::Base::Object;
using Model::Base::ProjectVisitor;
using Model::Base::PropertyChange;

namespace {

// All but what changes many times a second while a show runs or the user looks around
bool MayChangeLayouts(const DocumentNode& node, PropertyChange change) {
    const NodeType type = node.GetType();
    // One match by node type or by change is enough to leave the layouts alone. Whatever is not
    // listed rebuilds them, so a new property that changes often should be added here.
    return type != NodeType::DmxUniverse && type != NodeType::Camera &&
           type != NodeType::LightingFixturePart && change.id != Object::motionChanged &&
           change.id != Object::lightChanged && change.id != LightingFixture::posesChanged &&
           change.id != Object::motionId && change.id != Object::highlightedId;
}

// What each lamp of a show brings: its labels, which only plots have, and itself.
bool BelongsToLamp(const Object* object) {
    return object->Kind == Model::Base::ObjectKind::Annotation || As<LightingFixture>(object);
}

// Appends to the caller's vector without clearing it, and owns none of the objects.
struct ObjectCollector : ProjectVisitor {
    explicit ObjectCollector(std::vector<Object*>& objects)
        : ProjectVisitor(Model::Base::VisitorFilter::All, Scope::Annotations), objects(objects) {}
    void VisitObject(Object& object) override { objects.push_back(&object); }

    std::vector<Object*>& objects;
};

}  // namespace

OverlayRenderer::OverlayRenderer(Model::Base::Project& project, RenderResources& resources)
    : project(project),
      resources(resources),
      primitives(resources, PrimitiveRenderer::Flavour::Scene) {}

void OverlayRenderer::OnChange(const DocumentNode& node, PropertyChange change) {
    // Tested apart from the layouts, so attaching a camera, which MayChangeLayouts ignores, still
    // renews the lists. Marks add up until Update clears them.
    areObjectsStale |= change.id == DocumentNode::attachmentChanged;
    areLayoutsStale |= MayChangeLayouts(node, change);
}

void OverlayRenderer::Draw(RenderCommandEncoder& encoder, const RenderView& view) {
    const bool isPlotPass =
        view.passKind == PassKind::Plan || view.passKind == PassKind::PlotAdjustment;
    const bool isBillboardPass = view.passKind == PassKind::Billboards;
    if (!isPlotPass && !isBillboardPass && !view.IsPicking())
        return;
    Update();
    const OverlayPass pass(view, resources);
    // A pick outside the plot and billboard passes does both parts, the flat overlays before the
    // billboards.
    if (!isBillboardPass)
        DrawPlot(encoder, pass);
    if (!isPlotPass)
        DrawBillboards(encoder, pass);
}

void OverlayRenderer::Update() {
    // Must come before the layouts, since a new list makes those stale too: they are built from
    // its pointers.
    if (std::exchange(areObjectsStale, false)) {
        objects.clear();
        ObjectCollector collector(objects);
        project.Accept(collector, true);
        objectsButLamps = objects;
        std::erase_if(objectsButLamps, BelongsToLamp);
        areLayoutsStale = true;
    }
    if (std::exchange(areLayoutsStale, false)) {
        symbols.Reset(objects);
        annotations.Reset(objects);
    }
}

void OverlayRenderer::DrawPlot(RenderCommandEncoder& encoder, const OverlayPass& pass) {
    // Wide lines serve plots alone; a pick uses the thin buffer.
    Support::PrimitiveBuffer& buffer = pass.IsPlot() && !pass.view.IsPicking() ? wide : thin;
    symbols.Draw(pass, buffer);
    // Rendered before the annotations are added, so that these come after the symbols and not
    // mixed with them by colour.
    Flush(encoder, pass.view, buffer);
    annotations.Draw(pass, buffer);
    Flush(encoder, pass.view, buffer);
}

void OverlayRenderer::DrawBillboards(RenderCommandEncoder& encoder, const OverlayPass& pass) {
    // Same choice as for plots: picks go into the thin buffer.
    Support::PrimitiveBuffer& screen = pass.view.IsPicking() ? thin : wide;
    BillboardRenderer billboards(pass, outlines, screen);
    // A show has thousands of lamps, and few views have anything to say about them.
    const bool mayShowLamps = pass.view.fixtureInformationShown ||
                              pass.view.modelSpace == Model::Base::ModelSpace::Screen;
    for (Object* object : mayShowLamps ? objects : objectsButLamps)
        billboards.Draw(*object);
    Flush(encoder, pass.view, outlines);
    // Outlines are in the world and need the view's matrices, so they are flushed first. Icons and
    // texts are already in pixels. The view's matrices are put back afterwards for whoever draws
    // next.
    encoder.SetViewTransform({.projection = pass.view.GetPixelProjection()});
    Flush(encoder, pass.view, screen);
    encoder.SetViewTransform(pass.view.transform);
}

void OverlayRenderer::Flush(RenderCommandEncoder& encoder, const RenderView& view,
                            Support::PrimitiveBuffer& buffer) {
    primitives.Render(encoder, buffer, view.outputColorMode, view.GetSelectionPass());
}

}  // namespace UI::Gx
