#include "Overlays/FlatColor.glsl"

layout(location = 0) in vec2 texCoord;

uniform sampler2D t6_s3;  // pictures that lie on the floor are seen at flat angles

void main() {
    const vec4 texel = texture(t6_s3, texCoord);
    if (texel.a <= 0)
        discard;
    WriteColor(texel * color);
}
