// What a gobo lets through.
#include "Apertures/Quad.glsl"
#include "Common/Color.glsl"

layout(CONSTANTS(3)) uniform ParameterBuffer {
    float angle;
    float radius;    // that its picture fills
    float surround;  // what passes outside that
};

uniform sampler2D t6_s0;

void main() {
    const vec3 picture = texture(t6_s0, GetTurnedPlace(angle) / (2 * radius) + 0.5).rgb;
    const float inside = GetCoverage(radius - length(place), 0);
    color = vec4(mix(vec3(surround), Rec709ToAp1Factor(LimitLight(picture)), inside), 1);
}
