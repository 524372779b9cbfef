#include "Overlays/FlatColor.glsl"

layout(location = 0) flat in vec2 lineEnd;

const float dashLength = 4;  // pixels, and as many between two

void main() {
    if (mod(distance(gl_FragCoord.xy, lineEnd), 2 * dashLength) >= dashLength)
        discard;
    WriteColor(color);
}
