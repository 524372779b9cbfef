#include "Common/Lumivex.glsl"

layout(location = 0) in vec2 texCoord;
layout(location = 0) out vec4 color;

uniform sampler2D t6_s2;

// At half the size a pixel lies between four texels: it always takes the upper left one.
void main() { color = texture(t6_s2, texCoord - 0.25 / textureSize(t6_s2, 0)); }
