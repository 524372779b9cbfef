// Six vertices without any data for each tile of the view. Those that no light of the group reaches
// are left out.
#include "Lights/Clusters.glsl"

void main() {
    const ivec2 corners[] = {{0, 0}, {1, 0}, {1, 1}, {1, 1}, {0, 1}, {0, 0}};
    const int index = gl_VertexID / 6;
    const ivec2 tile = ivec2(index % tileCount.x, index / tileCount.x);
    const uvec2 range = GetLightRange(tile, sliceCount);
    const ivec2 corner = range.x < range.y ? corners[gl_VertexID % 6] : ivec2(0);
    gl_Position = vec4(2 * vec2(tile + corner) / tileCount - 1, 0, 1);
}
