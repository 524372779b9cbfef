// Each facet throws a copy of the image and of the profile, with its share of the light.
#include "Common/Lumivex.glsl"
#include "Common/Math.glsl"

layout(location = 0) in vec2 texCoord;
layout(location = 0) out vec4 color;

layout(CONSTANTS(3)) uniform ParameterBuffer {
    uint count;
    bool hasProfile;
    float copyTangent, imageTangent;  // of half their angles
    vec4 facets[72];                  // the middle of the copy, and its size
};

uniform sampler2D t6_s5;
uniform sampler2D t7_s5;  // the root of the profile

// The profile's radius is in proportion to the angle.
float GetProfile(vec2 across) {
    const float radius = max(length(across), 1e-6);
    const float byAngle = atan(radius * copyTangent) / (atan(copyTangent) * radius);
    return Square(textureLod(t7_s5, 0.5 + across * byAngle / 2, 0).r);
}

void main() {
    const vec2 slope = (2 * texCoord - 1) * imageTangent;
    vec3 sum = vec3(0);
    for (uint index = 0; index < count; ++index) {
        const vec3 facet = facets[index].xyz;
        const vec2 across = (texCoord - facet.xy) / facet.z * 2;
        // Far from the axis a copy has fewer steradians for its lumens, and so has a smaller one.
        const float slant = (1 + dot(slope, slope)) / (1 + Square(copyTangent) * dot(across, across));
        const float gain = slant * sqrt(slant) / Square(facet.z * imageTangent / copyTangent);
        sum += textureLod(t6_s5, across / 2 + 0.5, -log2(facet.z)).rgb * (hasProfile ? GetProfile(across) : 1) * gain;
    }
    color = vec4(sum / count, 1);
}
