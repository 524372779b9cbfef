#define COPY
#include "Screen/DepthDownsampling.glsl"

layout(CONSTANTS(3)) uniform ParameterBuffer { vec2 Scaling; };

void main() { WriteDepth(ChooseExtreme(Scaling)); }
