#include "Screen/Region.glsl"

layout(location = 0) in vec2 texCoord;
layout(location = 0) out vec4 color;

layout(CONSTANTS(3)) uniform ParameterBuffer {
    vec4 multiply;
    vec4 add;
    RegionMapping region;
};
uniform sampler2D t6_s0;

void main() { color = SampleRegion(t6_s0, region, texCoord) * multiply + add; }
