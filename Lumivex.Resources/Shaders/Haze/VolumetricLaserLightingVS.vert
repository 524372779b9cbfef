#include "Common/Depth.glsl"
#include "Common/Math.glsl"
#include "Haze/Laser.glsl"

layout(location = POSITION) in vec4 point;  // of the beam image, 1 at the far end, and -1 or 1 at the edges
layout(location = TEXCOORD) in vec2 otherEdge;
layout(location = COLOR) in vec3 pointColor;

layout(location = 0) out vec3 fromApex;
layout(location = 1) out vec3 laserColor;
layout(location = 2) out vec2 inside;          // metres from each edge inwards, as the eye sees them
layout(location = 3) out vec3 sheetNormal;     // half as long as the sheet is wide
layout(location = 4) flat out float softness;  // of a sheet's edges, in pixels

vec3 GetDirection(Light light, vec2 imagePoint) {
    // Lens shift moves the middle of the image off the axis.
    const vec2 axisInImage = vec2(dot(light.toX.xyz, light.direction), dot(light.toY.xyz, light.direction));
    const vec2 offset = (imagePoint - axisInImage) * light.coneTangent;
    return light.direction + light.side * offset.x + light.up * offset.y;
}

void main() {
    const Light light = lights[laserSlot];
    const bool isFirst = point.w < 0;
    const vec3 direction = GetDirection(light, point.xy), other = GetDirection(light, otherEdge);
    const vec3 first = isFirst ? direction : other, second = isFirst ? other : direction;
    const vec3 toEye = views[0].cameraPosition.xyz - light.apex;
    const float side = dot(cross(first, toEye), second) < 0 ? -1 : 1;
    const vec3 fromFirst = NormalizeOrZero(cross(first, toEye)) * side;
    const vec3 fromSecond = NormalizeOrZero(cross(second, toEye)) * -side;

    // A sheet that is seen flat could fall between pixels, so its edges move out and fade.
    const vec3 normal = cross(second - first, normalize(first + second)) / 2;
    const float flatness = abs(dot(NormalizeOrZero(normal), NormalizeOrZero(toEye)));
    softness = flatness < 0.05 ? 1 - smoothstep(0.02, 0.06, flatness) : 0;

    // A ray is a ribbon that faces the eye, with room for its width and for a pixel.
    const float along = light.apexDistance + point.z * light.farDistance;
    const vec3 edge = direction * along;
    const float pixelSize = GetPixelSize(light.apex + edge);
    const float room = isRay ? beamWidth * length(edge) + pixelSize : softness * pixelSize;
    fromApex = edge - (isFirst ? fromFirst : fromSecond) * room;
    inside = vec2(dot(fromApex, fromFirst), dot(fromApex, fromSecond));
    sheetNormal = normal * along;
    laserColor = pointColor;
    gl_Position = views[0].projection * (views[0].view * vec4(light.apex + fromApex, 1));
}
