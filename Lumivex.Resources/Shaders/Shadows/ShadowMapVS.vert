#version 460
#extension GL_GOOGLE_include_directive : require
#include "Common/Lumivex.glsl"

layout(location = POSITION) in vec3 position;
#if defined USE_JOINTS_0
#include "Surfaces/Skinning.glsl"
layout(location = BLENDINDICES) in uvec4 joints;
layout(location = BLENDWEIGHT) in vec4 weights;
#endif

// The length of xyz is the distance that counts: from a beam's lens along its axis, or from the
// centre of a cube. w is the greatest.
layout(location = 0) out vec4 fromLight;

void main() {
    vec4 point = vec4(position, 1);
#if defined USE_JOINTS_0
    point = GetSkinMatrix(joints, weights) * point;
#endif
    const vec4 seen = views[0].view * (objectTransform * point);
    const vec2 distances = views[0].distances;
#if defined SHADOW_CUBE
    fromLight = vec4(seen.xyz, distances.y);
#else
    fromLight = vec4(0, 0, seen.z + distances.x, distances.y - distances.x);
#endif
    gl_Position = views[0].projection * seen;
}
