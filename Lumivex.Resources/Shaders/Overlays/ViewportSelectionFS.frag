#include "Common/Lumivex.glsl"

layout(CONSTANTS(3)) uniform ParameterBuffer { uint Id; };

layout(location = 0) out uint result;

void main() { result = Id; }
