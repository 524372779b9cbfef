#version 460
#extension GL_GOOGLE_include_directive : require
// Each facet throws a copy of the image, with its share of the light.
#include "Common/Lumivex.glsl"

layout(location = 0) in vec2 texCoord;
layout(location = 0) out vec4 color;

layout(CONSTANTS(3)) uniform ParameterBuffer {
    uint count;
    vec4 facets[72];  // the middle of the copy, and its size
};

uniform sampler2D t6_s5;

void main() {
    vec3 sum = vec3(0);
    for (uint index = 0; index < count; ++index) {
        const vec3 facet = facets[index].xyz;
        sum += textureLod(t6_s5, (texCoord - facet.xy) / facet.z + 0.5, -log2(facet.z)).rgb;
    }
    color = vec4(sum / count, 1);
}
