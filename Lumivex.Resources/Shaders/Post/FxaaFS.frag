// Fast approximate anti-aliasing (Lottes 2009): finds the edge through a pixel by its luma, follows
// it to both ends, and blends across it by how far the pixel lies along the step.
#include "Common/Color.glsl"
#include "Common/Math.glsl"
#include "Screen/Region.glsl"

layout(location = 0) in vec2 texCoord;
layout(location = 0) out vec4 color;

layout(CONSTANTS(3)) uniform ParameterBuffer {
    RegionMapping region;
    float outputScale;
};
uniform sampler2D t6_s0;  // encoded, with the luma in alpha

const float minContrast = 0.0312, minRelativeContrast = 0.125;
const float subpixelBlend = 0.5;
const float searchSteps[] = {1, 1.5, 2, 2, 4, 12};

vec4 Fetch(vec2 offset) {
    return SampleRegion(t6_s0, region, texCoord + offset / textureSize(t6_s0, 0));
}
float GetLuma(float x, float y) { return Fetch(vec2(x, y)).a; }

// How far the edge goes on, and how the luma there differs from that on the edge
vec2 FindEnd(vec2 start, vec2 along, float edgeLuma, float threshold) {
    vec2 end = vec2(0);
    for (int i = 0; i < searchSteps.length() && abs(end.y) < threshold; ++i) {
        end.x += searchSteps[i];
        end.y = Fetch(start + along * end.x).a - edgeLuma;
    }
    return end;
}

// Where to read the picture, in pixels from this one
vec2 GetBlendOffset(float centre) {
    const float n = GetLuma(0, -1), s = GetLuma(0, 1), w = GetLuma(-1, 0), e = GetLuma(1, 0);
    const float brightest = max(max(max(n, s), max(w, e)), centre);
    const float contrast = brightest - min(min(min(n, s), min(w, e)), centre);
    if (contrast < max(minContrast, brightest * minRelativeContrast))
        return vec2(0);

    const float nw = GetLuma(-1, -1), ne = GetLuma(1, -1), sw = GetLuma(-1, 1), se = GetLuma(1, 1);
    const bool isLevel =
        abs(nw + sw - 2 * w) + 2 * abs(n + s - 2 * centre) + abs(ne + se - 2 * e) >=
        abs(nw + ne - 2 * n) + 2 * abs(w + e - 2 * centre) + abs(sw + se - 2 * s);
    const float before = isLevel ? n : w, after = isLevel ? s : e;
    const bool isBefore = abs(before - centre) >= abs(after - centre);
    const float beyond = isBefore ? before : after;
    const vec2 along = isLevel ? vec2(1, 0) : vec2(0, 1);
    const vec2 across = isBefore ? -along.yx : along.yx;

    const float edgeLuma = (centre + beyond) / 2, threshold = abs(beyond - centre) / 4;
    const vec2 back = FindEnd(across / 2, -along, edgeLuma, threshold);
    const vec2 ahead = FindEnd(across / 2, along, edgeLuma, threshold);
    const vec2 nearer = back.x < ahead.x ? back : ahead;
    const bool isOnStep = (nearer.y < 0) != (centre < edgeLuma);
    const float edgeBlend = isOnStep ? 0.5 - nearer.x / (back.x + ahead.x) : 0;

    const float around = (2 * (n + s + w + e) + nw + ne + sw + se) / 12;
    const float speck = smoothstep(0, 1, abs(around - centre) / contrast);
    return across * max(edgeBlend, Square(speck) * subpixelBlend);
}

void main() {
    const vec3 encoded = Fetch(GetBlendOffset(GetLuma(0, 0))).rgb;
    color = vec4(DecodeSrgb(encoded) * outputScale, 1);
}
