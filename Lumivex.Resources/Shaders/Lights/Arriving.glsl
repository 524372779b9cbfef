// The light of a group that arrives at a surface:
//
//   for (uvec2 range = GetClusterLights(position); TakeLight(range, position, slot);)
//       ... GetArrivingLight(slot, position, normal) ...
#ifndef LIGHTS_ARRIVING
#define LIGHTS_ARRIVING
#include "Lights/Clusters.glsl"
#include "Lights/Records.glsl"
#if defined OMNI
#include "Lights/Omni.glsl"
#else
#include "Lights/Beam.glsl"
#endif

struct ArrivingLight {
    vec3 lux;  // on a plane that faces it
    vec3 toLight;
    float sourceSine;
};

// Skips the lights that miss the point in a loop of its own, so that pixels which run side by side
// all come to their costly part together.
bool TakeLight(inout uvec2 range, vec3 position, out uint slot) {
    bool reaches = false;
    for (slot = 0; range.x < range.y && !reaches; ++range.x) {
        slot = lightIndexes[range.x];
#if defined OMNI
        reaches = distance(position, lights[slot].position) < lights[slot].range;
#else
        reaches = IsInBeam(slot, ToBeam(slot, vec4(position, 1)));
#endif
    }
    return reaches;
}

// A surface would shade itself through the blur of the map: it is lifted towards the light's side. One
// that faces the light needs less, and shadows begin the closer to what throws them. From afar, the depth
// buffer only knows to some millimetres where it is.
vec3 GetLift(vec3 position, vec3 normal, vec3 toLight, float metres) {
    const vec3 toEye = views[0].cameraPosition.xyz - position;
    const float cosine = dot(normal, toLight);
    return normal * (sign(cosine) * (metres * sqrt(max(1 - cosine * cosine, 0)) + 1e-6 * dot(toEye, toEye)));
}

// `pixelSize` is the metres that one pixel covers there.
ArrivingLight GetArrivingLight(uint slot, vec3 position, vec3 normal, float pixelSize) {
    const Light light = lights[slot];
    ArrivingLight arriving;
#if defined OMNI
    const vec3 offset = position - light.position;
    const float metres = max(length(offset), 1e-3);
    const vec3 lux = GetOmniLux(light, offset, arriving.toLight);
    arriving.sourceSine = min(light.radius / metres, 1);
    const vec3 lifted = offset + GetLift(position, normal, arriving.toLight, 0.045 * metres);
    arriving.lux = lux * GetOmniShadow(light, slot, lifted);
#else
    const vec3 point = ToBeam(slot, vec4(position, 1));
    const float metres = max(distance(light.lensCentre, position), 1e-3);
    arriving.sourceSine = min(sqrt(light.lensArea / pi) / metres, 1);
    const float level = log2(max(pixelSize * light.imageSize / (2 * light.coneTangent * point.z), 1));
    vec3 ray = normalize(position - light.apex);
    const vec3 lux = GetBeamLux(light, slot, point, level, 0, 1, ray);
    arriving.toLight = -normalize(ray);
    const vec3 lifted = position + GetLift(position, normal, arriving.toLight, 0.01 + light.shadowBlur * (point.z - light.shadowSetback));
    arriving.lux = lux * length(ray) * GetBeamShadow(light, ToBeam(slot, vec4(lifted, 1)));
#endif
    return arriving;
}

#endif
