// Draws a caster into its light's cell of the atlas, and nothing of it beside that.
#include "Common/Lumivex.glsl"

layout(location = POSITION) in vec3 position;
#if defined USE_JOINTS_0
#include "Surfaces/Skinning.glsl"
layout(location = BLENDINDICES) in uvec4 joints;
layout(location = BLENDWEIGHT) in vec4 weights;
#endif

out float gl_ClipDistance[4];

void main() {
    vec4 point = vec4(position, 1);
#if defined USE_JOINTS_0
    point = GetSkinMatrix(joints, weights) * point;
#endif
    const vec4 clip = objectTransform * point;
    gl_ClipDistance[0] = clip.w + clip.x;
    gl_ClipDistance[1] = clip.w - clip.x;
    gl_ClipDistance[2] = clip.w + clip.y;
    gl_ClipDistance[3] = clip.w - clip.y;

    const vec2 cellCentre = uintBitsToFloat(uvec2(GetUserData(3, 0), GetUserData(3, 1)));
    const float cellScale = uintBitsToFloat(GetUserData(3, 2));
    gl_Position = vec4(clip.xy * cellScale + cellCentre * clip.w, clip.zw);
}
