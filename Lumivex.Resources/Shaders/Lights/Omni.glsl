// The light of a sphere (OMNI_STANDARD) or a tube of cells (OMNI_PIXEL_TUBE) at a point.
#ifndef LIGHTS_OMNI
#define LIGHTS_OMNI
#include "Lights/Records.glsl"
#include "Shadows/Moments.glsl"

uniform samplerCubeArray t26_s0;
#define shadowCubes t26_s0

// How much a tube gives towards a direction, by the angle about its axis.
float GetEmissionShare(Light light, vec3 direction) {
    const float angle = abs(atan(dot(direction, cross(light.along, light.front)), dot(direction, light.front) + 1e-9));
    const float rim = light.emissionAngle / 2, softness = max(min(0.2 * rim, pi - rim), 1e-3);
    return 1 - smoothstep(rim - softness, rim + softness, min(angle, pi - 2e-3));
}

// Without shadow. `offset` runs from the light to the point. Of its emitters, every `stride`th from
// `first` on stands for them all. They count as small balls: samples of haze lie too far apart for the
// bright rim of a tube.
vec3 GetOmniLux(Light light, vec3 offset, int first, int stride) {
    const float fade = 1 - smoothstep(light.range / 2, light.range, length(offset));
#if defined OMNI_PIXEL_TUBE
    vec3 perCandela = vec3(0);
    for (int emitter = first; emitter < light.emitterCount; emitter += stride) {
        const int cell = light.firstEmitter + emitter;
        const vec3 fromCell = offset - light.along * cells[cell].centre.x;
        perCandela += cells[cell].color * (stride * cells[cell].share / (dot(fromCell, fromCell) + Square(cells[cell].size.x / 2)));
    }
    return light.candela * perCandela * fade * GetEmissionShare(light, offset);
#else
    return light.candela * fade / max(dot(offset, offset), Square(light.radius));
#endif
}

// The mean of direction ÷ distance² over an even line, given the ways to its ends.
vec3 GetLineLight(vec3 toStart, vec3 toEnd) {
    return (NormalizeOrZero(toStart) + NormalizeOrZero(toEnd)) /
           max(length(toStart) * length(toEnd) + dot(toStart, toEnd), 1e-6);
}

// The same on a plane that faces the light. Near a tube that comes from many sides, and some of it only
// grazes the plane.
vec3 GetOmniLux(Light light, vec3 offset, out vec3 toLight) {
    toLight = -offset / max(length(offset), 1e-3);
#if defined OMNI_PIXEL_TUBE
    vec3 perCandela = vec3(0);
    vec4 ways = vec4(toLight, 1) * 1e-9;
    for (int emitter = 0; emitter < light.emitterCount; ++emitter) {
        const Cell cell = cells[light.firstEmitter + emitter];
        const vec3 toCell = light.along * cell.centre.x - offset, halfCell = light.along * cell.size.x / 2;
        const vec3 way = GetLineLight(toCell - halfCell, toCell + halfCell) * cell.share;
        perCandela += cell.color * length(way);
        ways += vec4(way, length(way)) * GetLargest(cell.color);
    }
    toLight = NormalizeOrZero(ways.xyz);
    const float fade = 1 - smoothstep(light.range / 2, light.range, length(offset));
    return light.candela * perCandela * (length(ways.xyz) / ways.w * fade * GetEmissionShare(light, offset));
#else
    return GetOmniLux(light, offset, 0, 1);
#endif
}

float GetOmniShadow(Light light, uint slot, vec3 offset) {
    return GetLitShare(textureLod(shadowCubes, vec4(offset, slot), 0), GetShadowDepth(length(offset), light.range));
}

#endif
