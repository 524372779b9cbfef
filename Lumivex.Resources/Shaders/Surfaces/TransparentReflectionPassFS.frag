#include "Common/Brdf.glsl"
#include "Surfaces/BodySurface.glsl"

layout(location = 0) out vec4 color;

layout(CONSTANTS(3)) uniform ParameterBuffer {
    vec2 scaling;  // the share of the texture that the reflections fill
};
layout(CONSTANTS(4)) uniform MirrorBuffer { vec4 mirrorPlane; };

uniform sampler2D t6_s0;
#define reflections t6_s0

void main() {
    const Surface surface = GetBodySurface();
    if (IsCutAway(surface.coverage) || abs(dot(mirrorPlane, vec4(bodyPosition, 1))) > mirrorThickness)
        discard;
    const vec2 lastTexel = scaling - 0.5 / textureSize(reflections, 0);
    const vec2 place = min(gl_FragCoord.xy / views[0].viewportSize * scaling, lastTexel);
    const float cosine = Saturate(dot(surface.normal, GetDirectionToEye()));
    const float sharpness = 1 - smoothstep(0, 0.5, surface.roughness);
    color = vec4(LimitLight(textureLod(reflections, place, 0).rgb * sharpness * surface.coverage *
                            GetFresnel(GetReflectance(surface), cosine)),
                 0);
}
