#include "Common/ReflectionPlane.glsl"
#include "Surfaces/Panel.glsl"

layout(location = 0) out vec4 transmittance;

uniform sampler2D t6_s1;
#define stripMask t6_s1  // of one cell

void main() {
    transmittance = vec4(vec3(1 - texture(stripMask, panelCell, 1).r), 1);
    if (IsBehindMirror(bodyPosition))
        discard;
}
