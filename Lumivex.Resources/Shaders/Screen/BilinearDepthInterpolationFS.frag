#include "Screen/Region.glsl"

layout(location = 0) in vec2 texCoord;

layout(CONSTANTS(3)) uniform ParameterBuffer { RegionMapping region; };
uniform sampler2D t6_s2;

float GetFarthest(vec2 corner) {
    const vec4 depths = textureGather(t6_s2, corner);
    return max(max(depths.x, depths.y), max(depths.z, depths.w));
}

// The farthest of a texel and its neighbours on both sides, so that a line which lies on a floor or an edge
// of its own body is not swallowed by what rises from it towards the eye.
void main() {
    const vec2 halfTexel = 0.5 / textureSize(t6_s2, 0);
    const vec2 place = texCoord * region.Scaling;
    gl_FragDepth = max(GetFarthest(place - halfTexel), GetFarthest(min(place + halfTexel, region.Clamp - halfTexel)));
}
