#version 460
#extension GL_GOOGLE_include_directive : require
#include "Overlays/FlatColor.glsl"

void main() { WriteColor(color); }
