#include "Common/Depth.glsl"
#include "Common/Math.glsl"
#include "Haze/Laser.glsl"

layout(location = POSITION) in vec4 point;  // of the beam image, 1 at the far end, and -1 or 1 at a ray's edges
layout(location = COLOR) in vec3 pointColor;

layout(location = 0) out vec3 fromApex;
layout(location = 1) out vec3 laserColor;
layout(location = 2) out float aside;  // metres from the middle of a ray

void main() {
    const Light light = lights[laserSlot];
    // Lens shift moves the middle of the image off the axis.
    const vec2 axisInImage = vec2(dot(light.toX.xyz, light.direction), dot(light.toY.xyz, light.direction));
    const vec2 offset = (point.xy - axisInImage) * light.coneTangent;
    const vec3 direction = light.direction + light.side * offset.x + light.up * offset.y;
    const vec3 middle = direction * (light.apexDistance + point.z * light.farDistance);
    // A ray is a ribbon that faces the eye, with room for its width and for a pixel.
    const vec3 toEye = views[0].cameraPosition.xyz - light.apex;
    aside = point.w * (beamWidth * length(middle) + GetPixelAngle() * distance(middle, toEye));
    fromApex = middle + NormalizeOrZero(cross(direction, toEye)) * aside;
    laserColor = pointColor;
    gl_Position = views[0].projection * (views[0].view * vec4(light.apex + fromApex, 1));
}
