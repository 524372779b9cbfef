#include "Lights/FillEmitter.glsl"

uniform sampler2D t6_s1;

// Several reads, as a live picture may have no mipmaps.
const int gridSize = 4;

void main() {
    const float spacing = 1 / (regionSize * gridSize);
    const float level = log2(textureSize(t6_s1, 0).x * spacing);
    vec3 sum = vec3(0);
    for (int index = 0; index < gridSize * gridSize; ++index) {
        const vec2 place = region + (vec2(index % gridSize, index / gridSize) + 0.5) * spacing;
        sum += textureLod(t6_s1, vec2(place.x, 1 - place.y), level).rgb;
    }
    color = vec4(LimitLight(factor * (rec709ToAp1 * sum) / (gridSize * gridSize)), 0);
}
