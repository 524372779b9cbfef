// Each facet throws a copy of the image and of the profile, with its share of the light.
#include "Common/Lumivex.glsl"

layout(location = 0) in vec2 texCoord;
layout(location = 0) out vec4 color;

layout(CONSTANTS(3)) uniform ParameterBuffer {
    uint count;
    bool hasProfile;
    vec4 facets[72];  // the middle of the copy, and its size
};

uniform sampler2D t6_s5;
uniform sampler2D t7_s5;  // the root of the profile

void main() {
    vec3 sum = vec3(0);
    for (uint index = 0; index < count; ++index) {
        const vec3 facet = facets[index].xyz;
        const vec2 place = (texCoord - facet.xy) / facet.z + 0.5;
        const float root = hasProfile ? textureLod(t7_s5, place, 0).r : 1;
        sum += textureLod(t6_s5, place, -log2(facet.z)).rgb * root * root;
    }
    color = vec4(sum / count, 1);
}
