#include "Common/Math.glsl"
#include "Overlays/FlatColor.glsl"

layout(location = 0) in vec3 viewNormal;
layout(location = 1) in vec3 toEye;

// As under a lamp at the eye, so that shapes read without any light.
void main() {
    const float facing = abs(dot(NormalizeOrZero(viewNormal), NormalizeOrZero(toEye)));
    WriteColor(vec4(color.rgb * mix(0.08, 1, facing * sqrt(facing)), color.a));
}
