#include "Apertures/Quad.glsl"

layout(CONSTANTS(3)) uniform ParameterBuffer { vec3 transmission; };

void main() { color = vec4(transmission, 1); }
