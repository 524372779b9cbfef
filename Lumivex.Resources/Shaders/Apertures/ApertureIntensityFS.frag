// Mixes the profiles of both ends of a zoom. All three images hold the root of the intensity.
#include "Apertures/Quad.glsl"

layout(CONSTANTS(3)) uniform ParameterBuffer {
    float zoom;  // 1 is narrow
    float filamentAngle;
};

uniform sampler2D t6_s0;  // narrow
uniform sampler2D t7_s0;  // wide

void main() {
    const vec2 turned = GetTurnedPlace(filamentAngle);
    // Their rims run through the middles of their outermost texels.
    const vec2 texCoord = 0.5 + turned * (0.5 - 0.5 / vec2(textureSize(t6_s0, 0)));
    const float intensity = mix(Square(textureLod(t7_s0, texCoord, 0).r),
                                Square(textureLod(t6_s0, texCoord, 0).r), Saturate(zoom));
    const float inside = GetCoverage(1 - max(abs(turned.x), abs(turned.y)), 0);
    color = vec4(vec3(sqrt(intensity * inside)), 1);
}
