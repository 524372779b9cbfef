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

// Lux, from all sides alike.
vec3 GetFillIlluminance(vec3 position) {
    vec3 sum = vec3(0);
    for (uint index = 0; index < fillClusterCount; ++index) {
        const vec3 offset = fillClusters[index].position - position;
        const vec3 pictured = texelFetch(t11, ivec2(index, 0), 0).rgb * fillLumensPerTexel;
        sum += (fillClusters[index].lumens + pictured) / (dot(offset, offset) + Square(fillRadius));
    }
    return sum * (fillLevel * fillShare / (4 * pi));
}

#endif
