#version 460
#extension GL_GOOGLE_include_directive : require
#include "Surfaces/BodySurface.glsl"
#include "Surfaces/Panel.glsl"

layout(location = 0) out vec4 color;

uniform sampler2D t6_s1;
#define pixelMask t6_s1  // of one cell

// The picture is linear in the cells, so the derivatives of both lead to the cell's centre.
vec2 GetTexCoordAtCentre(mat2 texturePerPixel) {
    const mat2 cellsPerPixel = mat2(dFdxFine(panelCell), dFdyFine(panelCell));
    if (determinant(cellsPerPixel) == 0)
        return bodyTexCoord;
    return bodyTexCoord + texturePerPixel * (inverse(cellsPerPixel) * (0.5 - fract(panelCell)));
}

// The jumps between the centres must not choose the mip level, or their grid shows as moiré.
vec3 GetCellColor() {
    const mat2 steps = mat2(dFdxFine(bodyTexCoord), dFdyFine(bodyTexCoord));
    const vec2 centre = GetTexCoordAtCentre(steps);
    if (material.hasLuminanceMap)
        return rec709ToAp1 * textureGrad(luminanceMap, centre, steps[0], steps[1]).rgb;
    if (material.hasBaseColorMap)
        return rec709ToAp1 * textureGrad(baseColorMap, centre, steps[0], steps[1]).rgb;
    return material.baseColor;
}

void main() {
    // One level softer than usual: the mask is all edges, at the pitch that beats with the screen's.
    const float mask = texture(pixelMask, panelCell, 1).r;
    color = vec4(LimitLight(GetCellColor() * mask * luminanceFactor), 1);
    if (IsBehindMirror(bodyPosition))
        discard;
}
