// The panorama as GGX reflects it head-on (Karis 2013). Each sample reads the level whose texels
// are as large as its share of the lobe (Křivánek and Colbert 2008).
#include "Common/Brdf.glsl"
#include "Environment/CubeFace.glsl"
#include "Environment/SampleGgx.glsl"

uniform samplerCube t6_s0;

void main() {
    const vec3 normal = GetDirection();
    const float sourceSize = textureSize(t6_s0, 0).x;
    const float finest = log2(sourceSize / targetSize);
    if (roughness == 0) {
        color = vec4(textureLod(t6_s0, normal, finest).rgb, 1);
        return;
    }
    // Rougher levels are smaller, and can afford more.
    const uint count = uint(64 * 128 / targetSize);
    const float alpha = roughness * roughness;
    const float texelAngle = 4 * pi / (6 * sourceSize * sourceSize);
    const vec3 tangent = normalize(cross(abs(normal.y) < 0.9999 ? vec3(0, 1, 0) : vec3(1, 0, 0), normal));
    const mat3 frame = mat3(tangent, cross(normal, tangent), normal);
    vec4 sum = vec4(0);
    for (uint index = 0; index < count; ++index) {
        const vec3 halfway = SampleGgx(index, count, alpha);
        const vec3 toLight = reflect(vec3(0, 0, -1), halfway);
        const float sampleAngle = 4 / (count * GetGgxDistribution(dot(halfway.xy, halfway.xy), alpha));
        const float level = max(0.5 * log2(sampleAngle / texelAngle) + 1, finest);
        sum += vec4(textureLod(t6_s0, frame * toLight, level).rgb, 1) * max(toLight.z, 0);
    }
    color = sum / sum.a;
}
