#include "Common/Lumivex.glsl"

// Marks that an object has a pixel inside the rectangle of a pick, or one outside it, whatever
// stands in front.
layout(CONSTANTS(3)) uniform ParameterBuffer {
    int id2DX;
    int id2DInsideY;
    int id2DOutsideY;
};
layout(CONSTANTS(5)) uniform ViewParameterBuffer {
    vec2 minView;  // the first and the last pixel inside
    vec2 maxView;
};

layout(binding = 0, r8ui) uniform writeonly uimage2D activeIdsTexture;

void main() {
    const vec2 pixel = floor(gl_FragCoord.xy);
    const bool inside = all(greaterThanEqual(pixel, minView)) && all(lessThanEqual(pixel, maxView));
    imageStore(activeIdsTexture, ivec2(id2DX, inside ? id2DInsideY : id2DOutsideY), uvec4(1));
}
