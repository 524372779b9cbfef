#include "Haze/Laser.glsl"
#include "Haze/Smoke.glsl"
#include "Lights/Beam.glsl"

layout(location = 0) in vec3 fromApex;
layout(location = 1) in vec3 laserColor;
layout(location = 2) in vec2 inside;
layout(location = 3) in vec3 sheetNormal;
layout(location = 4) flat in float softness;

// The share of a pixel inside an edge, from one pixel outside to one inside.
vec2 GetShareInside(vec2 pixels) {
    const vec2 x = clamp(pixels, -1, 1);
    return 0.5 + x - 0.5 * x * abs(x);
}

void main() {
    const vec2 pixelSize = max(max(abs(dFdx(inside)), abs(dFdy(inside))), 1e-6);  // across the edges
    const Light light = lights[laserSlot];
    const HazeRay ray = GetHazeRay();
    const vec3 position = light.apex + fromApex;
    const float depth = distance(position, ray.origin), metres = length(fromApex);
    if (depth < ray.stretch.x || depth > ray.stretch.y)
        discard;

    // The metres of the pixel's ray that are lit
    const float cosine = -dot(fromApex, ray.direction) / metres, width = beamWidth * metres;
    const float sine = max(sqrt(max(1 - cosine * cosine, 0)), 0.05);
    float lit;
    if (isRay) {
        const float radius = max(width, pixelSize.x);
        lit = width / sine * max(1 - abs(inside.x) / radius, 0) * width / radius;
    } else {
        // Seen edge on, it counts as a hundredth of a pixel wide.
        const float least = 0.01 * pixelSize.x, missing = max(least - (inside.x + inside.y) / 2, 0);
        const vec2 shares = softness > 0 ? GetShareInside((inside + missing) / (pixelSize * softness)) : vec2(1);
        lit = width * max(shares.x + shares.y - 1, 0) * length(sheetNormal) /
              max(abs(dot(sheetNormal, ray.direction)), least * sine);
    }
    const vec3 lux = light.color * (rec709ToAp1 * laserColor) * light.peakCandela / (metres * metres) *
                     GetBeamShadow(light, ToBeam(laserSlot, vec4(position, 1)));
    const vec3 luminance = lux * GetScattering(position) * GetPhase(cosine) * lit;
    WriteHaze(luminance, depth < ray.transparent ? luminance : vec3(0));
}
