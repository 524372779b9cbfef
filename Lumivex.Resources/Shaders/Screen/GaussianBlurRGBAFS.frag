#include "Screen/GaussianBlur.glsl"

void main() { color = Blur(); }
