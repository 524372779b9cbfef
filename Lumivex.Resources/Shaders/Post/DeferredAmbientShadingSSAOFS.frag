#include "Common/Brdf.glsl"
#include "Common/Color.glsl"
#include "Common/Deferred.glsl"
#include "Post/ReadOcclusion.glsl"

layout(location = 0) out vec4 color;

layout(CONSTANTS(3)) uniform ParameterBuffer { vec3 ambientLightColor; };

void main() {
    DeferredPoint point;
    if (!FetchDeferredPoint(point))
        discard;
    const vec3 luminance = ambientLightColor * GetAmbientOcclusion();
    color = vec4(LimitLight(ReflectSoftLight(point.surface, luminance)), 0);
}
