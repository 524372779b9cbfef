// Six vertices without any data for each map of the atlas: over its cell there, or over its place in
// the array. ShadowMapRenderer.h tells where that is.
#if defined INTO_LAYERS
#extension GL_ARB_shader_viewport_layer_array : require
#endif
#include "Common/Lumivex.glsl"
#include "Shadows/ShadowCell.glsl"

struct ShadowCell {
    ivec2 first;
    int map, blurRadius;
    float near, start, farDistance, blurVariance;
};

layout(CONSTANTS(6)) uniform ShadowCellBuffer {
    int mapSize, atlasSize;
    int columns;  // of maps in a layer of the array
    bool isCube;
    ShadowCell cells[64];
};

void main() {
    const vec2 corners[] = {{0, 0}, {1, 0}, {1, 1}, {1, 1}, {0, 1}, {0, 0}};
    const ShadowCell cell = cells[gl_VertexID / 6];
    vec2 place = corners[gl_VertexID % 6];
    atlasTexel = cell.first + place * mapSize;
    slope = isCube ? 2 * place - 1 : vec2(0);
    cellBounds = ivec4(cell.first, cell.first + mapSize - 1);
    distances = vec3(cell.near, cell.start, cell.farDistance);
    blurRadius = cell.blurRadius;
    blurFalloff = exp(-0.5 / cell.blurVariance);
#if defined INTO_ATLAS
    place = atlasTexel / atlasSize;
#else
    place = (place + vec2(cell.map % columns, cell.map / columns % columns)) / columns;
#if defined INTO_LAYERS
    gl_Layer = cell.map / (columns * columns);
#endif
#endif
    gl_Position = vec4(2 * place.x - 1, 1 - 2 * place.y, 0, 1);
}
