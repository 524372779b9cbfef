#include "Common/Lumivex.glsl"

layout(location = POSITION) in vec3 position;
layout(location = NORMAL) in vec3 normal;
layout(location = TANGENT) in vec3 tangent;
layout(location = BITANGENT) in vec3 bitangent;
layout(location = TEXCOORD) in vec2 texCoord;
layout(location = COLOR) in vec4 color;
layout(location = BLENDINDICES) in uvec4 joints;
layout(location = BLENDWEIGHT) in vec4 weights;
layout(location = POSITION1) in vec3 position1;
layout(location = TEXCOORD1) in vec2 texCoord1;
layout(location = BLENDINDICES1) in uvec4 joints1;
layout(location = BLENDWEIGHT1) in vec4 weights1;
layout(location = 0) flat out vec4 values[12];

// Three vertices that cover the target, whatever they hold.
void main() {
    values = vec4[](vec4(position, 0), vec4(normal, 0), vec4(tangent, 0), vec4(bitangent, 0),
                    vec4(texCoord, 0, 0), color, joints, weights, vec4(position1, 0),
                    vec4(texCoord1, 0, 0), joints1, weights1);
    gl_Position = vec4((gl_VertexID & 1) * 4 - 1, (gl_VertexID & 2) * 2 - 1, 0, 1);
}
