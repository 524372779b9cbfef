#include "Common/Color.glsl"

layout(location = 0) in vec3 texCoord;
layout(location = 0) out vec4 color;

uniform sampler2D t6_s0;

void main() { color = vec4(LimitLight(rec709ToAp1 * textureProj(t6_s0, texCoord).rgb), 1); }
