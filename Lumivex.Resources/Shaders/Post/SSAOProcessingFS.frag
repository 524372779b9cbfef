// One direction of a blur that is as wide as the pattern of SSAOFS, and stays on its surface.
#include "Post/Occlusion.glsl"

uniform sampler2D t8;

// How far off the surface a neighbour may lie, as a share of the distance to the eye
const float thickness = 0.01;

void main() {
    const ivec2 centre = ivec2(gl_FragCoord.xy);
    const vec3 position = GetPosition(centre), normal = GetNormal(centre);
    vec2 sum = vec2(texelFetch(t8, centre, 0).r, 1);
    for (int i = -2; i <= 2; ++i) {
        if (i == 0)
            continue;
        const ivec2 texel = KeepInside(centre + i * direction);
        const float offSurface = abs(dot(GetPosition(texel) - position, normal)) / -position.z;
        const float weight = (abs(i) == 2 ? 0.5 : 1) * Saturate(2 - offSurface / thickness) *
                             Saturate(3 * dot(GetNormal(texel), normal) - 1.5);
        sum += vec2(texelFetch(t8, texel, 0).r, 1) * weight;
    }
    occlusion = vec4(sum.x / sum.y);
}
