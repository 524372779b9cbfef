#include "Common/Lumivex.glsl"

layout(CONSTANTS(6)) uniform CornerBuffer {
    vec4 corners[4];  // place and projective weight: bottom left, top left, bottom right, top right
};

layout(location = 0) out vec3 texCoord;

void main() {
    const vec4 corner = corners[gl_VertexID];
    texCoord = vec3(gl_VertexID >> 1, 1 - (gl_VertexID & 1), 1) * corner.z;
    gl_Position = vec4(corner.xy, 0, 1);
}
