#define OMNI_PIXEL_TUBE
#include "Common/Color.glsl"
#include "Common/ReflectionPlane.glsl"
#include "Lights/Omni.glsl"

layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;
layout(location = 2) flat in int cellIndex;
layout(location = 0) out vec4 color;

void main() {
    if (IsBehindMirror(position) || dot(normal, views[0].cameraPosition.xyz - position) < 0)
        discard;
    const Light light = lights[cells[cellIndex].light];
    color = vec4(LimitLight(cells[cellIndex].color * light.lensLuminance * GetEmissionShare(light, normal)), 0);
}
