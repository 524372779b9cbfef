// A depth buffer at half its size or less. Depths are chosen, never averaged: between a truss and
// the wall behind it there is nothing. With COPY the depth is also written as a colour.
#include "Common/Lumivex.glsl"

uniform sampler2D t6;

#if defined COPY
layout(location = 0) out vec4 copy;
#endif

void WriteDepth(float depth) {
    gl_FragDepth = depth;
#if defined COPY
    copy = vec4(depth);
#endif
}

// The texel that PointInterpolationFS takes
float ChooseFirst() { return texelFetch(t6, 2 * ivec2(gl_FragCoord.xy), 0).r; }

float FetchDepth(ivec2 texel) { return texelFetch(t6, clamp(texel, ivec2(0), textureSize(t6, 0) - 1), 0).r; }

// Whether the depth rises between two texels as it does before or behind them. Over a plane it rises
// evenly on the screen.
bool IsOnSlope(ivec2 a, ivec2 b, float depthA, float depthB) {
    const float rise = depthB - depthA;
    const float before = depthA - FetchDepth(2 * a - b), behind = FetchDepth(2 * b - a) - depthB;
    return min(abs(before - rise), abs(behind - rise)) <= 0.25 * abs(rise) + 1e-7;
}

// The nearest and the farthest in a checkerboard, so that both sides of an edge are kept. On a slope it
// is the nearest alone: towards the horizon the two lie so far apart that the haze would show the checks.
// `scaling` is how much the picture shrinks beyond a half.
float ChooseExtreme(vec2 scaling) {
    const ivec2 first = ivec2((2 * gl_FragCoord.xy - 0.5) * scaling);
    const ivec2 last = ivec2((2 * gl_FragCoord.xy + 0.5) * scaling);
    const ivec2 right = ivec2(last.x, first.y), below = ivec2(first.x, last.y);
    const vec4 depths = vec4(FetchDepth(first), FetchDepth(right), FetchDepth(below), FetchDepth(last));
    const bool isEven = (int(gl_FragCoord.x) + int(gl_FragCoord.y) & 1) == 0;
    return isEven || (IsOnSlope(first, last, depths.x, depths.w) && IsOnSlope(right, below, depths.y, depths.z))
               ? min(min(depths.x, depths.y), min(depths.z, depths.w))
               : max(max(depths.x, depths.y), max(depths.z, depths.w));
}
