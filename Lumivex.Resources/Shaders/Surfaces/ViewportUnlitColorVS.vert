#include "Common/Math.glsl"
#include "Overlays/FlatVertex.glsl"

layout(location = NORMAL) in vec3 normal;

// Both in the view's space
layout(location = 0) out vec3 viewNormal;
layout(location = 1) out vec3 toEye;

void main() {
    const mat4 toView = views[0].view * objectTransform;
    const bool isOrthographic = views[0].projection[2][3] == 0;
    viewNormal = NormalizeOrZero(mat3(toView) * normal);
    toEye = isOrthographic ? vec3(0, 0, 1) : -(toView * vec4(position, 1)).xyz;
    gl_Position = GetClipPosition();
}
