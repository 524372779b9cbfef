#include "Screen/Region.glsl"

layout(location = 0) in vec2 texCoord;

layout(CONSTANTS(3)) uniform ParameterBuffer { RegionMapping region; };
uniform sampler2D t6_s2;

// The farthest of four texels, so that a body does not swallow its own outline.
void main() {
    const vec2 halfTexel = 0.5 / textureSize(t6_s2, 0);
    const vec4 depths =
        textureGather(t6_s2, min(texCoord * region.Scaling, region.Clamp - halfTexel));
    gl_FragDepth = max(max(depths.x, depths.y), max(depths.z, depths.w));
}
