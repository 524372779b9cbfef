#pragma once

#include <cstdint>

#include "Core/Types/Composite/Vector2f.h"
#include "Core/Types/Composite/Vector2i.h"
#include "UI/Gx/Device/RenderCommandEncoder.h"

// Copies between the targets of a view, each one full-screen pass.
namespace UI::Gx {

class RenderResources;

// The upper left part of a texture that a frame has filled
struct Region {
    Region(const TextureHandle& texture, Core::Types::Composite::Vector2i size)
        : texture(texture), size(size) {}

    TextureHandle texture;
    Core::Types::Composite::Vector2i size;
};

// How a pass that fills one region reads another, as Screen/Region.glsl has it.
struct RegionMapping {
    RegionMapping(const Region& source, const Region& destination);
    explicit RegionMapping(const Region& source);  // for a destination that is filled whole

    Core::Types::Composite::Vector2f scaling, clamp;
};

enum class CopyMode { Replace, Add };

// With a linear filter
void CopyScaled(CommandBuffer& commands, RenderResources& resources, const Region& source,
                const Region& destination, CopyMode mode = CopyMode::Replace);
void CopyScaled(CommandBuffer& commands, RenderResources& resources, const Region& source,
                const TextureHandle& wholeDestination);
// Takes the farthest where several texels meet.
void CopyDepth(CommandBuffer& commands, RenderResources& resources, const Region& source,
               const TextureHandle& wholeDestination);

enum class DepthChoice {
    First,     // of four texels; for half the size only
    Extremes,  // the nearest and the farthest by turns
};
// To half the size or less. The readable copy may be null.
void DownsampleDepth(CommandBuffer& commands, RenderResources& resources, const Region& source,
                     const Region& destination, const TextureHandle& readableCopy,
                     DepthChoice choice = DepthChoice::Extremes);

// Blurs a picture in place, but not across the edges of its depth, and leaves that in its alpha.
void BlurBilateral(CommandBuffer& commands, RenderResources& resources, const ViewTransform& view,
                   const Region& picture, const TextureHandle& depth, const TextureHandle& scratch);
// Adds such a picture to a larger one, by the depth of both, so that edges stay sharp.
void UpsampleBilateral(CommandBuffer& commands, RenderResources& resources,
                       const ViewTransform& view, const Region& source, const Region& destination,
                       const TextureHandle& destinationDepth);

}  // namespace UI::Gx
