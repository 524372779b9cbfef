// What ShadowCellVS tells the pixels of one map. ShadowMapRenderer.cpp explains the values.
#if defined VERTEX
#define VARYING out
#else
#define VARYING in
#endif

layout(location = 0) VARYING vec2 atlasTexel;
layout(location = 1) VARYING vec2 slope;  // of its ray to the view's axis; 0 unless distances are radial
layout(location = 2) flat VARYING ivec4 cellBounds;  // its first and its last texel
layout(location = 3) flat VARYING vec3 distances;    // near, start, far
layout(location = 4) flat VARYING int blurRadius;
layout(location = 5) flat VARYING float blurFalloff;  // the weight of the next texel
