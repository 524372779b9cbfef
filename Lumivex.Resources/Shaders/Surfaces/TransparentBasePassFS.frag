#include "Common/Brdf.glsl"
#include "Lights/Fill.glsl"
#include "Surfaces/BodySurface.glsl"

layout(location = 0) out vec4 color;

layout(CONSTANTS(3)) uniform ParameterBuffer {
    vec4 ambientLight;
    vec2 blurredShare;  // of its texture, that the picture fills
};

uniform sampler2D t6_s0;
#define blurredOpaque t6_s0

vec3 GetFrostedLight(vec3 baseColor) {
    if (material.frost <= 0)
        return vec3(0);
    const vec2 lastTexel = blurredShare - 0.5 / textureSize(blurredOpaque, 0);
    const vec2 place = min(gl_FragCoord.xy / views[0].viewportSize * blurredShare, lastTexel);
    return textureLod(blurredOpaque, place, 0).rgb * GetPassingShare(baseColor) *
           Saturate(material.frost);
}

void main() {
    const Surface surface = GetBodySurface();
    const vec3 emission = GetEmission();
    if (IsCutAway(surface.coverage))
        discard;
    const vec3 fill = GetFillIlluminance(bodyPosition, surface.isCloud ? vec3(0) : surface.normal);
    const vec3 reflected = ReflectSoftLight(surface, ambientLight.rgb + fill / pi);
    const vec3 own = (emission + GetFrostedLight(surface.baseColor)) * surface.coverage;
    color = vec4(LimitLight(reflected + own), 0);
}
