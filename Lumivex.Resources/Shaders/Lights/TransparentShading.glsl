#include "Lights/Shading.glsl"
#include "Surfaces/BodySurface.glsl"

layout(location = 0) out vec4 color;

void main() {
    const Surface surface = GetBodySurface();
    if (IsCutAway(surface.coverage))
        discard;
    color = vec4(ShadeSurface(surface, bodyPosition, GetDirectionToEye(), GetClusterLights(bodyPosition)), 0);
}
