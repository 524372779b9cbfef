// The light of a beam at a point, for surfaces and haze alike:
//
//   lux = colour × peak × profile × beam image × shadow ÷ (distance from the apex)²
//
//   USE_SINGLE_MASKED_APERTURE   one cone through the beam image
//   USE_LASER                    likewise, without a profile
//   USE_MULTI_APERTURE           a cone for each emitter, with its colour and its share of the area
//   USE_ANY_APERTURE             one cone in their mean colour
//
// Points are given as (x, y, w) of the beam; see BeamLight.
#ifndef LIGHTS_BEAM
#define LIGHTS_BEAM
#include "Lights/Records.glsl"
#include "Shadows/Moments.glsl"

uniform sampler2DArray t1_s0;
uniform sampler2DArray t2_s0;
uniform sampler2DArray t26_s0;
#define beamImages t1_s0
#define profiles t2_s0
#define shadowMaps t26_s0

// With w = 0 for directions.
vec3 ToBeam(uint slot, vec4 point) {
    return vec3(dot(lights[slot].toX, point), dot(lights[slot].toY, point), dot(lights[slot].toW, point));
}

// A bar fills only a thin slice of its pyramid.
vec2 GetInset(uint slot) {
#if defined USE_MULTI_APERTURE
    return lights[slot].inset;
#else
    return vec2(0);
#endif
}

bool IsInBeam(uint slot, vec3 point) {
    const vec2 aside = abs(point.xy) + GetInset(slot);
    return point.z > lights[slot].apexDistance && max(aside.x, aside.y) < point.z;
}

// `across` runs from -1 to 1 over the picture, upwards.
vec3 GetTexel(vec2 across, uint slot) { return vec3(0.5 + vec2(0.5, -0.5) * across, slot); }

// The share of the peak in a direction within a cone.
float GetProfile(Light light, uint slot, vec2 across, float tangent) {
    const float radius = max(length(across), 1e-6);
    const float byAngle = atan(radius * tangent) * light.profileScale / radius;
    // The rim lies at the centres of the outermost texels, which hold the root of the share.
    const vec2 place = across * byAngle * (127.0 / 128);
    return Square(textureLod(profiles, GetTexel(place, slot), 0).r);
}

float GetBarnDoorShare(Light light, vec2 across) {
    const vec2 turned = vec2(dot(across, light.doorTurn), dot(across, vec2(-light.doorTurn.y, light.doorTurn.x)));
    const vec4 beyond = vec4(turned.y, -turned.x, -turned.y, turned.x) - light.doors;
    const vec4 shares = 1 - smoothstep(-light.doorSoftness, light.doorSoftness, beyond);
    return shares.x * shares.y * shares.z * shares.w;
}

// Lux for one candela at its peak, and the way that they come. `offset` is metres from the beam's axis,
// `ahead` from its lens. Each point of the lens throws its light in one direction, those at its rim
// outwards: so all of it arrives at any distance, also that of a long lens.
vec3 GetEmitterLight(Light light, uint slot, int emitter, vec2 offset, float ahead, out vec3 ray) {
    const vec2 centre = cells[emitter].centre, size = cells[emitter].size;
    const vec2 around = vec2(-centre.y, centre.x) / max(length(centre), 1e-4);
    const vec2 lean = around * cells[emitter].phase * (light.coneTangent - light.cellTangent);
    const vec2 radii = size / 2 + ahead * light.cellTangent;
    const vec2 across = (offset - centre - lean * ahead) / radii;
    const vec2 slope = across * light.cellTangent + lean;
    ray = normalize(light.direction + light.side * slope.x + light.up * slope.y);
    const float squaredDistance = radii.x * radii.y * (dot(across, across) + 1 / Square(light.cellTangent));
    const float profile = GetProfile(light, slot, across, light.cellTangent);
    return cells[emitter].color * (max(abs(across.x), abs(across.y)) < 1 ? cells[emitter].share * profile / squaredDistance : 0);
}

// Without shadow, for a point in the beam. `level` is that of the beam image. Of its emitters, every
// `stride`th from `first` on stands for them all. `ray` has length 1 and comes from the apex; several
// emitters replace it by the mean of their ways, which is the shorter the more sides they shine from.
vec3 GetBeamLux(Light light, uint slot, vec3 point, float level, int first, int stride, inout vec3 ray) {
    const vec2 across = point.xy / point.z;
    const vec2 offset = point.xy * light.coneTangent;
    vec3 perCandela = vec3(1 / (dot(offset, offset) + point.z * point.z));
#if defined USE_MULTI_APERTURE
    perCandela = vec3(0);
    vec4 rays = vec4(ray, 1) * 1e-9;
    for (int emitter = first; emitter < light.emitterCount; emitter += stride) {
        vec3 way;
        const vec3 lux = GetEmitterLight(light, slot, light.firstEmitter + emitter, offset, point.z - light.apexDistance, way);
        perCandela += stride * lux;
        rays += vec4(way, 1) * GetLargest(lux);
    }
    ray = rays.xyz / rays.w;
#elif defined USE_ANY_APERTURE
    // Lenses that lean spread the same light over the wider cone.
    perCandela *= light.meanCellColor * GetProfile(light, slot, across, light.cellTangent) *
                  Square(light.cellTangent / light.coneTangent);
#else
    perCandela *= textureLod(beamImages, GetTexel(across, slot), level).rgb;
#if !defined USE_LASER
    perCandela *= GetProfile(light, slot, across, light.coneTangent);
#endif
#endif
#if defined USE_FRAMING
    perCandela *= GetBarnDoorShare(light, across);
#endif
    return light.color * light.peakCandela * perCandela;
}

// For haze, which scatters light whichever way it comes.
vec3 GetBeamLux(Light light, uint slot, vec3 point, float level, int first, int stride) {
    vec3 ray = light.direction;
    return GetBeamLux(light, slot, point, level, first, stride, ray);
}

float GetBeamShadow(Light light, vec3 point) {
    const vec2 aside = clamp(point.xy / (point.z - light.shadowSetback) * light.shadowScale, -light.shadowReach, light.shadowReach);
    const vec4 moments = textureLod(shadowMaps, light.shadowCentre + vec3(aside.x, -aside.y, 0), 0);
    return GetLitShare(moments, GetShadowDepth(point.z - light.apexDistance, light.farDistance));
}

#endif
