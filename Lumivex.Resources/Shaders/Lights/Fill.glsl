// The soft light of the clusters that FillLightingRenderer::BindClusters binds.
#ifndef LIGHTS_FILL
#define LIGHTS_FILL
#include "Common/Lumivex.glsl"
#include "Common/Math.glsl"

struct FillCluster {
    vec3 position;
    vec3 lumens;  // without those of its texel
};

layout(CONSTANTS(4)) uniform FillBuffer {
    uint fillClusterCount;
    float fillLevel;
    float fillLumensPerTexel;
    FillCluster fillClusters[16];
};

uniform sampler2D t11;

const float fillShare = 0.2;  // of the light that comes back from the venue
const float fillRadius = 5;   // metres; a cluster is a cloud, and no brighter within

// The lux that a cluster gives, times the squared distance with the squared radius added.
vec3 GetFillCandela(uint cluster) {
    const vec3 pictured = texelFetch(t11, ivec2(cluster, 0), 0).rgb * fillLumensPerTexel;
    return (fillClusters[cluster].lumens + pictured) * (fillLevel * fillShare / (4 * pi));
}

// Lux. The light wraps round: a surface that turns away from a distant cluster keeps a third of it,
// and within a cluster it comes from all sides. Without a normal it counts whole.
vec3 GetFillIlluminance(vec3 position, vec3 normal) {
    vec3 sum = vec3(0);
    for (uint cluster = 0; cluster < fillClusterCount; ++cluster) {
        const vec3 offset = fillClusters[cluster].position - position;
        const float falloff = 1 / (dot(offset, offset) + Square(fillRadius));
        const float away = length(offset) * length(normal) - dot(offset, normal);
        sum += GetFillCandela(cluster) * falloff * (1 - away * sqrt(falloff) / 3);
    }
    return sum;
}

#endif
