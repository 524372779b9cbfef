#include "Common/Deferred.glsl"
#include "Lights/Shading.glsl"

layout(location = 0) out vec4 color;

void main() {
    DeferredPoint point;
    const uvec2 range = FetchDeferredPoint(point) ? GetClusterLights(point.position) : uvec2(0);
    color = vec4(ShadeSurface(point.surface, point.position, point.toEye, range), 0);
}
