#version 460
#extension GL_GOOGLE_include_directive : require
#include "Screen/BilateralUpsampling.glsl"

void main() { color = vec4(Upsample(vec2(0.5)), 0); }
