#include "Screen/DepthDownsampling.glsl"

void main() { WriteDepth(ChooseExtreme(vec2(1))); }
