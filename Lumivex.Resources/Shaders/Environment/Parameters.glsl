#ifndef ENVIRONMENT_PARAMETERS
#define ENVIRONMENT_PARAMETERS
#include "Common/Lumivex.glsl"

layout(CONSTANTS(3)) uniform EnvironmentBuffer {
    vec2 environmentTurn;        // cosine and sine, about y
    float environmentLuminance;  // cd/m² of a texel of 1
    float environmentLevel;      // that the box shows; for lighting, that of roughness 1
};

// From the world into the panorama's maps.
vec3 ToEnvironment(vec3 v) {
    const vec2 turn = environmentTurn;
    return vec3(turn.x * v.x - turn.y * v.z, v.y, turn.y * v.x + turn.x * v.z);
}

#endif
