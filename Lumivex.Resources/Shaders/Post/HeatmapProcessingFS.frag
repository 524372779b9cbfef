// Shows lux on the Turbo scale (Mikhailov 2019).
#include "Common/Color.glsl"
#include "Common/Math.glsl"
#include "Screen/Region.glsl"

layout(location = 0) in vec2 texCoord;
layout(location = 0) out vec4 color;

layout(CONSTANTS(3)) uniform ParameterBuffer {
    RegionMapping region;
    float Min, Max;
};
uniform sampler2D t6_s2;  // alpha is 0 where there is no focus plane

// The published polynomial; encoded as sRGB.
vec3 GetTurbo(float x) {
    const vec3 terms[] = {{0.13572138, 0.09140261, 0.10667330},
                          {4.61539260, 2.19418839, 12.64194608},
                          {-42.66032258, 4.84296658, -60.58204836},
                          {132.13108234, -14.18503333, 110.36276771},
                          {-152.94239396, 4.27729857, -89.90310912},
                          {59.28637943, 2.82956604, 27.34824973}};
    vec3 sum = vec3(0);
    for (int i = terms.length() - 1; i >= 0; --i)
        sum = sum * x + terms[i];
    return Saturate(sum);
}

void main() {
    const vec4 lux = SampleRegion(t6_s2, region, texCoord);
    if (lux.a == 0)
        discard;
    const float share = Saturate((GetLuminance(LimitLight(lux.rgb)) - Min) / (Max - Min));
    color = vec4(DecodeSrgb(GetTurbo(share)), 1);
}
