#include "Overlays/FlatVertex.glsl"

layout(location = 0) flat out vec2 lineEnd;  // in pixels

void main() {
    gl_Position = GetClipPosition();
    // An end behind the eye lands on the same line of the screen, which is all that counts.
    const float w = abs(gl_Position.w) > 1e-3 ? gl_Position.w : 1e-3;
    lineEnd = (gl_Position.xy / w * vec2(0.5, -0.5) + 0.5) * views[0].viewportSize;
}
