// The position of everything that is drawn flat. Fill, frame and text share a plane but no program,
// so all must come to the very same depth.
#include "Common/Lumivex.glsl"

invariant gl_Position;

layout(location = POSITION) in vec3 position;

#if defined USE_JOINTS_0
#include "Surfaces/Skinning.glsl"
layout(location = BLENDINDICES) in uvec4 joints;
layout(location = BLENDWEIGHT) in vec4 weights;
#endif

vec4 ToClipSpace(vec3 point) {
    precise vec4 clip = views[0].projection * (views[0].view * (objectTransform * vec4(point, 1)));
    return clip;
}

vec4 GetClipPosition() {
#if defined USE_JOINTS_0
    return ToClipSpace((GetSkinMatrix(joints, weights) * vec4(position, 1)).xyz);
#else
    return ToClipSpace(position);
#endif
}
