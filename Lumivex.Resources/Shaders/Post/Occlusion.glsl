// What the two programs of ambient occlusion share. They work at half the size, in view space.
#include "Common/Depth.glsl"
#include "Common/GBuffer.glsl"

layout(location = 0) out vec4 occlusion;  // the share of soft light that arrives

layout(CONSTANTS(3)) uniform ParameterBuffer {
    ivec2 inputSize;  // of the part of the textures that is in use
    ivec2 direction;  // of the blur
};

uniform sampler2D t6;  // depth
uniform sampler2D t7;  // normals

ivec2 KeepInside(ivec2 texel) { return clamp(texel, ivec2(0), inputSize - 1); }

// A texel stands for the upper left of its four pixels.
vec3 GetPosition(ivec2 texel) {
    const vec2 clip = ((texel + 0.25) / inputSize * 2 - 1) * vec2(1, -1);
    const vec2 slope = clip / vec2(views[0].projection[0][0], views[0].projection[1][1]);
    return vec3(slope, -1) * GetViewDistance(texelFetch(t6, texel, 0).r);
}

vec3 GetNormal(ivec2 texel) {
    return mat3(views[0].view) * DecodeNormal(texelFetch(t7, texel, 0).xy);
}
