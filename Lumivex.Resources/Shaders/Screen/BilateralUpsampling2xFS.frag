#include "Screen/BilateralUpsampling.glsl"

void main() { color = vec4(Upsample(vec2(0.5)), 0); }
