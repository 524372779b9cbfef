// Which lights may reach a pixel; UI/Gx/Device/LightClusters.h draws the table.
#ifndef LIGHTS_CLUSTERS
#define LIGHTS_CLUSTERS
#include "Common/Lumivex.glsl"

const ivec2 tileCount = ivec2(16, 8);
const int sliceCount = 24;

layout(std430, binding = 1) readonly buffer ClusterBuffer { uvec2 clusterRanges[]; };
layout(std430, binding = 2) readonly buffer IndexBuffer { uint lightIndexes[]; };

// The first of the light indexes of a slice of a tile, and the one behind the last.
uvec2 GetLightRange(ivec2 tile, int slice) {
    const uvec2 range = clusterRanges[(slice * tileCount.y + tile.y) * tileCount.x + tile.x];
    return uvec2(range.x, range.x + range.y);
}

#if defined PIXEL
ivec2 GetTile() {
    const vec2 share = gl_FragCoord.xy / views[0].viewportSize;
    return clamp(ivec2(vec2(share.x, 1 - share.y) * tileCount), ivec2(0), tileCount - 1);
}

uvec2 GetClusterLights(vec3 position) {
    const float depth = max(-(views[0].view * vec4(position, 1)).z, 0.1);
    return GetLightRange(GetTile(), min(int(sliceCount * log(depth / 0.1) / log(20000.0)), sliceCount - 1));
}

uvec2 GetTileLights() { return GetLightRange(GetTile(), sliceCount); }
#endif

#endif
