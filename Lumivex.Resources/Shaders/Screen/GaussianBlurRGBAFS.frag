#version 460
#extension GL_GOOGLE_include_directive : require
#include "Screen/GaussianBlur.glsl"

void main() { color = Blur(); }
