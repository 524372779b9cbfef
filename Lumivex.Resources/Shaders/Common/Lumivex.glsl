// What all shaders of the program share: where things are bound. README.md has the whole map.
#ifndef COMMON_LUMIVEX
#define COMMON_LUMIVEX

#if defined VERTEX
// layout(location = POSITION) in vec3 position;
#define POSITION 0
#define NORMAL 1
#define TANGENT 2
#define BITANGENT 3
#define TEXCOORD 4
#define COLOR 5
#define BLENDINDICES 6  // uvec4
#define BLENDWEIGHT 7
#define POSITION1 8
#define TEXCOORD1 9
#define BLENDINDICES1 10
#define BLENDWEIGHT1 11

// Takes the object's points to the world: objectTransform * vec4(position, 1).
layout(location = 12) in mat4 objectTransform;
#endif

// layout(CONSTANTS(3)) uniform ParameterBuffer { ... };
#define CONSTANTS(slot) std140, binding = slot

// Matrices arrive so that they stand on the left of a point.
struct View {
    mat4 view;
    mat4 projection;
    mat4 inverseProjection;
    vec4 cameraPosition;
    vec2 distances;  // near and far, or what the pass gave instead
    vec2 viewportSize;
    vec2 viewportScale;  // share of the target that the viewport covers
    uint frame;
    uint unused;
};
layout(CONSTANTS(0)) uniform ViewBuffer { View views[6]; };

#if defined VERTEX
// The words that the pass gave with this draw; `count` is how many it gives with each.
layout(std430, binding = 0) readonly buffer UserDataBuffer { uint userData[]; };

uint GetUserData(uint count, uint index) {
    return userData[(gl_BaseInstanceARB + gl_InstanceID) * count + index];
}
#endif

#endif
