// For each cell of a group of pixel tubes, ten sides of six vertices without any data. They lie
// side by side where the cell is flat.
#define OMNI_PIXEL_TUBE
#include "Common/Math.glsl"
#include "Lights/Records.glsl"

layout(location = 0) out vec3 position;
layout(location = 1) out vec3 normal;
layout(location = 2) flat out int cellIndex;

const int sides = 10;

void main() {
    const vec2 corners[] = {{0, 0}, {1, 0}, {1, 1}, {1, 1}, {0, 1}, {0, 0}};
    cellIndex = gl_VertexID / (6 * sides);
    const vec2 corner = corners[gl_VertexID % 6];
    const float around = (gl_VertexID / 6 % sides + corner.y) / sides - 0.5;
    const Cell cell = cells[cellIndex];
    const Light light = lights[cell.light];
    const vec3 across = cross(light.along, light.front);
    const bool isFlat = light.tubeRadius == 0;
    normal = isFlat ? light.front : light.front * cos(2 * pi * around) + across * sin(2 * pi * around);
    // Just outside the body, also between the corners
    position = light.position + light.along * (cell.centre.x + (corner.x - 0.5) * cell.size.x) +
               normal * (light.tubeRadius / cos(pi / sides) + 0.002) + across * (isFlat ? around * cell.size.y : 0);
    gl_Position = light.isShown != 0 ? views[0].projection * (views[0].view * vec4(position, 1)) : vec4(0, 0, -1, 1);
}
