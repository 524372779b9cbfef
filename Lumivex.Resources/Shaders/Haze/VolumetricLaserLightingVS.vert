#include "Haze/Laser.glsl"

layout(location = POSITION) in vec3 point;  // of the beam image, and 1 at the far end
layout(location = COLOR) in vec3 pointColor;

layout(location = 0) out vec3 fromApex;
layout(location = 1) out vec3 laserColor;

void main() {
    const Light light = lights[laserSlot];
    // Lens shift moves the middle of the image off the axis.
    const vec2 axisInImage = vec2(dot(light.toX.xyz, light.direction), dot(light.toY.xyz, light.direction));
    const vec2 aside = (point.xy - axisInImage) * light.coneTangent;
    const vec3 direction = light.direction + light.side * aside.x + light.up * aside.y;
    fromApex = direction * (light.apexDistance + point.z * light.farDistance);
    laserColor = pointColor;
    gl_Position = views[0].projection * (views[0].view * vec4(light.apex + fromApex, 1));
}
