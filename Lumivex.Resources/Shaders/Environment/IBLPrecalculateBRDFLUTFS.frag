// What GGX reflects of an even sky: reflectance × red + green (Karis 2013).
#include "Common/Brdf.glsl"
#include "Environment/SampleGgx.glsl"

layout(location = 0) in vec2 texCoord;  // the cosine towards the eye, and the roughness
layout(location = 0) out vec4 color;

const uint count = 256;

void main() {
    const vec3 toEye = vec3(sqrt(1 - Square(texCoord.x)), 0, texCoord.x);
    const float alpha = Square(texCoord.y);
    vec2 sum = vec2(0);
    for (uint index = 0; index < count; ++index) {
        const vec3 halfway = SampleGgx(index, count, alpha);
        const float lightCosine = Saturate(reflect(-toEye, halfway).z);
        const float halfCosine = Saturate(dot(toEye, halfway));
        const float fresnel = GetFresnel(vec3(0), halfCosine).x;
        sum += vec2(1 - fresnel, fresnel) * 4 * GetSmithVisibility(toEye.z, lightCosine, alpha) *
               lightCosine * halfCosine / halfway.z;
    }
    color = vec4(sum / count, 0, 1);
}
