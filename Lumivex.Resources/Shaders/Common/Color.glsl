// Light is linear ACEScg (AP1): lux where it arrives, cd/m² where it is seen. No conversion adapts
// the white, so the white of pictures and screens is (0.978, 1.003, 1.079).
#ifndef COMMON_COLOR
#define COMMON_COLOR

// Leaves room below the largest half float, 65,504.
const float maxLight = 60000;

// Rec. 709 has the primaries of sRGB. Both stand on the left of a linear colour.
const mat3 rec709ToAp1 = mat3(0.603203, 0.070129, 0.022182,
                              0.326327, 0.919895, 0.116076,
                              0.047984, 0.012761, 0.940793);
const mat3 ap1ToRec709 = mat3(1.730979, -0.131622, -0.024574,
                              -0.603947, 1.134868, -0.125781,
                              -0.080095, -0.008680, 1.065893);

// The value of OutputColorMode whose pictures have the primaries of Rec. 2020
const int hdrImageMode = 3;
const mat3 rec709ToRec2020 = mat3(0.627404, 0.069097, 0.016391,
                                  0.329283, 0.919540, 0.088013,
                                  0.043313, 0.011362, 0.895595);

// For a texel that multiplies another colour: white must leave that as it is.
vec3 Rec709ToAp1Factor(vec3 color) { return rec709ToAp1 * color / (rec709ToAp1 * vec3(1)); }

float GetLuminance(vec3 ap1) { return dot(ap1, vec3(0.27222872, 0.67408174, 0.05368952)); }
float GetRec709Luminance(vec3 color) { return dot(color, vec3(0.2126, 0.7152, 0.0722)); }

// Light as targets hold it: nothing negative, too bright or NaN. Keeps the hue. What takes the place
// of other light, as a mirror does under a panorama, adds the difference of two.
vec3 LimitLight(vec3 light) {
    light = clamp(mix(light, vec3(0), isnan(light)), 0, 1e30);
    return light * (maxLight / max(max(light.r, light.g), max(light.b, maxLight)));
}

vec3 EncodeSrgb(vec3 linear) {
    return mix(12.92 * linear, 1.055 * pow(max(linear, 0), vec3(1 / 2.4)) - 0.055,
               greaterThan(linear, vec3(0.0031308)));
}

vec3 DecodeSrgb(vec3 encoded) {
    return mix(encoded / 12.92, pow((max(encoded, 0) + 0.055) / 1.055, vec3(2.4)),
               greaterThan(encoded, vec3(0.04045)));
}

#endif
