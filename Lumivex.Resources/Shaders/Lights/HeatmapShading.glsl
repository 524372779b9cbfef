// What a light meter that lies on the surface reads, in lux.
#include "Common/Color.glsl"
#include "Common/Depth.glsl"
#include "Lights/Arriving.glsl"
#include "Surfaces/BodyPoint.glsl"

layout(location = 0) out vec4 color;

void main() {
    const vec3 normal = normalize(bodyNormal);
    const float pixelSize = GetPixelSize(bodyPosition);
    uvec2 range = GetClusterLights(bodyPosition);
    vec3 lux = vec3(0);
    for (uint slot; TakeLight(range, bodyPosition, slot);) {
        const ArrivingLight light = GetArrivingLight(slot, bodyPosition, normal, pixelSize);
        lux += light.lux * max(dot(normal, light.toLight), 0);
    }
    color = vec4(LimitLight(lux), 0);
}
