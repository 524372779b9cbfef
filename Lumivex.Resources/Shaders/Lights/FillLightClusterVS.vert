// A strip of four vertices without any data, over the texel of one beam's or panel's cluster.
#include "Common/Lumivex.glsl"

layout(location = 0) flat out vec3 factor;
layout(location = 1) flat out uint slice;
layout(location = 2) flat out vec2 region;
layout(location = 3) flat out float regionSize;

const float clusterCount = 16;

uint GetWord(uint index) { return GetUserData(8, index); }
float GetFloat(uint index) { return uintBitsToFloat(GetWord(index)); }

void main() {
    factor = vec3(GetFloat(0), GetFloat(1), GetFloat(2));
    slice = GetWord(4);
    region = vec2(GetFloat(5), GetFloat(6));
    regionSize = GetFloat(7);
    const vec2 corner = vec2((GetWord(3) + (gl_VertexID & 1)) / clusterCount, gl_VertexID >> 1);
    gl_Position = vec4(2 * corner - 1, 0, 1);
}
