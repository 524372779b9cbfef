#include "Lights/FillEmitter.glsl"

uniform sampler2DArray t6_s0;

// Each read takes four texels of the smallest level, which has 32 by 32.
const int gridSize = 16;

void main() {
    const float level = textureQueryLevels(t6_s0) - 1;
    vec3 sum = vec3(0);
    for (int index = 0; index < gridSize * gridSize; ++index) {
        const vec2 place = (vec2(index % gridSize, index / gridSize) + 0.5) / gridSize;
        sum += textureLod(t6_s0, vec3(place, slice), level).rgb;
    }
    color = vec4(LimitLight(factor * sum / (gridSize * gridSize)), 0);
}
