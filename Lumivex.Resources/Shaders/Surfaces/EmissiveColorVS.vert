#include "Overlays/FlatVertex.glsl"

layout(location = 0) out vec3 worldPosition;

void main() {
    worldPosition = (objectTransform * vec4(position, 1)).xyz;
    gl_Position = GetClipPosition();
}
