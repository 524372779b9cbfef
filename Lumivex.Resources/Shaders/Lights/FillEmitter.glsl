// For the programs that add one beam or panel to the texel of its cluster.
#include "Common/Color.glsl"
#include "Common/Lumivex.glsl"

layout(location = 0) out vec4 color;

layout(CONSTANTS(3)) uniform ParameterBuffer {
    vec3 factor;
    uint slice;
    vec2 region;       // where the panel's corner lies in its picture, with y upwards
    float regionSize;  // how often the panel fits across that
};
