#include "Screen/BilateralUpsampling.glsl"

void main() { color = vec4(Upsample(Scaling), 0); }
