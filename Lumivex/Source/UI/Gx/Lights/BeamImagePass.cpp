/*
 * Draws the cross-section of one beam into a square image that runs from -1 to 1. Draw picks one
 * source of light: the cells of the aperture, a video picture or the strokes of a laser frame.
 * DrawFrames then multiplies the slots and wheels onto it, so it has to come last. Blending is
 * state of the encoder that the quads rely on, so it must be set before them. Where a picture is
 * due but there is neither an image nor a laser frame, only the frames are drawn.
 */
#include "UI/Gx/Lights/BeamImagePass.h"

#include <algorithm>
#include <cmath>

#include "Model/Base/Fixtures/Rotations.h"
#include "Model/Base/Optics/LightBeam.h"
#include "UI/Gx/Lights/BeamArithmetic.h"
#include "UI/Gx/Lights/Keystone.h"
#include "UI/Gx/Lights/LaserBeams.h"
#include "UI/Gx/Lights/LaserStrokes.h"
#include "UI/Gx/Resources/RenderResources.h"
#include "UI/Gx/Resources/TextureCache.h"
#include "UI/Gx/Shaders.h"

namespace UI::Gx {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;
using Model::Base::Aperture;
using Model::Base::ApertureShape;
using Model::Base::BeamProfile;
using Model::Base::FrameState;
using Model::Base::Gobo;
using Model::Base::LightSourceKind;
using Model::Base::radiansPerDegree;
using Platform::Graphics::BlendFactor;
using Platform::Graphics::Primitive;

namespace {

// As Apertures/ApertureShapeFS.frag has it. Lengths are in half sizes of the cell.
struct ShapeParameters {
    // The default distance puts the edge far outside the cell, so a blade that is not set cuts
    // nothing. The unused float fills an entry up to 16 bytes; four of them and the four floats
    // below make the 80 that are asserted.
    struct Blade {
        Vector2f outwards;
        float distance = 1e6f;  // of its edge from the middle
        float unused = 0;
    };

    std::array<Blade, 4> blades;
    float bladeBlur = 0;
    float radius = 1e6f;  // of the lens or the iris
    float stripCount = 0, gapShare = 0;
};
static_assert(sizeof(ShapeParameters) == 80);

// The unit square, scaled and then moved.
Matrix4f Place(const Vector2f& halfSize, const Vector2f& centre) {
    // The offset stands in the last row, so points are row vectors and the left factor of a
    // product acts first.
    return {
        {{halfSize.x, 0, 0, 0}, {0, halfSize.y, 0, 0}, {0, 0, 1, 0}, {centre.x, centre.y, 0, 1}}};
}

// Dimensions are full sizes, hence the halves. The result is in the units of the cell, and
// DrawApertureCells scales it to the image.
Vector2f GetHalfSize(const Aperture& cell, ApertureShape shape) {
    switch (shape) {
        case ApertureShape::Circular:
            return {cell.DimA / 2, cell.DimA / 2};
        case ApertureShape::Rectangular:
            return {cell.DimA / 2, cell.DimB / 2};
        case ApertureShape::Annular:
            return {cell.DimB / 2, cell.DimB / 2};
        case ApertureShape::Tube:
            return {cell.DimA / 2, 1};
        default:
            return {1, 1};
    }
}

// They come in from above, the left, below and the right.
void SetBlades(ShapeParameters& shape, const BeamImageContent& content) {
    const auto& parameters = content.state.Parameters;
    for (size_t index = 0; index < shape.blades.size(); ++index) {
        const auto& [insertion, tilt] = parameters.Shutters[index];
        // Each blade is a quarter turn on from the last: without rotation or tilt, index 0 points
        // to (0, 1), index 1 at -90 degrees to (-1, 0), then come (0, -1) and (1, 0).
        const float angle = (parameters.ShutterRotation + tilt - 90.0f * index) * radiansPerDegree;
        // An insertion of 0.25 leaves the edge at 0.75 from the middle, and 1 brings it to the
        // middle. A blade that is fully out keeps its far default.
        if (insertion > 0)
            shape.blades[index] = {{std::sin(angle), std::cos(angle)}, 1 - insertion};
    }
    const float coneAngle = parameters.GetZoomedAngle(
        content.state.Photometry ? &BeamProfile::TailAngle : &BeamProfile::CutoffAngle);
    shape.bladeBlur = GetKindScale(content.beam.ApertureType, coneAngle);
}

// Where the image is projected, the gaps would show as stripes on the stage.
void SetStrips(ShapeParameters& shape, const Aperture& cell, const Model::Base::LightBeam& beam) {
    const float pitch = cell.DimC, gap = cell.DimD;
    if (beam.ApertureType == Model::Base::ApertureType::LedPanel && IsLookedAt(beam.Kind) &&
        pitch > 0) {
        // A cell 500 wide with a pitch of 10 and a gap of 2 has 50 strips, each with a dark share
        // of 0.2. The test above keeps a pitch of zero out of the division.
        shape.stripCount = std::round(cell.DimA / pitch);
        shape.gapShare = gap / pitch;
    }
}

}  // namespace

BeamImagePass::BeamImagePass(RenderCommandEncoder& encoder, RenderResources& resources,
                             TextureCache& textures, const BeamImageContent& content, uint32_t size)
    : encoder(encoder),
      resources(resources),
      textures(textures),
      content(content),
      parameters(content.state.Parameters),
      size(size) {}

void BeamImagePass::Draw(const Core::Types::Ref<VertexLayout>& laserLayout) {
    if (!ShowsPictures(content.beam.Kind)) {
        encoder.SetAdditiveBlending();
        DrawApertureCells();
    } else if (content.state.Image)
        DrawVideoImage();
    else if (content.state.LaserFrame)
        DrawLaserImage(laserLayout);
    DrawFrames();
}

void BeamImagePass::SetMultiplyingBlend() {
    // The result is source times destination: 0.5 drawn over 0.8 leaves 0.4. Black stays black,
    // and pixels that no quad covers keep their value.
    encoder.SetBlendState(BlendFactor::DestinationColor, BlendFactor::DestinationAlpha,
                          BlendFactor::Zero, BlendFactor::Zero);
}

// The block must be laid out as the fragment program reads it. Blending is not touched here, so
// the same quad can add light or mask it.
template <typename Block>
void BeamImagePass::DrawQuad(const ShaderProgram& program, const Matrix4f& placement,
                             const Block& block) {
    encoder.bound.vertexProgram = resources.GetProgram(Shaders::ApertureQuadVS);
    encoder.bound.fragmentProgram = resources.GetProgram(program);
    encoder.bound.fragmentParameters3 = encoder.WriteParameters(block);
    encoder.bound.objectTransform = placement;
    encoder.Draw(Primitive::TriangleStrip, 4);
}

// The caller sets the blending: additive where the cells are the light itself, multiplying where
// they mask the picture of a video panel.
void BeamImagePass::DrawApertureCells() {
    const Model::Base::LightBeam& beam = content.beam;
    const ApertureShape outline = GetApertureShape(beam.ApertureType);
    ShapeParameters shape;
    // An iris of 0.25 leaves a radius of 0.75. Other outlines without an iris keep the huge
    // default and are not cut round.
    if (outline == ApertureShape::Circular || outline == ApertureShape::Annular ||
        parameters.Iris > 0)
        shape.radius = 1 - parameters.Iris;
    if (outline != ApertureShape::Annular && !content.state.ExternalShutters)
        SetBlades(shape, content);

    // The extent of the beam becomes the image's width of 2: with an extent of 200, a cell centred
    // at 50 lands at 0.5.
    const float scale = 2 / beam.Extent;
    for (const Aperture& cell : beam.Cells) {
        SetStrips(shape, cell, beam);
        const Vector2f centre{cell.Center.x, -cell.Center.y};
        DrawQuad(Shaders::ApertureShapeFS,
                 Place(GetHalfSize(cell, outline) * scale, centre * scale), shape);
    }
    encoder.ResetState();
}

void BeamImagePass::DrawVideoImage() {
    const Model::Base::LightBeam& beam = content.beam;
    const bool isPanel = beam.Kind == LightSourceKind::VideoPanel;
    const PictureCorners corners =
        isPanel ? GetPanelCorners(parameters.Media,
                                  Vector2f{beam.ExtentWidth, beam.ExtentHeight} / beam.Extent)
                : GetProjectedCorners(parameters.Media, beam.VideoAspect);
    const auto weights = GetProjectiveWeights(corners);
    const auto& image = content.state.Image;
    const TextureHandle texture = textures.RequestStreamingTexture(
        encoder, image->identifier, content.state.ImageSequence, image, "Video Image");
    // Corners without projective weights and a texture that is not to be had both leave the
    // picture out. Nothing is bound yet, so there is nothing to reset.
    if (!weights || !texture)
        return;
    std::array<std::array<float, 4>, 4> block;
    // The fourth float stays 0 and fills each corner up to 16 bytes.
    for (size_t index = 0; index < block.size(); ++index)
        block[index] = {corners[index].x, corners[index].y, (*weights)[index]};
    encoder.bound.vertexProgram = resources.GetProgram(Shaders::ApertureVideoTextureVS);
    encoder.bound.fragmentProgram = resources.GetProgram(Shaders::ApertureVideoTextureFS);
    encoder.bound.vertexParameters6 = encoder.WriteParameters(block);
    encoder.bound.textures[0] = texture;
    encoder.Draw(Primitive::TriangleStrip, 4);
    if (isPanel) {
        // The picture must be there first, as the cells now multiply it and so cut it to their
        // outline and strips.
        SetMultiplyingBlend();
        DrawApertureCells();
    }
    encoder.ResetState();
}

void BeamImagePass::DrawLaserImage(const Core::Types::Ref<VertexLayout>& layout) {
    const float texel = 2.0f / size;
    // The image is 2 wide, so this leaves one texel free on each side; at a size of 512 the
    // strokes end at about 0.996.
    const float inside = 1 - texel;  // the border stays black
    // The floor keeps the division for the stroke width below from zero.
    const float angle = std::max(parameters.GetZoomedAngle(&BeamProfile::CutoffAngle), 0.1f);
    // The whole angle spans 2 units of the image, so a beam that takes up a hundredth of the angle
    // is drawn 0.02 wide, before it shrinks with the border.
    std::vector<uint8_t> vertices = BuildLaserStrokes(
        *content.state.LaserFrame,
        {.scale = Vector2f{parameters.Media.XScale, parameters.Media.YScale} * inside,
         .width = 2 * inside * laserBeamWidth / (angle * radiansPerDegree),
         .texel = texel});
    // Counted before the vertices are moved into the encoder.
    const auto count = static_cast<uint32_t>(vertices.size() / sizeof(LaserVertex));
    if (count == 0)
        return;
    // Strokes that cross add their light.
    encoder.SetAdditiveBlending();
    encoder.SetImmediateVertices(std::move(vertices), layout);
    encoder.bound.vertexProgram = resources.GetProgram(Shaders::ApertureColorVS);
    encoder.bound.fragmentProgram = resources.GetProgram(Shaders::ApertureVertexColorFS);
    encoder.Draw(Primitive::Triangles, count);
    encoder.ResetState();
}

void BeamImagePass::DrawFrames() {
    SetMultiplyingBlend();
    for (const FrameState& frame : parameters.SlotFrames)
        DrawFrame(frame, 0, parameters.SlotFramesAngle);
    for (const auto& wheel : parameters.Wheels) {
        // A quad is 2 wide, so the two slots lie edge to edge and leave no part of the image
        // unmasked. At a blend of 0.25 the first is centred at -0.5 and ends at 0.5, where the
        // next begins, centred at 1.5.
        DrawFrame(wheel.Slot, -2 * wheel.Blend, wheel.Rotation);
        // At a blend of 0 the next slot would lie from 1 to 3, wholly outside the image.
        if (wheel.Blend > 0)
            DrawFrame(wheel.NextSlot, 2 - 2 * wheel.Blend, wheel.Rotation);
        // An animation disc is not shifted with the blend; it changes over to the next slot at one
        // half.
        DrawAnimation(wheel.Blend < 0.5f ? wheel.Slot : wheel.NextSlot, wheel.Insertion,
                      wheel.Approach, wheel.Rotation);
    }
}

// Frames of other kinds draw nothing, which under multiplying blend lets all light through.
// Animation discs are left to DrawAnimation.
void BeamImagePass::DrawFrame(const FrameState& frame, float shift, float angle) {
    const Matrix4f placement = Place({1, 1}, {shift, 0});
    if (frame.Kind == FrameState::Kinds::Filter) {
        DrawQuad(Shaders::ApertureColorFS, placement, frame.FilterColor);
    } else if (frame.Kind == FrameState::Kinds::Gobo && frame.GoboType == Gobo::Types::Image) {
        const float fieldRadius = parameters.GetZoomedAngleRatio(content.state.Photometry);
        // With a surround of 0, what lies outside the picture blocks the light.
        DrawGoboImage(frame, placement, angle, fieldRadius, 0);
    }
}

// A disc much larger than the beam, which swings in from the side. `approach` turns that side.
void BeamImagePass::DrawAnimation(const FrameState& frame, float insertion, float approach,
                                  float angle) {
    if (frame.Kind != FrameState::Kinds::Gobo || frame.GoboType != Gobo::Types::Animation ||
        insertion <= 0)
        return;
    // A factor of 0.5 gives a radius of 4; the floor limits it to 200.
    const float radius = 2 / std::max(frame.ImageFactor, 0.01f);
    Matrix4f turn;
    turn.SetRotation({0, 0, 1}, approach * radiansPerDegree);
    // The right edge of the disc lies at 2 * insertion - 1: just outside at 0, in the middle at
    // 0.5, and at the far side at 1. The turn acts after the placement and so swings the whole
    // disc around the middle of the beam. A surround of 1 keeps the corners of its quad from
    // darkening the image.
    DrawGoboImage(frame, Place({radius, radius}, {2 * insertion - 1 - radius, 0}) * turn, angle, 1,
                  1);
}

// The picture fills `radius` of the square; `surround` is what the rest lets through.
void BeamImagePass::DrawGoboImage(const FrameState& frame, const Matrix4f& placement, float angle,
                                  float radius, float surround) {
    // Without a texture the quad is left out, so the frame lets all light through instead of
    // blocking it.
    encoder.bound.textures[0] =
        frame.Image ? textures.RequestImageTexture(encoder, *frame.Image, true, "Gobo") : nullptr;
    if (encoder.bound.textures[0])
        DrawQuad(Shaders::ApertureTextureFS, placement,
                 std::array{angle * radiansPerDegree, std::max(radius, 0.001f), surround});
}

}  // namespace UI::Gx
