// The luminance that the eye has got used to (Pattanaik et al. 2000).
#include "Common/Lumivex.glsl"

layout(location = 0) out vec4 adapted;

layout(CONSTANTS(3)) uniform ParameterBuffer { float DeltaTime; };
uniform sampler2D t6;  // the mean of this frame
uniform sampler2D t7;  // the adapted one of the last

const float timeConstant = 0.5;  // seconds

// Four stops both ways from the fixed exposure, so that a blackout stays black.
float Limit(float luminance) { return isnan(luminance) ? 90 : clamp(luminance, 5.6, 1440); }

void main() {
    const float present = Limit(texelFetch(t6, ivec2(0), 0).r);
    const float previous = Limit(texelFetch(t7, ivec2(0), 0).r);
    adapted = vec4(mix(present, previous, exp(-DeltaTime / timeConstant)));
}
