// The result of SSAOFS, for the passes that add soft light to the G-buffer.
#include "Common/Lumivex.glsl"

uniform sampler2D t10_s0;

float GetAmbientOcclusion() {
    const vec2 pixel = min(gl_FragCoord.xy + 0.5, views[0].viewportSize - 1);
    return textureLod(t10_s0, pixel / (2 * textureSize(t10_s0, 0)), 0).r;
}
