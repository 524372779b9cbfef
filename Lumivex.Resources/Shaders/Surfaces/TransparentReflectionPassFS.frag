#include "Lights/Environment.glsl"
#include "Surfaces/BodySurface.glsl"

layout(location = 0) out vec4 color;

layout(CONSTANTS(4)) uniform MirrorBuffer { vec4 mirrorPlane; };

uniform sampler2D t6_s0;
#define reflections t6_s0

void main() {
    const Surface surface = GetBodySurface();
    if (IsCutAway(surface.coverage) || abs(dot(mirrorPlane, vec4(bodyPosition, 1))) > mirrorThickness)
        discard;
    const float cosine = Saturate(dot(surface.normal, GetDirectionToEye()));
    const float sharpness = 1 - smoothstep(0, 0.5, surface.roughness);
    const vec3 mirrored = texelFetch(reflections, ivec2(gl_FragCoord.xy), 0).rgb * surface.coverage *
                          GetFresnel(GetReflectance(surface), cosine);
    const vec3 environment = GetMirroredEnvironment(GetShading(surface, GetDirectionToEye()));
    color = vec4(LimitLight(mirrored * sharpness) - LimitLight(environment * sharpness), 0);
}
