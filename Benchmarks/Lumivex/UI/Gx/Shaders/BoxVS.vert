#include "Common/Lumivex.glsl"

layout(location = POSITION) in vec3 position;

void main() {
    gl_Position = views[0].projection * views[0].view * objectTransform * vec4(position, 1);
}
