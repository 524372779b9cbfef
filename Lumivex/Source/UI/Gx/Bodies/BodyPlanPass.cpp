/*
 * Draws bodies in plain colours, as faces, outlines or both, for plans, plots and the selection
 * overlay. The constructor picks the programs for the whole pass; DrawInstance then filters and
 * places each body, gets its style and chooses a way to draw it, all of which end in DrawFaces and
 * DrawSegments. Colour and line width are remembered between bodies and sent to the encoder only
 * when they change. Code that alters the bound state for one step restores it, since the next step
 * relies on it.
 */
#include "UI/Gx/Bodies/BodyPlanPass.h"

#include <algorithm>

#include "Model/Base/Bodies/Material.h"
#include "Model/Base/Bodies/MaterialProperty.h"
#include "Model/Base/Scenery/RasterImage.h"
#include "UI/Gx/Bodies/BodyRenderInstance.h"
#include "UI/Gx/Bodies/MaterialCache.h"
#include "UI/Gx/Resources/RenderResources.h"
#include "UI/Gx/Scene/RenderView.h"
#include "UI/Gx/Shaders.h"

namespace UI::Gx {

using Core::Types::Composite::Matrix4f;
using Model::Base::ObjectKind;

namespace {

constexpr Core::Types::Color white{255, 255, 255, 255}, halfWhite{255, 255, 255, 128};

}  // namespace

BodyPlanPass::BodyPlanPass(RenderCommandEncoder& encoder, const RenderView& view,
                           RenderResources& resources, TextureCache& textures)
    : BodyDrawScope(encoder, view, resources, textures),
      isPlot(view.modelSpace == Model::Base::ModelSpace::Plot),
      isOverlay(view.passKind == PassKind::SelectionOverlay) {
    fillVertex =
        resources.GetProgram(isPlot ? Shaders::ViewportColorVS : Shaders::ViewportUnlitColorVS);
    fillFragment =
        resources.GetProgram(isPlot ? Shaders::ViewportColorFS : Shaders::ViewportUnlitColorFS);
    // Plots and the overlay draw segments as quads with a width; the other views use thin lines,
    // which need only the plain colour programs.
    const bool isWide = isPlot || isOverlay;
    lineVertex = isWide ? resources.GetProgram(Shaders::ViewportColorLineVS, {false})
                        : resources.GetProgram(Shaders::ViewportColorVS);
    lineFragment =
        resources.GetProgram(isWide ? Shaders::ViewportColorLineFS : Shaders::ViewportColorFS);
    if (view.passKind == PassKind::PlanTransparent)
        encoder.SetAlphaBlending();
}

// Place comes last in the condition because it writes to the bound state, which is wasted on a
// body that is skipped anyway. Transparent bodies are left out of the Plan pass only.
void BodyPlanPass::DrawInstance(const BodyRenderInstance& instance) {
    if (instance.IsParticles() || (view.passKind == PassKind::Plan && instance.IsTransparent()) ||
        !instance.IsVisible(view) || !Place(instance))
        return;
    const Style style = GetStyle(instance);
    // The overlay outlines the mesh of the body itself, while the other two ask for the plan mesh,
    // which may be a different one.
    if (isOverlay)
        DrawWireframe(*instance.mesh, style);
    else if (isPlot)
        DrawPlot(instance, style);
    else
        DrawScreen(instance, style);

    if (!isOverlay && instance.description.object->Kind == ObjectKind::RasterImage)
        DrawImageQuad(instance);
    if (view.materialMappingShown && instance.description.isMappable && instance.IsSelected(view))
        DrawMaterialMapping(instance);
}

BodyPlanPass::Style BodyPlanPass::GetStyle(const BodyRenderInstance& instance) const {
    ObjectColors colors = view.GetObjectColors(instance.description.object, instance.isSelected,
                                               instance.isHighlighted, instance.layer);
    if (view.passKind == PassKind::PlanTransparent && instance.material) {
        const float opacity = 1 - instance.material->description.transparency;
        // A transparency of 0.25 gives 0.75 × 255 = 191 after truncation. The clamp keeps values
        // outside 0 to 1 from overflowing the byte. An accent colour keeps its own alpha.
        colors.pen.alpha = colors.fill.alpha = uint8_t(std::fmin(std::fmax(opacity, 0), 1) * 255);
    }
    return {colors.accent.value_or(colors.pen), colors.fill,
            colors.weight * view.scaledPointsToPixels, colors.accent.has_value()};
}

// Behind wins over solid faces. A body with mode Edges gets faces only when the view asks for
// solid ones.
void BodyPlanPass::DrawPlot(const BodyRenderInstance& instance, const Style& style) {
    const OutlineMode mode = instance.description.outlineMode;
    if (mode == OutlineMode::Behind)
        DrawOutlineBehind(instance.GetPlanMesh(), style);
    else if (mode == OutlineMode::Filled || view.solidFaces)
        DrawFilledWithOutline(instance.GetPlanMesh(), style);
    else
        DrawWireframe(instance.GetPlanMesh(), style);
}

void BodyPlanPass::DrawScreen(const BodyRenderInstance& instance, const Style& style) {
    const BodyMesh& mesh = instance.GetPlanMesh();
    // A raster image gets just its frame here, as its picture follows in DrawImageQuad.
    if (!view.solidFaces || instance.description.object->Kind == ObjectKind::RasterImage) {
        DrawWireframe(mesh, style);
    } else if (style.isAccented) {
        DrawFilledWithOutline(mesh, style);
    } else {
        DrawFaces(mesh, style.fill, behindEdges);  // also behind those that others have on it
        DrawSegments(mesh.lines, style.fill, style.width);
    }
}

// The faces go first and step back a little, so that edges lying in them aren't hidden. Edges also
// pass at equal depth; the free lines are drawn with the usual test again.
void BodyPlanPass::DrawFilledWithOutline(const BodyMesh& mesh, const Style& style) {
    DrawFaces(mesh, style.fill, behindEdges);
    bound.depthCompare = DepthCompare::LessOrEqual;
    DrawSegments(mesh.edges, style.line, style.width);
    bound.depthCompare = DepthCompare::Less;
    DrawSegments(mesh.lines, style.line, style.width);
}

// The faces cover the inner half of each edge.
void BodyPlanPass::DrawOutlineBehind(const BodyMesh& mesh, const Style& style) {
    // Twice the width, as half will be covered: for a line of 3 pixels, 6 are drawn and the outer
    // 3 remain. The faces must therefore come after the edges, and pass at equal depth.
    DrawSegments(mesh.edges, style.line, 2 * style.width);
    bound.depthCompare = DepthCompare::LessOrEqual;
    // Also over what parts of a lamp barely reach out of each other
    DrawFaces(mesh, style.fill, {-style.width, -0.02f});
    bound.depthCompare = DepthCompare::Less;
    DrawSegments(mesh.lines, style.line, style.width);
}

void BodyPlanPass::DrawWireframe(const BodyMesh& mesh, const Style& style) {
    DrawSegments(mesh.edges, style.line, style.width);
    DrawSegments(mesh.lines, style.line, style.width);
}

// Does nothing until the material has a picture.
void BodyPlanPass::DrawImageQuad(const BodyRenderInstance& instance) {
    const TextureHandle picture = instance.material ? instance.material->GetPicture() : nullptr;
    if (!picture)
        return;
    const auto& image = static_cast<const Model::Base::RasterImage&>(*instance.description.object);
    // Set before the record is copied, so that restoring it leaves the colour that SetColor
    // remembers.
    SetColor(white);
    const DrawRecord before = bound;
    // Scales the shared quad to the image's size before the body's own transform applies. The
    // negative height turns it over along Z.
    bound.objectTransform.PreMultiply(Matrix4f::FromScale(image.Width, 1, -image.Height));
    bound.textures[0] = picture;
    encoder.SetAlphaBlending();
    if (view.solidFaces)
        SetPrograms(Shaders::ViewportUnlitTextureVS, Shaders::ViewportUnlitTextureFS);
    else
        SetPrograms(Shaders::UITextureVS, Shaders::UITextureFS);
    resources.quadXZ.Draw(encoder);
    bound = before;
}

void BodyPlanPass::DrawMaterialMapping(const BodyRenderInstance& instance) {
    const Model::Base::Material* material = instance.GetSlotMaterial();
    const TextureHandle picture = material ? instance.material->GetPicture() : nullptr;
    // A scale of zero has no inverse, which is needed below.
    if (!picture || instance.scale == 0)
        return;
    const DrawRecord before = bound;
    // The mapping is in metres, whatever the unit of the mesh.
    const float toMesh = 1 / instance.scale;
    // Applied from left to right: the quad grows to the material's size in metres, the user's
    // mapping moves it, and the last factor converts to the units of the mesh, ahead of the body's
    // transform. With a scale of 0.001, one metre becomes 1000 mesh units.
    bound.objectTransform.PreMultiply(
        Matrix4f::FromScale(material->Width, material->Height, 1) *
        instance.description.materialSlot->MappingTransformation.Get() *
        Matrix4f::FromScale(toMesh, toMesh, toMesh));
    bound.depthCompare = DepthCompare::LessOrEqual;
    if (!view.solidFaces) {
        // Goes past SetColor on purpose of the restore at the end: the remembered colour stays
        // that of the saved record.
        encoder.SetColorParameters(halfWhite, view.outputColorMode);
        encoder.SetAlphaBlending();
        bound.textures[0] = picture;
        SetPrograms(Shaders::UITextureVS, Shaders::UITextureFS);
        resources.quadXY.Draw(encoder);
    }
    if (view.mappingRegion) {
        const auto [left, top, right, bottom] = *view.mappingRegion;
        // The region counts downwards from the top, the mapping upwards. For left 0.25, top 0.2,
        // right 0.75 and bottom 0.6 the factors are 0.5 and -0.4 and the shift is 0.25 and 0.8, so
        // x from 0 to 1 lands on 0.25 to 0.75, and y on 0.8 to 0.4.
        bound.objectTransform.PreMultiply(Matrix4f::FromScale(right - left, top - bottom, 1) *
                                          Matrix4f::FromTranslation({left, 1 - top, 0}));
    }
    encoder.SetColorParameters(white, view.outputColorMode);
    SetPrograms(Shaders::LineStipplingVS, Shaders::LineStipplingFS);
    resources.materialMappingBox.Draw(encoder);
    bound = before;
}

void BodyPlanPass::DrawFaces(const BodyMesh& mesh, Color color, const Retreat& retreat) {
    if (!mesh.HasTriangles())
        return;
    SetColor(color);
    bound.vertexProgram = fillVertex;
    bound.fragmentProgram = fillFragment;
    const Matrix4f before = bound.objectTransform;
    // In a parallel view, a shift along the viewing direction changes only the depth. In
    // perspective it would also change the size of the body, so there the depth bias works alone.
    if (view.viewClass != Model::Base::ViewClass::Perspective)
        bound.objectTransform.SetTranslation(before.GetTranslation() +
                                             view.viewPlane.direction * retreat.metres);
    SetDepthBias(retreat.steps);
    mesh.Draw(encoder);
    // The bias is for faces only; left in place, it would shift the segments drawn next as well.
    SetDepthBias(0);
    bound.objectTransform = before;
}

// The width matters only for quads; thin lines ignore it.
void BodyPlanPass::DrawSegments(const BodyMesh::Segments& segments, Color color, float width) {
    if (!segments.count)
        return;
    SetColor(color);
    bound.vertexProgram = lineVertex;
    bound.fragmentProgram = lineFragment;
    if (!isPlot && !isOverlay)
        return segments.DrawThin(encoder);

    // Only the overlay bends its lines with the pose, and only if the mesh has joints for them and
    // Place has bound a skin. Otherwise the rigid program chosen above remains.
    if (isOverlay && segments.quadJoints && bound.vertexStorage)
        bound.vertexProgram = resources.GetProgram(Shaders::ViewportColorLineVS, {true});
    if (std::exchange(boundWidth, width) != width)
        encoder.SetScalarParameters(width);
    segments.DrawQuads(encoder);
}

// Compares the colour alone, which is enough because the output mode comes from the one view of
// this pass.
void BodyPlanPass::SetColor(Color color) {
    if (std::exchange(boundColor, color) != color)
        encoder.SetColorParameters(color, view.outputColorMode);
}

}  // namespace UI::Gx
