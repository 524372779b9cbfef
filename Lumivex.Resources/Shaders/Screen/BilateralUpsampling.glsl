// Enlarges the haze without spilling it over the edges of bodies: joint bilateral upsampling (Kopf
// et al. 2007), and the texel of the nearest depth (Jansen and Bavoil 2011) where none fits.
#include "Screen/HazeDistance.glsl"

layout(location = 0) out vec4 color;

layout(CONSTANTS(3)) uniform ParameterBuffer {
    vec2 Scaling;  // small texels for a large one
    ivec2 lastTexel;
};

uniform sampler2D t6;  // the small picture, with its distance in alpha
uniform sampler2D t7;  // the large depth

vec3 Upsample(vec2 scaling) {
    const float distance = GetHazyDistance(texelFetch(t7, ivec2(gl_FragCoord.xy), 0).r);
    const vec2 place = gl_FragCoord.xy * scaling - 0.5;
    const ivec2 first = ivec2(floor(place));
    const vec2 share = place - first;

    vec4 sum = vec4(0);
    vec3 nearest = vec3(0);
    float leastError = 1e30;
    for (int i = 0; i < 4; ++i) {
        const ivec2 corner = ivec2(i & 1, i >> 1);
        const ivec2 texel = clamp(first + corner, ivec2(0), lastTexel);
        const vec4 light = texelFetch(t6, texel, 0);
        const float error = GetDistanceError(distance, light.a);
        const vec2 bilinear = mix(1 - share, share, corner);
        sum += vec4(light.rgb, 1) * (bilinear.x * bilinear.y * GetLikeness(error));
        if (error < leastError) {
            leastError = error;
            nearest = light.rgb;
        }
    }
    return sum.a > 1e-3 ? sum.rgb / sum.a : nearest;
}
