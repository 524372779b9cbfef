// A lens shows the candela that go towards the eye, spread over its area, and some stray light.
#include "Apertures/Lens.glsl"
#include "Common/Color.glsl"
#include "Common/Depth.glsl"

layout(location = 0) out vec4 color;

vec3 GetMeanImage(uint slot) {
    vec3 sum = vec3(0);
    for (int tap = 0; tap < 12; ++tap)  // on a spiral that covers the disc evenly
        sum += textureLod(beamImages, GetTexel(0.27 * sqrt(tap + 0.5) * vec2(cos(2.4 * tap), sin(2.4 * tap)), slot), 8).rgb;
    return sum / 12;
}

// The picture at this point of the lens. Derivatives would jump where the two triangles of a cell meet
// and at its rim, so the level follows from how much of the lens the pixel covers.
vec3 GetImageOnFace(Light light, uint slot) {
    const vec3 onFace = ToBeam(slot, vec4(position, 1));
    const float slant = dot(normalize(views[0].cameraPosition.xyz - position), light.direction);
    const float texel = 2 * light.coneTangent * light.apexDistance / light.imageSize;  // metres
    const float level = log2(max(GetPixelSize(position) / (max(slant, 0.05) * texel), 1));
    return textureLod(beamImages, GetTexel(onFace.xy / onFace.z, slot), level).rgb;
}

void main() {
    const Cell cell = cells[cellIndex];
    const uint slot = cell.light;
    const Light light = lights[slot];
    const float coverage = GetLensCoverage(light.lens, cell);
    const vec3 toEye = ToBeam(slot, vec4(views[0].cameraPosition.xyz - position, 0));
    const vec2 across = toEye.xy / max(toEye.z, 1e-6);
    const bool isInBeam = max(abs(across.x), abs(across.y)) < 1;
    const float share = GetProfile(light, slot, across, light.coneTangent) * GetBarnDoorShare(light, across);
    vec3 direct = vec3(isInBeam ? light.peakCandela * share / light.lensArea : 0);
    vec3 stray = vec3(light.lensLuminance);

    if (light.imageSize == 0) {
        direct *= cell.color;
        stray *= cell.color;
    } else if (light.peakCandela == 0) {  // it is looked at, and throws nothing
        stray *= cell.color * GetImageOnFace(light, slot);
    } else {
        direct *= textureLod(beamImages, GetTexel(across, slot), 0).rgb;
        stray *= GetMeanImage(slot);
    }
    // The steps of a Fresnel lens, where the pixels can tell them apart
    const float steps = 7 * length(inCell), contrast = 0.5 * Saturate(1 - 2 * fwidth(steps));
    const float pattern = light.lens == fresnelLens ? 1 + contrast * cos(2 * pi * steps) : 1;
    color = vec4(LimitLight(light.color * (direct + stray) * pattern) * coverage, 0);
}
