#include "Haze/Laser.glsl"
#include "Haze/Smoke.glsl"
#include "Lights/Beam.glsl"

layout(location = 0) in vec3 fromApex;
layout(location = 1) in vec3 laserColor;

const float beamWidth = 0.001;  // radians

// A line gets one pixel in each row or column, so a slanting one is thinner: this share of a pixel.
float GetLineWidth(vec3 position, vec3 direction) {
    const vec4 point = views[0].projection * (views[0].view * vec4(position, 1));
    const vec4 rate = views[0].projection * (views[0].view * vec4(direction, 0));
    const vec2 onScreen = abs(rate.xy * point.w - point.xy * rate.w) * views[0].viewportSize + 1e-6;
    return max(onScreen.x, onScreen.y) / length(onScreen);
}

void main() {
    const vec3 normal = NormalizeOrZero(cross(dFdx(fromApex), dFdy(fromApex)));
    const Light light = lights[laserSlot];
    const HazeRay ray = GetHazeRay();
    const vec3 position = light.apex + fromApex;
    const float depth = distance(position, ray.origin), metres = length(fromApex);
    if (depth < ray.stretch.x || depth > ray.stretch.y)
        discard;

    // The metres of the pixel's ray that are lit. A laser's ray covers only a part of the pixel.
    const float cosine = -dot(fromApex, ray.direction) / metres, width = beamWidth * metres;
    const float pixelSize = 2 * depth / (abs(views[0].projection[1][1]) * views[0].viewportSize.y);
    const float drawnWidth = pixelSize * GetLineWidth(position, fromApex / metres);
    const float lit = isRay ? width * width / (drawnWidth * max(sqrt(max(1 - cosine * cosine, 0)), 0.05))
                            : width / max(abs(dot(normal, ray.direction)), 0.05);
    const vec3 lux = light.color * (rec709ToAp1 * laserColor) * light.peakCandela / (metres * metres) *
                     GetBeamShadow(light, ToBeam(laserSlot, vec4(position, 1)));
    const vec3 luminance = lux * GetScattering(position) * GetPhase(cosine) * lit;
    WriteHaze(luminance, depth < ray.transparent ? luminance : vec3(0));
}
