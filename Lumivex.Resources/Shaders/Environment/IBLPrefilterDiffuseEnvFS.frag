// Sums every texel of a small level. A few samples would make blotches of a sun.
#include "Environment/CubeFace.glsl"

uniform samplerCube t6_s0;

const int gridSize = 16;

void main() {
    const vec3 normal = GetDirection();
    const float level = log2(float(textureSize(t6_s0, 0).x) / gridSize);
    vec4 sum = vec4(0);
    for (int index = 0; index < 6 * gridSize * gridSize; ++index) {
        const vec2 cell = vec2(index % gridSize, index / gridSize % gridSize);
        const vec3 point = GetCubePoint(index / (gridSize * gridSize), (cell + 0.5) / gridSize);
        // The cosine times the solid angle, which falls with the cube of the distance
        const float weight = max(dot(normal, point), 0) / Square(dot(point, point));
        sum += vec4(textureLod(t6_s0, point, level).rgb, 1) * weight;
    }
    color = sum / sum.a;
}
