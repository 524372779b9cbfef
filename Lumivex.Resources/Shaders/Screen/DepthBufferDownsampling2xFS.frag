#version 460
#extension GL_GOOGLE_include_directive : require
#include "Screen/DepthDownsampling.glsl"

void main() { WriteDepth(ChooseExtreme(vec2(1))); }
