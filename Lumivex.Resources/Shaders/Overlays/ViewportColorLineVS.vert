#include "Overlays/FlatVertex.glsl"

// Widens a segment from A to B into two triangles. Its six vertices are A B B, B A A; each knows
// the other end.
layout(location = POSITION1) in vec3 otherEnd;
#if defined USE_JOINTS_0
layout(location = BLENDINDICES1) in uvec4 otherJoints;
layout(location = BLENDWEIGHT1) in vec4 otherWeights;
#endif

layout(CONSTANTS(7)) uniform LineBuffer { float lineWidth; };  // pixels

// Moves an end that lies before the near plane onto it, so that it can be divided by w.
vec4 CutAtNearPlane(vec4 end, vec4 other) {
    if (end.z >= 0 || other.z <= 0)
        return end;
    const vec4 cut = mix(end, other, end.z / (end.z - other.z));
    return vec4(cut.xy, 0, cut.w);
}

void main() {
    const vec4 uncut = GetClipPosition();
#if defined USE_JOINTS_0
    const vec4 otherUncut =
        ToClipSpace((GetSkinMatrix(otherJoints, otherWeights) * vec4(otherEnd, 1)).xyz);
#else
    const vec4 otherUncut = ToClipSpace(otherEnd);
#endif
    const vec4 end = CutAtNearPlane(uncut, otherUncut), other = CutAtNearPlane(otherUncut, uncut);
    gl_Position = end;

    const vec2 pixels = views[0].viewportSize / 2;
    const vec2 span = (other.xy / other.w - end.xy / end.w) * pixels;
    if (end.z < 0 || !(length(span) > 1e-4))
        return;
    const vec2 along = normalize(span);
    const vec2 across = vec2(-along.y, along.x) * (gl_VertexID % 3 == 1 ? -1 : 1);
    // Also outwards, so that corners close.
    gl_Position.xy += (across - along) * max(lineWidth, 1) / 2 / pixels * end.w;
}
