// Haze scatters light once and dims nothing: along a ray, cd/m² = ∫ scattering × phase × lux.
#ifndef HAZE_SMOKE
#define HAZE_SMOKE
#include "Common/Color.glsl"
#include "Common/Depth.glsl"
#include "Common/GBuffer.glsl"
#include "Common/ReflectionPlane.glsl"

struct Smoke {
    mat4 toUnitCube;
    float density, evenness, fadingShare;
};

// VolumetricParameters
layout(CONSTANTS(3)) uniform HazeParameterBuffer {
    float FogTime;
    int SmokeCount;
    int OmniSampleCount, BeamSampleCount, BeamBoostSampleCount;
    float SampleShift;
    Smoke smokes[4];
};

#if defined SMOKE_BOX_COUNT_1
const int maxSmokeCount = 1;
#else
const int maxSmokeCount = 4;  // those that are not there have no density
#endif

uniform sampler2D t6;     // depth
uniform sampler3D t7_s1;  // clouds
uniform sampler2D t13;    // blue noise
#if defined TRANSP
uniform sampler2D t8;  // depth of transparent bodies
layout(location = 1) out vec4 frontColor;
#endif
layout(location = 0) out vec4 color;

// The share of the light that one metre of haze scatters.
float GetScattering(vec3 position) {
    const float cloudSize = 12;  // metres after which the clouds repeat
    // Whole repeats when the time starts over.
    const vec3 drift = FogTime * vec3(0.012, -0.005, 0.007);
    const float clouds = 2 * textureLod(t7_s1, position / cloudSize + drift, 0).r;
    float density = 0;
    for (int box = 0; box < maxSmokeCount; ++box) {
        const vec3 inside = 1 - abs((smokes[box].toUnitCube * vec4(position, 1)).xyz);
        const vec3 fade = smoothstep(0, max(smokes[box].fadingShare, 0.01), inside);
        density += smokes[box].density * mix(clouds, 1, smokes[box].evenness) * fade.x * fade.y * fade.z;
    }
    return 0.1 * density;
}

// Henyey and Greenstein 1941: haze scatters mostly forwards. The cosine is that between the ways of
// the light before and after.
float GetPhase(float cosine) {
    const float g = 0.6;
    const float inverse = inversesqrt(1 + g * g - 2 * g * cosine);
    return (1 - g * g) / (4 * pi) * inverse * inverse * inverse;
}

// From 0 to 1, and the same in every frame, so that still haze stands still.
float GetBlueNoise() {
    const float noise = texelFetch(t13, ivec2(gl_FragCoord.xy) % textureSize(t13, 0), 0).r;
    return fract(noise * (255.0 / 256) + 0.5 / 256 + SampleShift);
}

// Stretches of a ray are (from, to) in metres, and empty unless from < to.
vec2 Intersect(vec2 a, vec2 b) { return vec2(max(a.x, b.x), min(a.y, b.y)); }

// The part of a stretch in which `start + metres * rate` is positive.
vec2 KeepPositive(vec2 stretch, float start, float rate) {
    const float zero = -start / (abs(rate) < 1e-12 ? 1e-12 : rate);
    return rate > -1e-12 ? vec2(max(stretch.x, zero), stretch.y) : vec2(stretch.x, min(stretch.y, zero));
}

// The ray of this pixel.
struct HazeRay {
    vec3 origin;
    vec3 direction;
    vec2 stretch;       // in which it runs through haze, up to what it meets
    float transparent;  // metres to the first transparent body
};

HazeRay GetHazeRay() {
    const ivec2 pixel = ivec2(gl_FragCoord.xy);
    const vec2 share = gl_FragCoord.xy / views[0].viewportSize;
    const vec2 clip = vec2(share.x * 2 - 1, 1 - share.y * 2);
    // In the view, since far from the origin the world's coordinates are too coarse for directions.
    const vec3 near = Project(views[0].inverseProjection, vec3(clip, 0));
    const vec3 further = Project(views[0].inverseProjection, vec3(clip, 0.5));
    const mat3 toWorld = inverse(mat3(views[0].view));
    HazeRay ray;
    ray.origin = views[0].cameraPosition.xyz + toWorld * near;
    ray.direction = normalize(toWorld * (further - near));
    ray.transparent = 0;
#if defined TRANSP
    ray.transparent = distance(near, Project(views[0].inverseProjection, vec3(clip, texelFetch(t8, pixel, 0).r)));
#endif
    vec2 hazy = vec2(1e9, 0);
    for (int box = 0; box < maxSmokeCount; ++box) {
        const vec3 start = (smokes[box].toUnitCube * vec4(ray.origin, 1)).xyz;
        const vec3 rate = mat3(smokes[box].toUnitCube) * ray.direction;
        vec2 within = vec2(0, 1e9);
        for (int axis = 0; axis < 3; ++axis)
            within = KeepPositive(KeepPositive(within, 1 + start[axis], rate[axis]), 1 - start[axis], -rate[axis]);
        if (box < SmokeCount && within.x < within.y)
            hazy = vec2(min(hazy.x, within.x), max(hazy.y, within.y));
    }
    const vec3 end = Project(views[0].inverseProjection, vec3(clip, texelFetch(t6, pixel, 0).r));
    ray.stretch = Intersect(hazy, vec2(0, distance(near, end)));
    if (reflectionPlane.enabled) {
        const vec4 plane = reflectionPlane.plane * -sign(dot(reflectionPlane.plane, views[0].cameraPosition));
        ray.stretch = KeepPositive(ray.stretch, dot(plane, vec4(ray.origin, 1)), dot(plane.xyz, ray.direction));
    }
    return ray;
}

// All the haze of a pixel, and what of it lies in front of the transparent bodies.
void WriteHaze(vec3 whole, vec3 front) {
#if defined TRANSP
    color = vec4(LimitLight(whole - front), 0);
    frontColor = vec4(LimitLight(front), 0);
#else
    color = vec4(LimitLight(whole), 0);
#endif
}

#endif
