#include "Common/Brdf.glsl"
#include "Common/Color.glsl"
#include "Common/Deferred.glsl"
#include "Lights/Fill.glsl"
#include "Post/ReadOcclusion.glsl"

layout(location = 0) out vec4 color;

void main() {
    DeferredPoint point;
    if (!FetchDeferredPoint(point))
        discard;
    const vec3 lux = GetFillIlluminance(point.position, point.surface.normal);
    color = vec4(LimitLight(ReflectSoftLight(point.surface, lux * GetAmbientOcclusion() / pi)), 0);
}
