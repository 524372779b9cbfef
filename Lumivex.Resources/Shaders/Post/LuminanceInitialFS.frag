// The mean luminance of each of 64 x 64 cells of the picture. It is a plain mean: by that of the
// logarithms a black stage would blow out the beams.
#include "Common/Color.glsl"
#include "Screen/Region.glsl"

layout(location = 0) in vec2 texCoord;
layout(location = 0) out vec4 luminance;

layout(CONSTANTS(3)) uniform ParameterBuffer { RegionMapping region; };
uniform sampler2D t6_s0;

const float cellSize = 1.0 / 64;
// In cd/m². A lens that looks at the camera must not darken the stage.
const float maxLuminance = 2880;

void main() {
    float sum = 0;
    for (int i = 0; i < 16; ++i) {
        const vec2 place = texCoord + (vec2(i & 3, i >> 2) - 1.5) / 4 * cellSize;
        sum += min(GetLuminance(LimitLight(SampleRegion(t6_s0, region, place).rgb)), maxLuminance);
    }
    luminance = vec4(sum / 16);
}
