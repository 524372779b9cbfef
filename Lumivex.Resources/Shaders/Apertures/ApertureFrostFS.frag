// One direction of the blur of a frosted beam.
#include "Common/Lumivex.glsl"
#include "Common/Math.glsl"

layout(location = 0) in vec2 texCoord;
layout(location = 0) out vec4 color;

layout(CONSTANTS(3)) uniform ParameterBuffer {
    vec2 texelStep;
    float radius;  // texels
};

uniform sampler2D t6_s5;

// A Gaussian that is lowered to end at 0, so that the blur grows without steps as frost fades in.
float GetWeight(float texels) { return max(exp(-2 * Square(texels / (radius + 1))) - exp(-2.0), 0); }

void main() {
    float total = GetWeight(0);
    vec3 sum = total * textureLod(t6_s5, texCoord, 0).rgb;
    // One filtered read takes two texels.
    for (float texel = 1; texel < radius + 1; texel += 2) {
        const float farWeight = GetWeight(texel + 1), weight = GetWeight(texel) + farWeight;
        const vec2 offset = texelStep * (texel + farWeight / max(weight, 1e-9));
        sum += weight * (textureLod(t6_s5, texCoord + offset, 0).rgb +
                         textureLod(t6_s5, texCoord - offset, 0).rgb);
        total += 2 * weight;
    }
    color = vec4(sum / total, 1);
}
