// A point of a lens, as ApertureVS gives it.
#include "Common/ReflectionPlane.glsl"
#include "Lights/Beam.glsl"

layout(location = 0) in vec3 position;
layout(location = 1) in vec2 inCell;  // from -1 to 1
layout(location = 2) flat in int cellIndex;

// The size of a pixel in a direction across the cell.
float GetPixelAlong(vec2 direction) {
    return max(length(vec2(dot(direction, dFdx(inCell)), dot(direction, dFdy(inCell)))), 1e-4);
}

// How much of this pixel the lens covers. One that is narrower than a pixel fills none.
float GetLensCoverage(int lens, Cell cell) {
    const float radius = length(inCell);
    const vec2 outwards = radius > 1e-4 ? inCell / radius : vec2(1, 0);
    const float pixel = GetPixelAlong(outwards), across = GetPixelAlong(vec2(-outwards.y, outwards.x));
    const float disc = Saturate(min((1 - radius) / pixel + 0.5, 2 / pixel)) * min(2 / across, 1);
    float coverage = lens == rectangularLens ? 1 : disc;
    if (lens == ringLens) {
        const float first = min(cell.startAngle, cell.endAngle);
        const bool isInSector = mod(atan(-inCell.y, inCell.x) - first, 2 * pi) <= abs(cell.endAngle - cell.startAngle);
        coverage *= isInSector ? Saturate((radius - cell.innerRatio) / pixel + 0.5) : 0;
    }
    return IsBehindMirror(position) ? 0 : coverage;
}
