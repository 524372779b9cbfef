// The cd/m² that the lights of a group make a surface send to the eye.
#include "Common/Brdf.glsl"
#include "Common/Color.glsl"
#include "Common/Depth.glsl"
#include "Lights/Arriving.glsl"

vec3 ShadeSurface(Surface surface, vec3 position, vec3 toEye, uvec2 range) {
    const Shading shading = GetShading(surface, toEye);
    const float pixelSize = GetPixelSize(position);
    vec3 luminance = vec3(0);
    for (uint slot; TakeLight(range, position, slot);) {
        const ArrivingLight light = GetArrivingLight(slot, position, surface.normal, pixelSize);
        luminance += ReflectLight(shading, light.toLight, light.lux, light.sourceSine);
    }
    return LimitLight(luminance);
}
