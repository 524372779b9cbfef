#include "Common/Brdf.glsl"
#include "Lights/Environment.glsl"
#include "Surfaces/BodySurface.glsl"

layout(location = 0) out vec4 color;

void main() {
    const Surface surface = GetBodySurface();
    if (IsCutAway(surface.coverage))
        discard;
    color = vec4(LimitLight(GetEnvironmentLuminance(GetShading(surface, GetDirectionToEye()))), 0);
}
