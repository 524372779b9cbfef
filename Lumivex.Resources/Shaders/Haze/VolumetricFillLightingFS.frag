// Fill light comes from all sides, so haze scatters it evenly. The falloff of each cluster has an
// exact integral along the ray; only the density is sampled, where most of that light is.
#include "Haze/Smoke.glsl"
#include "Lights/Fill.glsl"

void main() {
    const HazeRay ray = GetHazeRay();
    const float noise = GetBlueNoise();
    const uint count = ray.stretch.x < ray.stretch.y ? fillClusterCount : 0;
    const vec3 stops = vec3(ray.stretch.x, min(max(ray.transparent, ray.stretch.x), ray.stretch.y), ray.stretch.y);
    // Few in a live frame, which is blurred. A still would show that as grain.
    const int sampleCount = clamp(BeamSampleCount / 8, 1, 32);
    vec3 whole = vec3(0), front = vec3(0);
    for (uint cluster = 0; cluster < count; ++cluster) {
        const vec3 offset = fillClusters[cluster].position - ray.origin;
        const float nearest = dot(offset, ray.direction);
        const float reach = length(vec2(length(cross(offset, ray.direction)), fillRadius));
        const vec3 angles = atan((stops - nearest) / reach);
        float scattering = 0;
        for (int index = 0; index < sampleCount; ++index) {
            const float share = (index + fract(noise + 0.618034 * cluster)) / sampleCount;
            const float metres = nearest + reach * tan(mix(angles.x, angles.z, share));
            scattering += GetScattering(ray.origin + metres * ray.direction) / sampleCount;
        }
        const vec3 light = GetFillCandela(cluster) * scattering / (4 * pi * reach);
        whole += light * (angles.z - angles.x);
        front += light * (angles.y - angles.x);
    }
    WriteHaze(whole, front);
}
