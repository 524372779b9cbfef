#include "Common/Lumivex.glsl"

layout(binding = 0, r8ui) uniform uimage2D marks;

void main() { imageStore(marks, ivec2(gl_FragCoord.xy), uvec4(7)); }
