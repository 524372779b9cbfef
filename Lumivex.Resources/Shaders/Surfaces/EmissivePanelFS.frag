#include "Surfaces/BodySurface.glsl"
#include "Surfaces/Panel.glsl"

layout(location = 0) out vec4 color;

uniform sampler2D t6_s1;
#define pixelMask t6_s1  // of one cell

// The mean of the picture over the cell or, from afar, over the pixel. The level is computed, as what
// is read jumps from one cell's centre to the next: derivatives of that would show as moiré.
vec3 GetCellTexel(sampler2D picture) {
    const vec2 centre = bodyTexCoord + pictureOfCell * (0.5 - fract(panelCell));
    const vec2 size = textureSize(picture, 0);
    const float cell = max(length(size * pictureOfCell[0]), length(size * pictureOfCell[1]));
    const float pixel = max(length(size * dFdx(bodyTexCoord)), length(size * dFdy(bodyTexCoord)));
    return rec709ToAp1 * textureLod(picture, centre, log2(max(max(cell, pixel), 1))).rgb;
}

vec3 GetCellColor() {
    if (material.hasLuminanceMap)
        return GetCellTexel(luminanceMap);
    return material.hasBaseColorMap ? GetCellTexel(baseColorMap) : material.baseColor;
}

void main() {
    // One level softer than usual: the mask is all edges, at the pitch that beats with the screen's.
    const float mask = texture(pixelMask, panelCell, 1).r;
    color = vec4(LimitLight(GetCellColor() * mask * luminanceFactor), 1);
    if (IsBehindMirror(bodyPosition))
        discard;
}
