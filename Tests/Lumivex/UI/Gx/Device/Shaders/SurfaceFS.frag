#include "Common/Lumivex.glsl"

layout(CONSTANTS(3)) uniform ParameterBuffer { vec4 place; float level; };
layout(location = 0) out vec4 color;

#if defined ARRAY
uniform sampler2DArray t13_s2;
#elif defined VOLUME
uniform sampler3D t13_s2;
#elif defined CUBE
uniform samplerCube t13_s2;
#elif defined CUBE_ARRAY
uniform samplerCubeArray t13_s2;
#else
uniform sampler2D t13_s2;
#endif

void main() {
#if defined CUBE_ARRAY
    color = textureLod(t13_s2, place, level);
#elif defined DEPTH
    color = textureLod(t13_s2, place.xy, level);
#else
    color = textureLod(t13_s2, place.xyz, level);
#endif
}
