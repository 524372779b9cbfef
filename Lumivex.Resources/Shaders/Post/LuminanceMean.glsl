// The mean of 4 x 4 texels
#include "Common/Lumivex.glsl"

layout(location = 0) out vec4 luminance;

uniform sampler2D t6;

void main() {
    float sum = 0;
    for (int i = 0; i < 16; ++i)
        sum += texelFetch(t6, 4 * ivec2(gl_FragCoord.xy) + ivec2(i & 3, i >> 2), 0).r;
    luminance = vec4(sum / 16);
}
