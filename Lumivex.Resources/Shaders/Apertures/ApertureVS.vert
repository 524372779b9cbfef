// Six vertices without any data for each cell of a group of beams.
#include "Common/Depth.glsl"
#include "Lights/Records.glsl"

layout(location = 0) out vec3 position;
layout(location = 1) out vec2 inCell;
layout(location = 2) flat out int cellIndex;

void main() {
    const vec2 corners[] = {{-1, -1}, {1, -1}, {1, 1}, {1, 1}, {-1, 1}, {-1, -1}};
    cellIndex = gl_VertexID / 6;
    const Cell cell = cells[cellIndex];
    const Light light = lights[cell.light];
    const vec3 toEye = normalize(views[0].cameraPosition.xyz - light.lensCentre);
    // The soft rim of a round lens reaches beyond it, by less than a pixel.
    const vec2 slant = vec2(dot(light.side, toEye), dot(light.up, toEye));
    const vec2 rim = GetPixelSize(light.lensCentre) / sqrt(max(1 - slant * slant, 0.01)) / max(cell.size / 2, 1e-6);
    inCell = corners[gl_VertexID % 6] * (light.lens == rectangularLens ? vec2(1) : 1 + rim);
    const vec2 onFace = cell.centre + inCell * cell.size / 2;
    // In front of the glass of the housing
    position = light.lensCentre + light.direction * 0.002 + light.side * onFace.x + light.up * onFace.y;
    const bool isSeen = light.lens != hiddenLens && dot(toEye, light.direction) > 0;
    gl_Position = isSeen ? views[0].projection * (views[0].view * vec4(position, 1)) : vec4(0, 0, -1, 1);
}
