// The vertex work of bodies that are drawn without their material.
#ifndef SURFACES_PLAIN_VERTEX
#define SURFACES_PLAIN_VERTEX

#include "Common/Lumivex.glsl"

layout(location = POSITION) in vec3 position;

invariant gl_Position;

// Gives the point in the world.
vec3 EmitPosition() {
    const vec3 inWorld = (objectTransform * vec4(position, 1)).xyz;
    gl_Position = views[0].projection * (views[0].view * vec4(inWorld, 1));
    return inWorld;
}

#endif
