/*
 * Builds full-screen passes that copy, shrink, blur and enlarge pictures which may fill only the
 * upper left part of their textures. Each function turns the sizes of its regions into a few
 * shader parameters, picks a program and hands both to DrawFullScreenPass. The parameters carry a
 * scale between the regions and, for most passes, a limit that marks the last filled texel, so
 * that stale texels outside the region can be kept out.
 */
#include "UI/Gx/Viewport/ScreenPasses.h"

#include "UI/Gx/Resources/FullScreenPass.h"
#include "UI/Gx/Resources/GaussianBlur.h"
#include "UI/Gx/Resources/RenderResources.h"
#include "UI/Gx/Shaders.h"

namespace UI::Gx {

using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector2i;

namespace {

// The casts keep the fraction: 3 to 2 gives 1.5, where whole numbers would give 1. Neither side of
// b may be zero.
Vector2f GetRatio(Vector2i a, Vector2i b) {
    return {float(a.x) / b.x, float(a.y) / b.y};
}

// The size of the whole texture, not of the part a frame has filled. The texture must not be null.
Vector2i GetSize(const TextureHandle& texture) {
    const auto& description = texture->device->GetDescription();
    return {int32_t(description.width), int32_t(description.height)};
}

// Two questions decide the program: how texels are chosen, and whether a colour copy is written
// beside the depth. The choice of First does not look at isHalf, so its caller has to ensure that
// the sizes halve.
const ShaderProgram& ChooseDownsampling(DepthChoice choice, bool isHalf, bool copies) {
    if (choice == DepthChoice::First)
        return copies ? Shaders::DepthBufferDownsamplingCopyPointFS
                      : Shaders::DepthBufferDownsamplingPointFS;
    if (isHalf)
        return copies ? Shaders::DepthBufferDownsamplingCopy2xFS
                      : Shaders::DepthBufferDownsampling2xFS;
    return copies ? Shaders::DepthBufferDownsamplingCopyFS : Shaders::DepthBufferDownsamplingFS;
}

}  // namespace

RegionMapping::RegionMapping(const Region& source) {
    const Vector2i size = GetSize(source.texture);
    scaling = GetRatio(source.size, size);
    clamp = {(source.size.x - 0.5f) / size.x, (source.size.y - 0.5f) / size.y};
}

// Also divides by the filled share of the destination. If source and destination are each half
// filled, the scaling is 0.5 / 0.5 = 1, and the point halfway across the destination texture meets
// the point halfway across the source. The clamp depends on the source alone and stays as it was.
RegionMapping::RegionMapping(const Region& source, const Region& destination)
    : RegionMapping(source) {
    const Vector2f filled = GetRatio(destination.size, GetSize(destination.texture));
    scaling = {scaling.x / filled.x, scaling.y / filled.y};
}

void CopyScaled(CommandBuffer& commands, RenderResources& resources, const Region& source,
                const Region& destination, CopyMode mode) {
    DrawFullScreenPass(commands, resources,
                       {.program = resources.GetProgram(Shaders::BilinearScalingFS),
                        .inputs = {source.texture},
                        .target = destination.texture,
                        .region = destination.size,
                        .parameters = AsParameters(RegionMapping(source, destination)),
                        .additive = mode == CopyMode::Add});
}

// Gives the pass no region, and therefore uses the mapping that does not divide by a filled share.
void CopyScaled(CommandBuffer& commands, RenderResources& resources, const Region& source,
                const TextureHandle& wholeDestination) {
    DrawFullScreenPass(commands, resources,
                       {.program = resources.GetProgram(Shaders::BilinearScalingFS),
                        .inputs = {source.texture},
                        .target = wholeDestination,
                        .parameters = AsParameters(RegionMapping(source))});
}

// Has a depth target and no colour target, so the program's result goes into the depth buffer.
void CopyDepth(CommandBuffer& commands, RenderResources& resources, const Region& source,
               const TextureHandle& wholeDestination) {
    DrawFullScreenPass(commands, resources,
                       {.program = resources.GetProgram(Shaders::BilinearDepthInterpolationFS),
                        .inputs = {source.texture},
                        .depthTarget = wholeDestination,
                        .parameters = AsParameters(RegionMapping(source))});
}

// Shrinks depth and, if there is a readable copy, fills that in the same pass as its colour
// target.
void DownsampleDepth(CommandBuffer& commands, RenderResources& resources, const Region& source,
                     const Region& destination, const TextureHandle& readableCopy,
                     DepthChoice choice) {
    const Vector2i doubled = destination.size + destination.size;
    // The 2x programs are chosen only if both sides are exactly double. A source 1921 wide against
    // a destination of 960 takes the general program.
    const ShaderProgram& program =
        ChooseDownsampling(choice, source.size == doubled, bool(readableCopy));
    // The parameter is measured against twice the destination: 1 at exactly half size, and 2 when
    // 1920 texels shrink to 480.
    DrawFullScreenPass(commands, resources,
                       {.program = resources.GetProgram(program),
                        .inputs = {source.texture},
                        .target = readableCopy,
                        .depthTarget = destination.texture,
                        .region = destination.size,
                        .parameters = AsParameters(GetRatio(source.size, doubled))});
}

// Splits the blur into a pass along x and one along y, which takes far fewer reads than a square
// kernel. The scratch texture has to be another one than the picture, at least as large as its
// region, and loses its content.
void BlurBilateral(CommandBuffer& commands, RenderResources& resources, const ViewTransform& view,
                   const Region& picture, const TextureHandle& depth,
                   const TextureHandle& scratch) {
    constexpr int32_t radius = 3;  // whose last texel is too faint to be worth its read
    const GaussianKernel kernel = ComputeGaussianKernel(radius);
    // Points at the middle of the kernel, so that index 0 is the centre and 1 and 2 are its
    // neighbours on one side.
    const float* const weights = &kernel.weights[radius];
    const auto blur = [&](Vector2i direction, const TextureHandle& from, const TextureHandle& to) {
        // Weights are sent relative to the centre, which then counts as 1: a centre of 0.4 and a
        // neighbour of 0.2 give 0.5. The last texel, 959 by 539 for a region of 960 by 540, marks
        // where the filled part ends.
        const struct {
            Vector2i direction, lastTexel;
            Vector2f weights;
        } parameters{direction, picture.size - Vector2i{1, 1},
                     Vector2f{weights[1], weights[2]} / weights[0]};
        DrawFullScreenPass(commands, resources,
                           {.program = resources.GetProgram(Shaders::BilateralBlurFS),
                            .inputs = {from, depth},
                            .target = to,
                            .region = picture.size,
                            .parameters = AsParameters(parameters),
                            .view = &view});
    };
    // The order of the two passes brings the result back into the picture; the second reads what
    // the first has written.
    blur({1, 0}, picture.texture, scratch);
    blur({0, 1}, scratch, picture.texture);
}

// The scaling compares the two regions in texels and leaves the texture sizes out, unlike
// RegionMapping. From 480 to 960 it is 0.5, so texel 100 of the destination falls at 50 in the
// source.
void UpsampleBilateral(CommandBuffer& commands, RenderResources& resources,
                       const ViewTransform& view, const Region& source, const Region& destination,
                       const TextureHandle& destinationDepth) {
    const struct {
        Vector2f scaling;
        Vector2i lastTexel;
    } parameters{GetRatio(source.size, destination.size), source.size - Vector2i{1, 1}};
    // The 2x program requires an exact doubling on both axes; an odd destination, such as 961 from
    // 480, takes the general one.
    const bool isDouble = destination.size == source.size + source.size;
    DrawFullScreenPass(commands, resources,
                       {.program = resources.GetProgram(isDouble ? Shaders::BilateralUpsampling2xFS
                                                                 : Shaders::BilateralUpsamplingFS),
                        .inputs = {source.texture, destinationDepth},
                        .target = destination.texture,
                        .region = destination.size,
                        .parameters = AsParameters(parameters),
                        .view = &view,
                        .additive = true});
}

}  // namespace UI::Gx
