#include "Screen/GaussianBlur.glsl"

void main() { color = vec4(Blur().rgb, 1); }
