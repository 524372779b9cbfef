// The mean of the moments of a texel's samples.
#include "Shadows/Moments.glsl"
#include "Shadows/ShadowCell.glsl"

layout(location = 0) out vec4 moments;  // a map of two channels keeps the first two

#if defined MULTISAMPLED
uniform sampler2DMS t6;
#else
uniform sampler2D t6;
#endif

// The last argument of texelFetch is the sample, or else the level 0.
vec4 GetSampleMoments(int index) {
    const float along = distances.x / max(texelFetch(t6, ivec2(atlasTexel), index).r, 1e-12);
    const float metres = along * length(vec3(slope, 1)) - distances.y;
    return GetMoments(min(GetShadowDepth(metres, distances.z), 1));
}

void main() {
    moments = GetSampleMoments(0);
#if defined MULTISAMPLED
    moments = (moments + GetSampleMoments(1)) / 2;
    if (textureSamples(t6) == 4)
        moments = moments / 2 + (GetSampleMoments(2) + GetSampleMoments(3)) / 4;
#endif
}
