#include "Common/Lumivex.glsl"

layout(location = 0) out vec2 place;

// A strip of four vertices without any data: the square from -1 to 1.
void main() {
    place = vec2(gl_VertexID & 2, gl_VertexID << 1 & 2) - 1;
    gl_Position = objectTransform * vec4(place, 0, 1);
}
