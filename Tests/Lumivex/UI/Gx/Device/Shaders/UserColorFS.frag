#include "Common/Lumivex.glsl"

layout(location = 1) flat in vec4 userColor;
layout(location = 0) out vec4 color;

void main() { color = userColor; }
