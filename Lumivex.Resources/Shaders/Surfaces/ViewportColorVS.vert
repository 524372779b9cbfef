#version 460
#extension GL_GOOGLE_include_directive : require
#include "Overlays/FlatVertex.glsl"

void main() { gl_Position = GetClipPosition(); }
