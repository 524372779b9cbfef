// One cell of a lamp, as its iris and its blades leave it.
#include "Apertures/Quad.glsl"

layout(CONSTANTS(3)) uniform ParameterBuffer {
    vec4 blades[4];  // the direction that each comes from, and the distance of its edge
    float bladeBlur;
    float radius;
    float stripCount;
    float gapShare;
};

// How much of the strips from the left edge to x, in strips, is no gap.
float GetLitLength(float x) {
    return floor(x) * (1 - gapShare) + clamp(fract(x) - gapShare / 2, 0, 1 - gapShare);
}

float GetStripCoverage() {
    const float x = (place.x + 1) / 2 * stripCount;
    const float width = max(fwidth(x), 1e-3);
    return (GetLitLength(x + width / 2) - GetLitLength(x - width / 2)) / width;
}

void main() {
    float open = radius > 0 ? GetCoverage(radius - length(place), 0) : 0;
    if (stripCount > 0 && gapShare > 0)
        open *= gapShare < 1 ? GetStripCoverage() : 0;
    for (int blade = 0; blade < 4; ++blade)
        open *= GetCoverage(blades[blade].z - dot(place, blades[blade].xy), bladeBlur);
    color = vec4(vec3(open), 1);
}
