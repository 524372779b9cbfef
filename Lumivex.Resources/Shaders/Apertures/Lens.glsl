// A point of a lens, as ApertureVS gives it.
#include "Common/ReflectionPlane.glsl"
#include "Lights/Beam.glsl"

layout(location = 0) in vec3 position;
layout(location = 1) in vec2 inCell;  // from -1 to 1
layout(location = 2) flat in int cellIndex;

// How much of this pixel the lens covers.
float GetLensCoverage(int lens, Cell cell) {
    const float radius = length(inCell);
    const vec2 outwards = inCell / max(radius, 1e-4);
    const float pixel = max(length(vec2(dot(outwards, dFdx(inCell)), dot(outwards, dFdy(inCell)))), 1e-4);
    float coverage = lens == rectangularLens ? 1 : Saturate((1 - radius) / pixel + 0.5);
    if (lens == ringLens) {
        const float first = min(cell.startAngle, cell.endAngle);
        const bool isInSector = mod(atan(-inCell.y, inCell.x) - first, 2 * pi) <= abs(cell.endAngle - cell.startAngle);
        coverage *= isInSector ? Saturate((radius - cell.innerRatio) / pixel + 0.5) : 0;
    }
    return IsBehindMirror(position) ? 0 : coverage;
}
