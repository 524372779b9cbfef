// The light of one panorama, which EnvironmentLighting::BindEnvironment binds.
#ifndef LIGHTS_ENVIRONMENT
#define LIGHTS_ENVIRONMENT
#include "Common/Brdf.glsl"
#include "Environment/Parameters.glsl"

uniform samplerCube t11_s0;  // diffuse
uniform samplerCube t12_s0;  // specular
uniform sampler2D t13_s0;    // the BRDF's table

vec3 ReflectEnvironment(Shading shading, vec3 diffuse) {
    const float roughness = shading.surface.roughness;
    const vec3 specular = textureLod(t12_s0, ToEnvironment(reflect(-shading.toEye, shading.surface.normal)),
                                     roughness * environmentLevel).rgb;
    const vec2 table = textureLod(t13_s0, vec2(shading.eyeCosine, roughness), 0).xy;
    return ReflectEnvironment(shading, diffuse, specular, table) * environmentLuminance;
}

// The cd/m² that the surface sends to the eye.
vec3 GetEnvironmentLuminance(Shading shading) {
    return ReflectEnvironment(shading, textureLod(t11_s0, ToEnvironment(shading.surface.normal), 0).rgb);
}

// What of that is a mirror image. Mirrors show their own, in which bodies stand before the panorama.
vec3 GetMirroredEnvironment(Shading shading) { return ReflectEnvironment(shading, vec3(0)); }

#endif
