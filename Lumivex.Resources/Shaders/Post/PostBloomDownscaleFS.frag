// To a quarter of the size with the 13 taps of Jimenez 2014. The inner four cover all 16 pixels, so
// that a small lens does not flicker as it moves.
#include "Common/Color.glsl"
#include "Screen/Region.glsl"

layout(location = 0) in vec2 texCoord;
layout(location = 0) out vec4 color;

layout(CONSTANTS(3)) uniform ParameterBuffer {
    RegionMapping region;
    float bloomAmount;
};
uniform sampler2D t6_s0;

vec3 Tap(float x, float y) {
    return LimitLight(SampleRegion(t6_s0, region, texCoord + vec2(x, y) / textureSize(t6_s0, 0)).rgb);
}

void main() {
    const vec3 inner = Tap(-1, -1) + Tap(1, -1) + Tap(-1, 1) + Tap(1, 1) + Tap(0, 0);
    const vec3 sides = Tap(-3, 0) + Tap(3, 0) + Tap(0, -3) + Tap(0, 3);
    const vec3 corners = Tap(-3, -3) + Tap(3, -3) + Tap(-3, 3) + Tap(3, 3);
    color = vec4(LimitLight((inner / 8 + sides / 16 + corners / 32) * bloomAmount), 1);
}
