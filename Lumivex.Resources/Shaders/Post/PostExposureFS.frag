// From the light of the scene to the picture: exposure, white balance and the tone scale of ACES.
// Writes the share of the display's peak, encoded as sRGB, and for FxaaFS the luma in alpha.
#include "Common/Color.glsl"
#include "Common/Lumivex.glsl"
#include "Common/Math.glsl"

layout(location = 0) out vec4 color;

layout(CONSTANTS(3)) uniform ParameterBuffer {
    float exposureCompensation;  // stops
    bool autoExposure;
    int colorSpace;
    float hueClamp;
    mat4 whiteBalanceTransform;
    float log10_minX, log10_midX, log10_maxX;
    float minY, maxY;
    vec4 coefs[6];  // of the low half, of the high half; see ToneScale.h
} params;

uniform sampler2D t6;
uniform sampler2D t7;  // the adapted luminance

const float midGrey = 0.18;
const float fixedLuminance = 90;  // cd/m² that are middle grey without automatic exposure
const float log10Of2 = 0.30103;

// The curve takes equal components for white. Bradford's adaptation, within ACEScg.
const mat3 d65ToAcesWhite = mat3(
    1.0155755, 0.0005831, -0.0001005,
    0.0090097, 0.9958247, 0.0025121,
    -0.0015714, 0.0007589, 0.9243041);
const mat3 acesWhiteToD65 = mat3(
    0.9846686, -0.0005767, 0.0001086,
    -0.0089130, 1.0042001, -0.0027302,
    0.0016813, -0.0008255, 1.0818974);

// In cd/m² of the display. The curve is level beyond both of its ends.
float ApplyToneScale(float value) {
    const float x = clamp(log2(max(value, 1e-10)) * log10Of2, params.log10_minX, params.log10_maxX);
    const bool isHigh = x >= params.log10_midX;
    const float from = isHigh ? params.log10_midX : params.log10_minX;
    const float to = isHigh ? params.log10_maxX : params.log10_midX;
    const float knot = 3 * (x - from) / (to - from);

    vec3 c = vec3(0);
    float t = 0;
    for (int span = 0; span < 3; ++span) {
        const vec4 first = params.coefs[span], second = params.coefs[span + 1];
        const vec4 third = params.coefs[span + 2];
        if (knot >= span) {
            c = isHigh ? vec3(first.y, second.y, third.y) : vec3(first.x, second.x, third.x);
            t = knot - span;
        }
    }
    const float y = (c.x / 2 - c.y + c.z / 2) * t * t + (c.y - c.x) * t + (c.x + c.y) / 2;
    return max(exp2(y / log10Of2) - 1.01 * params.minY, 0);
}

// Each channel by itself turns bright colours to white, and shifts their hue on the way. The
// largest channel alone keeps the hue, however bright.
vec3 Tone(vec3 light) {
    const vec3 apart = vec3(ApplyToneScale(light.r), ApplyToneScale(light.g), ApplyToneScale(light.b));
    const vec3 together = light * (GetLargest(apart) / max(GetLargest(light), 1e-10));
    return mix(apart, together, Saturate(params.hueClamp));
}

// Triangular noise of one step, without which haze shows bands. Black stays black.
vec3 Dither(vec3 encoded) {
    uvec2 bits = uvec2(gl_FragCoord.xy) * 1664525u + 1013904223u;  // Jarzynski and Olano 2020
    for (int turn = 0; turn < 2; ++turn) {
        bits.x += bits.y * 1664525u;
        bits.y += bits.x * 1664525u;
        bits ^= bits >> 16;
    }
    const float noise = ((bits.x >> 8) - float(bits.y >> 8)) / (1 << 24);
    return encoded + noise * min(encoded, 1.0 / 255);
}

void main() {
    const float luminance = params.autoExposure ? texelFetch(t7, ivec2(0), 0).r : fixedLuminance;
    const float exposure = midGrey * exp2(params.exposureCompensation) / luminance;
    const vec3 scene = LimitLight(texelFetch(t6, ivec2(gl_FragCoord.xy), 0).rgb);
    const vec3 balanced = mat3(params.whiteBalanceTransform) * scene * exposure;
    const vec3 toned = acesWhiteToD65 * Tone(LimitLight(d65ToAcesWhite * balanced));

    vec3 shown = ap1ToRec709 * toned / params.maxY;
    if (params.colorSpace == hdrImageMode)
        shown = rec709ToRec2020 * shown;
    const vec3 encoded = EncodeSrgb(Saturate(shown));
    color = vec4(params.colorSpace == 0 ? Dither(encoded) : encoded, GetRec709Luminance(encoded));
}
