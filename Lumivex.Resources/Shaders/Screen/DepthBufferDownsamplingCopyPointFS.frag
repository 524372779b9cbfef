#define COPY
#include "Screen/DepthDownsampling.glsl"

void main() { WriteDepth(ChooseFirst()); }
