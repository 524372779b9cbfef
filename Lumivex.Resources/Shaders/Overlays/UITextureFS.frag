#include "Overlays/FlatColor.glsl"

layout(location = 0) in vec2 texCoord;

uniform sampler2D t6_s0;

const int mask = 1, inverted = 2;  // TextureColoring
const float sharpening = -0.6;     // mip levels

// Targets blend in linear light, where dark letters on a bright ground would look pale.
float GetInkCoverage(float coverage) {
    const float dark = 1 - pow(max(1 - coverage, 0), 2.2);
    return mix(dark, coverage, clamp(GetRec709Luminance(color.rgb), 0, 1));
}

void main() {
    vec4 texel = texture(t6_s0, texCoord, sharpening);
    if (textureColoring == mask)
        texel = vec4(1, 1, 1, GetInkCoverage(texel.a));
    else if (textureColoring == inverted)
        texel.rgb = 1 - texel.rgb;
    // Or the clear corners of an icon would write depth.
    if (texel.a <= 0)
        discard;
    WriteColor(texel * color);
}
