#include "Common/Lumivex.glsl"

layout(CONSTANTS(3)) uniform ParameterBuffer { vec4 value; };
layout(location = 0) out vec4 color;
layout(location = 1) out vec4 secondColor;

void main() { color = secondColor = value; }
