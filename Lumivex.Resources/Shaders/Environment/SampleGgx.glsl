#include "Common/Math.glsl"

// One of `count` half vectors about z, spread as GGX has them: Hammersley's points (Karis 2013).
vec3 SampleGgx(uint index, uint count, float alpha) {
    const float share = (index + 0.5) / count;
    const float turn = 2 * pi * (bitfieldReverse(index) / 4294967296.0 + 0.5 / count);
    const float squaredCosine = (1 - share) / (1 + (alpha * alpha - 1) * share);
    return vec3(sqrt(max(1 - squaredCosine, 0)) * vec2(cos(turn), sin(turn)), sqrt(squaredCosine));
}
