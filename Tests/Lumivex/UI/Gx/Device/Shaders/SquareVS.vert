#ifdef LAYERED
#extension GL_ARB_shader_viewport_layer_array : require
#endif
#include "Common/Lumivex.glsl"

layout(location = 0) out vec2 texCoord;
layout(location = 1) flat out vec4 userColor;
layout(location = 2) flat out vec4 vertexValues[4];

layout(CONSTANTS(6)) uniform Parameters6 { vec4 parameters6; };
layout(CONSTANTS(7)) uniform Parameters7 { vec4 parameters7; };
layout(std430, binding = 6) readonly buffer Storage { vec4 stored; };
uniform sampler2D t14;

// A strip of four vertices: the square from 0, 0 to 1, 1. In the world the target's upper left
// corner is 0, 0 and its lower right one 1, 1.
void main() {
    texCoord = vec2(gl_VertexID & 1, gl_VertexID >> 1);
    vec4 world = objectTransform * vec4(texCoord, 0, 1);
    gl_Position = vec4(world.x * 2 - 1, 1 - world.y * 2, world.z, 1);
    userColor = unpackUnorm4x8(GetUserData(2, 0));
    vertexValues = vec4[](parameters6, parameters7, stored, texelFetch(t14, ivec2(0), 0));
#ifdef LAYERED
    gl_Layer = int(GetUserData(2, 1));
#endif
}
