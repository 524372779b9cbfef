// One direction of a Gaussian blur. GaussianBlur.cpp computes the taps.
#include "Common/Lumivex.glsl"

layout(location = 0) in vec2 texCoord;
layout(location = 0) out vec4 color;

layout(CONSTANTS(3)) uniform ParameterBuffer {
    int tapCount;
    layout(offset = 16) vec2 texelStep;
    vec2 limit;     // the middle of the last texel that belongs to the picture
    vec4 taps[32];  // offset in texels, weight
};

uniform sampler2D t6_s0;

vec4 Fetch(int tap) {
    return textureLod(t6_s0, min(texCoord + texelStep * taps[tap].x, limit), 0);
}

vec4 Blur() {
    vec4 sum = vec4(0);
    for (int tap = 0; tap < tapCount; ++tap)
        sum += Fetch(tap) * taps[tap].y;
    return sum;
}
