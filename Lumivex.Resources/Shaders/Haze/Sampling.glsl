// Sums the light of a group along the ray of a pixel. Only the stretch that a light reaches is
// sampled, in equal angles as seen from that light (Kulla and Fajardo 2012): the samples gather
// where it is bright, and its 1 ÷ distance² adds no noise.
#include "Haze/Smoke.glsl"
#include "Lights/Clusters.glsl"
#include "Lights/Records.glsl"

// A still draws its samples in several batches.
layout(CONSTANTS(4)) uniform SampleParameterBuffer {
    int firstSample;
    int batchSize;
};

// Each emitter costs as much as a light of its own. More than these take turns.
const int maxEmittersOfSample = 8;

#if defined OMNI
#include "Lights/Omni.glsl"

vec2 GetLitStretch(uint slot, HazeRay ray) {
    const vec3 offset = lights[slot].position - ray.origin;
    const float nearest = dot(offset, ray.direction);
    const float halfChord = sqrt(max(Square(lights[slot].range) - dot(offset, offset) + nearest * nearest, 0));
    return Intersect(ray.stretch, vec2(nearest - halfChord, nearest + halfChord));
}
#else
#include "Lights/Beam.glsl"

// Finer than a pixel, a beam would fall between the rays and break into beads. So its radius grows to
// the root of radius² + (growth × metres from the eye)², in the beam's units, and its light thins out.
float GetGrowth(uint slot) { return 1.5 * GetPixelAngle() / lights[slot].coneTangent; }

// The sides of its pyramid leave out the mirror image of the cone behind the apex.
vec2 GetLitStretch(uint slot, HazeRay ray) {
    const float growth = GetGrowth(slot);
    const vec3 start = ToBeam(slot, vec4(ray.origin, 1)), rate = ToBeam(slot, vec4(ray.direction, 0));
    vec2 stretch = KeepPositive(ray.stretch, start.z - lights[slot].apexDistance, rate.z);
    const vec2 reach = start.z - GetInset(slot);
    for (int axis = 0; axis < 2; ++axis) {
        stretch = KeepPositive(stretch, reach[axis] - start[axis], rate.z + growth - rate[axis]);
        stretch = KeepPositive(stretch, reach[axis] + start[axis], rate.z + growth + rate[axis]);
    }
    // Inside the cone, a t² + 2 b t + c is negative. From the pyramid on, the numbers stay small.
    const vec4 steps = vec4(rate, growth), entry = vec4(start, 0) + steps * stretch.x, signs = vec4(1, 1, -1, -1);
    const float a = dot(steps * signs, steps), b = dot(entry * signs, steps), c = dot(entry * signs, entry);
    const float discriminant = b * b - a * c, root = sqrt(max(discriminant, 0));
    const bool startsInside = c <= 0, comesIn = discriminant > 0 && root > b;
    const float from = startsInside ? 0 : comesIn ? c / (root - b) : 1e9;
    // A ray that is steeper than the cone leaves it only on its way towards the apex.
    const bool comesOut = a > 0 || (startsInside && rate.z < 0 && discriminant > 0 && b + root > 0);
    const float to = !comesOut ? 1e9 : a > 1e-9 ? (root - b) / a : -c / (root + b);
    return lights[slot].isRound != 0 ? Intersect(stretch, stretch.x + vec2(from, to)) : stretch;
}
#endif

// Skips the lights that miss the ray in a loop of its own, so that pixels which run side by side
// all come to their costly part together.
bool TakeLight(inout uvec2 range, HazeRay ray, out uint slot, out vec2 stretch) {
    stretch = vec2(0);
    for (slot = 0; range.x < range.y && !(stretch.x < stretch.y); ++range.x) {
        slot = lightIndexes[range.x];
        stretch = GetLitStretch(slot, ray);
    }
    return stretch.x < stretch.y;
}

void AddLight(uint slot, HazeRay ray, vec2 stretch, float jitter, inout vec3 whole, inout vec3 front) {
    const Light light = lights[slot];
    const vec3 entry = ray.origin + ray.direction * stretch.x;
    const float span = stretch.y - stretch.x;
#if defined OMNI
    const vec3 source = light.position;
    const float minDistance = light.radius;
    const int count = OmniSampleCount;
#else
    const vec3 source = light.apex;
    const float minDistance = 1e-3;
    const int count = light.hasDetail != 0 ? BeamBoostSampleCount : BeamSampleCount;
    const float growth = GetGrowth(slot);
    const vec3 start = ToBeam(slot, vec4(entry, 1)), rate = ToBeam(slot, vec4(ray.direction, 0));
    // Finer than a step, the image would sparkle. Neighbouring pixels take the whole levels above
    // and below, which halves the reads.
    const vec3 end = start + rate * span;
    const float texels = distance(start.xy / start.z, end.xy / end.z) * light.imageSize / (4 * count);
    const float level = floor(log2(max(texels, 1)) + fract(jitter * 5));
#endif
    // The ray passes the source at the distance `aside`, and enters the light `along` behind there.
    const float along = dot(entry - source, ray.direction);
    const float aside = max(length(entry - source - ray.direction * along), minDistance);
    const float angleStep = atan(aside * span, aside * aside + along * (along + span)) / count;
    const int stride = (light.emitterCount + maxEmittersOfSample - 1) / maxEmittersOfSample;

    for (int index = firstSample; index < count && index - firstSample < batchSize; ++index) {
        const float angle = (index + jitter) * angleStep, sine = sin(angle);
        const float metres = clamp((aside * aside + along * along) * sine / (aside * cos(angle) - along * sine), 0, span);
        const vec3 position = entry + ray.direction * metres;
        const int first = int(fract(jitter * 7 + index * 0.618034) * stride);
#if defined OMNI
        const vec3 lux = GetOmniLux(light, position - source, first, stride) * GetOmniShadow(light, slot, position - source);
#else
        vec3 point = start + rate * metres;
        const float share = point.z * inversesqrt(Square(point.z) + Square(growth * (stretch.x + metres)));
        point.xy *= share;
        const vec3 lux = GetBeamLux(light, slot, point, level, first, stride) * (GetBeamShadow(light, point) * share * share);
#endif
        const float squaredDistance = aside * aside + Square(along + metres);
        const float stepMetres = squaredDistance * angleStep / aside;
        float cosine = -(along + metres) * inversesqrt(squaredDistance);
#if !defined OMNI
        cosine = mix(-dot(light.direction, ray.direction), cosine, share);
#endif
        const vec3 luminance = lux * (GetScattering(position) * GetPhase(cosine) * stepMetres);
        whole += luminance;
        front += stretch.x + metres < ray.transparent ? luminance : vec3(0);
    }
}

void main() {
    const HazeRay ray = GetHazeRay();
    const float noise = GetBlueNoise();
    uvec2 range = ray.stretch.x < ray.stretch.y ? GetTileLights() : uvec2(0);
    vec3 whole = vec3(0), front = vec3(0);
    vec2 stretch;
    for (uint slot; TakeLight(range, ray, slot, stretch);)
        AddLight(slot, ray, stretch, fract(noise + slot * 0.618034), whole, front);
    WriteHaze(whole, front);
}
