#include "Common/Color.glsl"
#include "Common/ReflectionPlane.glsl"

layout(location = 0) in vec3 worldPosition;
layout(location = 0) out vec4 color;

layout(CONSTANTS(3)) uniform ParameterBuffer { vec4 luminance; };

void main() {
    color = vec4(LimitLight(luminance.rgb), 1);
    if (IsBehindMirror(worldPosition))
        discard;
}
