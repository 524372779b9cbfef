#include "Screen/Region.glsl"

layout(location = 0) in vec2 texCoord;

layout(CONSTANTS(3)) uniform ParameterBuffer { RegionMapping region; };
uniform sampler2D t6_s2;

// The farthest of four texels, so that a body does not swallow its own outline. At the same size a pixel
// lies on the middle of one: a little aside, no rounding decides which three join it.
void main() {
    const vec2 halfTexel = 0.5 / textureSize(t6_s2, 0);
    const vec4 depths =
        textureGather(t6_s2, min(texCoord * region.Scaling + halfTexel / 4, region.Clamp - halfTexel));
    gl_FragDepth = max(max(depths.x, depths.y), max(depths.z, depths.w));
}
