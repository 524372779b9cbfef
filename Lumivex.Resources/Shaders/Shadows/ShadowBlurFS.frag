// One direction of a Gaussian blur that stays within its map of the atlas.
#include "Shadows/ShadowCell.glsl"

layout(location = 0) out vec4 moments;

uniform sampler2D t6;

#if defined ALONG_ROWS
const ivec2 direction = ivec2(1, 0);
#else
const ivec2 direction = ivec2(0, 1);
#endif

vec4 Fetch(int offset) {
    return texelFetch(t6, clamp(ivec2(atlasTexel) + offset * direction, cellBounds.xy, cellBounds.zw), 0);
}

void main() {
    // Sums differences to the middle, so that an even area keeps its moments to the last bit.
    const vec4 middle = Fetch(0);
    vec4 sum = vec4(0);
    float total = 1, weight = 1, ratio = blurFalloff;
    for (int offset = 1; offset <= blurRadius; ++offset) {
        weight *= ratio;  // the falloff to the power of offset²
        ratio *= blurFalloff * blurFalloff;
        sum += weight * (Fetch(-offset) - middle + (Fetch(offset) - middle));
        total += 2 * weight;
    }
    moments = middle + sum / total;
}
