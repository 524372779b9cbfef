#include "Haze/Laser.glsl"
#include "Haze/Smoke.glsl"
#include "Lights/Beam.glsl"

layout(location = 0) in vec3 fromApex;
layout(location = 1) in vec3 laserColor;
layout(location = 2) in float aside;

void main() {
    const float pixelSize = max(abs(dFdx(aside)), abs(dFdy(aside)));  // across a ray, in its rows or columns
    const vec3 normal = NormalizeOrZero(cross(dFdx(fromApex), dFdy(fromApex)));
    const Light light = lights[laserSlot];
    const HazeRay ray = GetHazeRay();
    const vec3 position = light.apex + fromApex;
    const float depth = distance(position, ray.origin), metres = length(fromApex);
    if (depth < ray.stretch.x || depth > ray.stretch.y)
        discard;

    // The metres of the pixel's ray that are lit. A laser's ray fades towards its edges, a pixel away at least.
    const float cosine = -dot(fromApex, ray.direction) / metres, width = beamWidth * metres;
    const float radius = max(width, pixelSize), share = max(1 - abs(aside) / radius, 0) * width / radius;
    const float lit = isRay ? width * share / max(sqrt(max(1 - cosine * cosine, 0)), 0.05)
                            : width / max(abs(dot(normal, ray.direction)), 0.05);
    const vec3 lux = light.color * (rec709ToAp1 * laserColor) * light.peakCandela / (metres * metres) *
                     GetBeamShadow(light, ToBeam(laserSlot, vec4(position, 1)));
    const vec3 luminance = lux * GetScattering(position) * GetPhase(cosine) * lit;
    WriteHaze(luminance, depth < ray.transparent ? luminance : vec3(0));
}
