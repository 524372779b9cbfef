#include "Common/Color.glsl"
#include "Common/Deferred.glsl"
#include "Lights/Environment.glsl"

layout(location = 0) out vec4 color;

void main() {
    DeferredPoint point;
    if (!FetchDeferredPoint(point))
        discard;
    color = vec4(LimitLight(GetEnvironmentLuminance(GetShading(point.surface, point.toEye))), 0);
}
