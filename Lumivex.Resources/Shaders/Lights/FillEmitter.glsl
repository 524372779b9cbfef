// For the programs that add one beam or panel to the texel of its cluster.
#include "Common/Color.glsl"

layout(location = 0) flat in vec3 factor;
layout(location = 1) flat in uint slice;
layout(location = 2) flat in vec2 region;  // where the panel's corner lies in its picture, with y upwards
layout(location = 3) flat in float regionSize;  // how often the panel fits across that

layout(location = 0) out vec4 color;
