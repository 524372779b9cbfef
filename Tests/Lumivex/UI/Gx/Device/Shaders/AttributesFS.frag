#include "Common/Lumivex.glsl"

layout(location = 0) flat in vec4 values[12];
layout(location = 0) out vec4 value;

void main() { value = values[int(gl_FragCoord.x)]; }
