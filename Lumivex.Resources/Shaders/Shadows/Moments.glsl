// Shadow maps hold the first powers of a depth from -1 to 1, which filtering leaves meaningful: four
// of the depth itself (USE_MSM32), or two of its exponential (USE_VSM).
#ifndef SHADOWS_MOMENTS
#define SHADOWS_MOMENTS
#include "Common/Math.glsl"

// Spends the precision near the light, where casters and receivers lie closest.
float GetShadowDepth(float metres, float farMetres) {
    return 2 * log2(1 + max(metres, 0)) / log2(1 + farMetres) - 1;
}

#if !defined USE_MSM32
// Casters lie at almost the same depth in a hall of 500 m. The exponential tells them apart, so that no
// light comes through the nearer one's shadow on the other (Lauritzen and McCool 2008).
const float contrast = 30;
float Warp(float depth) { return exp(contrast * depth); }
#endif

vec4 GetMoments(float depth) {
#if !defined USE_MSM32
    depth = Warp(depth);
#endif
    const float square = depth * depth;
    return vec4(depth, square, square * depth, square * square);
}

// The most light that a mean and a variance allow: Chebyshev's bound (Donnelly and Lauritzen 2006)
float GetMostLight(float mean, float variance, float depth) {
    return variance / (variance + Square(max(depth - mean, 0)));
}

const float farApart = 3e-5;  // the variance of depths 35 cm apart, 9 m from the lamp

// Bounds let some light through close behind a caster, and behind two. Where the depths in a texel lie close
// together, the faintest of it is cut off. Where they lie far apart it only fades, or the shadow of a truss would
// break into black blotches that jump while the lamp moves.
float CutBleeding(float share, float variance, float farVariance) {
    const float cut = Saturate((share - 0.2) / 0.8), faded = 4 * Square(share) / (1 + 3 * share);
    return mix(cut, faded, variance / (variance + farVariance));
}

// The share of the light that arrives at a depth.
#if defined USE_MSM32
// Hamburger moment shadow mapping (Peters and Klein 2015)
float GetLitShare(vec4 moments, float depth) {
    const vec4 b = mix(moments, vec4(0, 0.375, 0, 0.375), 3e-7);  // against rounding
    const float d22 = b.y - b.x * b.x, l32d22 = b.z - b.x * b.y;
    const float d33d22 = (b.w - b.y * b.y) * d22 - l32d22 * l32d22;
    const float l32 = l32d22 / d22;
    vec3 c = vec3(1, depth - b.x, 0);
    c.z = (depth * depth - b.y - l32 * c.y) * d22 / d33d22;
    c.y = c.y / d22 - l32 * c.z;
    c.x -= dot(c.yz, b.xy);
    const float p = c.y / c.z, root = sqrt(max(p * p / 4 - c.x / c.z, 0));
    const float near = -p / 2 - root, far = -p / 2 + root;
    const vec4 s = far < depth ? vec4(near, depth, 1, 1) : near < depth ? vec4(depth, near, 0, 1) : vec4(0);
    const float quotient = (s.x * far - b.x * (s.x + far) + b.y) / ((far - s.y) * (depth - near));
    const float shadow = s.z + s.w * quotient;
    // Where all casters lie at one depth, rounding spoils the roots, but not the mean.
    const float most = GetMostLight(b.x, max(d22, 1e-7), depth);
    // Faint light is cut off behind all casters too, as on the floor below a riser: 9 m from the lamp, half a metre
    // behind them is enough. This is the depth of the farthest where they lie at two, and near it elsewhere.
    const float farthest = l32 / 2 + sqrt(Square(l32 / 2 - b.x) + max(d22, 0));
    const float farVariance = farApart + 100 * Square(max(0, depth - farthest));
    return CutBleeding(s.w == 0 || isnan(shadow) ? most : clamp(1 - shadow, 0, most), d22, farVariance);
}
#else
float GetLitShare(vec4 moments, float depth) {
    const float warped = Warp(min(depth, 1.1));  // beyond the map all is dark, and must stay finite
    const float unit = Square(contrast * warped);  // what a small variance in depth is multiplied by here
    const float variance = max(moments.y - moments.x * moments.x, 1e-7 * unit);
    return CutBleeding(GetMostLight(moments.x, variance, warped), variance, farApart * unit);
}
#endif

#endif
