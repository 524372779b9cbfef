// Tells whether two texels of the haze end at the same body, and so may be mixed.
#include "Common/Depth.glsl"

// Distances that differ by this share count half.
const float distanceTolerance = 0.04;

// Far away, differences count less: towards the horizon a floor's own would part every texel from
// its neighbours, and beams in front of it would turn into checks.
float GetHazyDistance(float depth) {
    const float metres = GetViewDistance(depth);
    return metres / (1 + metres / 20);
}

float GetDistanceError(float a, float b) { return abs(a - b) / (min(a, b) * distanceTolerance); }

// It falls steeply, as a beam may be a thousand times brighter than what stands before it.
float GetLikeness(float error) { return 1 / (1 + error * error * error * error); }
