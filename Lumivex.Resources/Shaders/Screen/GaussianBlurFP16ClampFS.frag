#include "Screen/GaussianBlur.glsl"

void main() { color = vec4(min(Blur().rgb, 65000), 1); }
