#version 460
#extension GL_GOOGLE_include_directive : require
#include "Lights/FillEmitter.glsl"

uniform sampler2DArray t6_s0;

void main() {
    const vec3 mean = textureLod(t6_s0, vec3(0.5, 0.5, slice), textureQueryLevels(t6_s0) - 1).rgb;
    color = vec4(LimitLight(factor * mean), 0);
}
