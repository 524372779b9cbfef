#version 460
#extension GL_GOOGLE_include_directive : require
#include "Haze/Laser.glsl"

layout(location = POSITION) in vec3 point;  // of the beam image, and 1 at the far end
layout(location = COLOR) in vec3 pointColor;

layout(location = 0) out vec3 fromApex;
layout(location = 1) out vec3 laserColor;

void main() {
    const Light light = lights[laserSlot];
    const vec3 direction = light.direction + (light.side * point.x + light.up * point.y) * light.coneTangent;
    fromApex = direction * (light.apexDistance + point.z * light.farDistance);
    laserColor = pointColor;
    gl_Position = views[0].projection * (views[0].view * vec4(light.apex + fromApex, 1));
}
