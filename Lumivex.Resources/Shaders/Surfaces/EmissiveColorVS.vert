#version 460
#extension GL_GOOGLE_include_directive : require
#include "Surfaces/PlainVertex.glsl"

layout(location = 0) out vec3 worldPosition;

void main() { worldPosition = EmitPosition(); }
