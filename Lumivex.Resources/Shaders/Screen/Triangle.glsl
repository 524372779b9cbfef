#include "Common/Lumivex.glsl"

layout(location = 0) out vec2 texCoord;

// Three vertices without any data: a triangle that covers the whole target.
void main() {
    texCoord = vec2(gl_VertexID << 1 & 2, gl_VertexID & 2);
    gl_Position = vec4(texCoord.x * 2 - 1, 1 - texCoord.y * 2, 0, 1);
}
