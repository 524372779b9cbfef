#include "Common/Brdf.glsl"
#include "Common/Lumivex.glsl"

layout(CONSTANTS(3)) uniform ParameterBuffer { float roughness, eyeCosine; };
layout(location = 0) out vec4 color;

// What white metal sends to the eye from one cell of an evenly bright sky: after one bounce in red,
// after all in green. The pixels divide the sky by equal angles.
void main() {
    const vec2 angles = gl_FragCoord.xy / views[0].viewportSize * vec2(pi / 2, 2 * pi);
    const vec2 cell = vec2(pi / 2, 2 * pi) / views[0].viewportSize;
    const vec3 toLight = vec3(sin(angles.x) * vec2(cos(angles.y), sin(angles.y)), cos(angles.x));
    const float lux = sin(angles.x) * cell.x * cell.y;
    const Shading shading = GetShading(MakeOpaqueSurface(vec3(1), vec3(0, 0, 1), 1, roughness, 1, 0),
                                       vec3(sqrt(1 - Square(eyeCosine)), 0, eyeCosine));
    color = vec4(GetHighlight(shading, toLight, toLight.z, 0).r * lux * toLight.z,
                 ReflectLight(shading, toLight, vec3(lux), 0).r, 0, 1);
}
