#include "Common/Lumivex.glsl"

layout(location = 0) in vec2 texCoord;
layout(location = 0) out vec4 color;

uniform sampler2D t6_s0;

void main() { color = texture(t6_s0, texCoord); }
