#version 460
#extension GL_GOOGLE_include_directive : require
// One cell of a lamp, as its iris and its blades leave it.
#include "Apertures/Quad.glsl"

layout(CONSTANTS(3)) uniform ParameterBuffer {
    vec4 blades[4];  // the direction that each comes from, and the distance of its edge
    vec3 cellColor;
    float bladeBlur;
    float radius;
    float innerRadius;
    float middleAngle;  // of a sector, clockwise from the right
    float halfAngle;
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
    const float fromMiddle = length(place);
    float open = radius > 0 ? GetCoverage(radius - fromMiddle, 0) : 0;
    if (innerRadius > 0)
        open *= GetCoverage(fromMiddle - innerRadius, 0);
    if (halfAngle < pi) {
        const float cosine = GetTurnedPlace(middleAngle).x / max(fromMiddle, 1e-6);
        open *= GetCoverage((halfAngle - acos(clamp(cosine, -1, 1))) * fromMiddle, 0);
    }
    if (stripCount > 0 && gapShare > 0)
        open *= gapShare < 1 ? GetStripCoverage() : 0;
    for (int blade = 0; blade < 4; ++blade)
        open *= GetCoverage(blades[blade].z - dot(place, blades[blade].xy), bladeBlur);
    color = vec4(cellColor * open, 1);
}
