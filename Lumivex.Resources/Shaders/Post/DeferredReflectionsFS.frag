// Adds the mirrored scene to the surfaces that lie in a reflection plane.
#include "Common/Brdf.glsl"
#include "Common/Color.glsl"
#include "Common/Deferred.glsl"
#include "Common/ReflectionPlane.glsl"
#include "Lights/Environment.glsl"

layout(location = 0) out vec4 color;

uniform sampler2D t10_s0;  // the mirrored scene, pixel for pixel, with mipmaps

const int tapCount = 12;
const float goldenAngle = 2.3999632;
// A surface of roughness 1 would spread a point over this share of the picture's height.
const float spread = 0.12;

// Rough floors draw lights out towards the eye, as wet streets do.
vec3 BlurReflection(float roughness) {
    const float radius = Square(roughness) * spread * views[0].viewportSize.y;
    const float level = log2(max(radius * 0.6, 1));
    const vec2 last = views[0].viewportSize - exp2(level) / 2;
    vec3 sum = vec3(0);
    for (int i = 0; i < tapCount; ++i) {
        const vec2 away = vec2(0.5 * cos(i * goldenAngle), sin(i * goldenAngle)) *
                          (radius * sqrt((i + 0.5) / tapCount));
        const vec2 pixel = min(gl_FragCoord.xy + away, last);
        sum += textureLod(t10_s0, pixel / textureSize(t10_s0, 0), level).rgb;
    }
    return sum / tapCount;
}

void main() {
    // The stencil knows the plane, but not what stands in front of it.
    DeferredPoint point;
    if (!FetchDeferredPoint(point) ||
        abs(dot(reflectionPlane.plane, vec4(point.position, 1))) > mirrorThickness)
        discard;
    const Surface surface = point.surface;
    const vec3 fresnel =
        GetFresnel(GetReflectance(surface), Saturate(dot(surface.normal, point.toEye)));
    const float fade = 1 - smoothstep(0.2, 0.9, surface.roughness);
    const vec3 environment = GetMirroredEnvironment(GetShading(surface, point.toEye)) * fade;
    color = vec4(LimitLight(BlurReflection(surface.roughness) * fresnel * fade) - LimitLight(environment), 0);
}
