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

// The nearest and the farthest in a checkerboard, so that both sides of an edge are kept.
// `scaling` is how much the picture shrinks beyond a half.
float ChooseExtreme(vec2 scaling) {
    const ivec2 first = ivec2((2 * gl_FragCoord.xy - 0.5) * scaling);
    const ivec2 last = ivec2((2 * gl_FragCoord.xy + 0.5) * scaling);
    const vec4 depths =
        vec4(texelFetch(t6, first, 0).r, texelFetch(t6, ivec2(last.x, first.y), 0).r,
             texelFetch(t6, ivec2(first.x, last.y), 0).r, texelFetch(t6, last, 0).r);
    const bool isEven = (int(gl_FragCoord.x) + int(gl_FragCoord.y) & 1) == 0;
    return isEven ? min(min(depths.x, depths.y), min(depths.z, depths.w))
                  : max(max(depths.x, depths.y), max(depths.z, depths.w));
}
