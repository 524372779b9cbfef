// A lens is dark, smooth glass.
#include "Apertures/Lens.glsl"
#include "Common/GBuffer.glsl"

layout(location = 0) out vec4 texel0;
layout(location = 1) out vec4 texel1;
layout(location = 2) out vec4 texel2;
layout(location = 3) out vec4 emission;

void main() {
    const Cell cell = cells[cellIndex];
    if (GetLensCoverage(lights[cell.light].lens, cell) < 0.5)
        discard;
    EncodeGBuffer(MakeOpaqueSurface(vec3(0.02), lights[cell.light].direction, 0, 0.15, 1, 0), texel0, texel1, texel2);
    emission = vec4(0);
}
