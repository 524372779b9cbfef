#include "Common/Lumivex.glsl"

layout(location = 0) out vec3 direction;

// One triangle over the viewport, at the far plane. A view without perspective shows what lies
// straight ahead.
void main() {
    gl_Position = vec4(vec2(gl_VertexID << 1 & 2, gl_VertexID & 2) * 2 - 1, 1, 1);
    const bool isParallel = views[0].projection[2][3] == 0;
    const vec4 near = views[0].inverseProjection * vec4(gl_Position.xy, 0, 1);
    direction = (isParallel ? vec3(0, 0, -1) : near.xyz / near.w) * mat3(views[0].view);
}
