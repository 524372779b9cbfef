// One direction of the blur that takes the noise out of the haze. It stops at the edges of bodies,
// which would else wear a halo, and leaves the distance in alpha for BilateralUpsampling.glsl.
#include "Screen/HazeDistance.glsl"

layout(location = 0) out vec4 color;

layout(CONSTANTS(3)) uniform ParameterBuffer {
    ivec2 direction;
    ivec2 lastTexel;
    vec2 weights;  // of the next texel and the one after it; the middle one has 1
};

uniform sampler2D t6;  // the haze
uniform sampler2D t7;  // its depth

void main() {
    const ivec2 middle = ivec2(gl_FragCoord.xy);
    const float distance = GetHazyDistance(texelFetch(t7, middle, 0).r);
    vec4 sum = vec4(texelFetch(t6, middle, 0).rgb, 1);
    for (int tap = 0; tap < 4; ++tap) {
        const int away = tap / 2 + 1;
        const ivec2 texel = clamp(middle + direction * (tap % 2 == 0 ? away : -away), ivec2(0), lastTexel);
        const float error = GetDistanceError(distance, GetHazyDistance(texelFetch(t7, texel, 0).r));
        sum += vec4(texelFetch(t6, texel, 0).rgb, 1) * (weights[away - 1] * GetLikeness(error));
    }
    color = vec4(sum.rgb / sum.a, distance);
}
