#version 460
#extension GL_GOOGLE_include_directive : require
#include "Surfaces/BodyVertex.glsl"

void main() { EmitBodyVertex(); }
