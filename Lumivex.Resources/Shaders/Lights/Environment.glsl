// The light of one panorama, which EnvironmentLighting::BindEnvironment binds.
#ifndef LIGHTS_ENVIRONMENT
#define LIGHTS_ENVIRONMENT
#include "Common/Brdf.glsl"
#include "Environment/Parameters.glsl"

uniform samplerCube t11_s0;  // diffuse
uniform samplerCube t12_s0;  // specular
uniform sampler2D t13_s0;    // the BRDF's table

// The cd/m² that the surface sends to the eye.
vec3 GetEnvironmentLuminance(Shading shading) {
    const vec3 normal = shading.surface.normal;
    const float roughness = shading.surface.roughness;
    const vec3 diffuse = textureLod(t11_s0, ToEnvironment(normal), 0).rgb;
    const vec3 specular = textureLod(t12_s0, ToEnvironment(reflect(-shading.toEye, normal)),
                                     roughness * environmentLevel).rgb;
    const vec2 table = textureLod(t13_s0, vec2(shading.eyeCosine, roughness), 0).xy;
    return ReflectEnvironment(shading, diffuse, specular, table) * environmentLuminance;
}

#endif
