#include "Surfaces/BodySurface.glsl"

layout(location = 0) out vec4 transmittance;  // multiplies what lies behind

// The frosted share is taken away here and comes back blurred in TransparentBasePassFS.
void main() {
    const vec4 base = GetBaseColor();
    const float coverage = GetCoverage(base.a);
    const vec3 sharp = GetPassingShare(base.rgb) * (1 - Saturate(material.frost));
    transmittance = vec4(mix(vec3(1), sharp, coverage), 1);
    if (IsCutAway(coverage))
        discard;
}
