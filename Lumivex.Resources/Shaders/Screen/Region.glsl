// Reads a picture that fills only the upper left part of its texture. See RegionMapping.
#include "Common/Lumivex.glsl"

struct RegionMapping {
    vec2 Scaling;  // from the target's coordinates to the texture's
    vec2 Clamp;    // the middle of the last texel that belongs to the picture
};

vec4 SampleRegion(sampler2D picture, RegionMapping region, vec2 texCoord) {
    return textureLod(picture, min(texCoord * region.Scaling, region.Clamp), 0);
}
