#include "Common/Lumivex.glsl"

layout(CONSTANTS(3)) uniform ParameterBuffer { uint value; };
layout(location = 0) out uint number;

void main() { number = value; }
