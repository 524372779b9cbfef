// How a surface sends light to the eye. Opaque and transparent bodies share it:
//
//   const Shading shading = GetShading(surface, toEye);           once for a pixel
//   luminance += ReflectLight(shading, toLight, lux, sourceSine);  for each light
#ifndef COMMON_BRDF
#define COMMON_BRDF

#include "Common/Math.glsl"
#include "Common/Surface.glsl"

// The highlight of a smoother surface would fall between the pixels.
const float minRoughness = 0.045;
const float dielectricReflectance = 0.04;

// What does not depend on the light. The colours include the coverage.
struct Shading {
    Surface surface;
    vec3 toEye;
    float eyeCosine;
    float alpha;          // the width of the GGX distribution
    vec3 reflectance;     // specular, head-on
    vec3 diffuseColor;
    vec4 loss;            // see GetScatteringLoss
    vec3 scatteredColor;  // of light that leaves after several bounces between the facets
};

// Trowbridge and Reitz 1975. Takes the squared sine between the normal and the half vector, since
// a cosine that near to 1 has too few digits for sharp highlights.
float GetGgxDistribution(float squaredSine, float alpha) {
    return Square(alpha / mix(alpha * alpha, 1, squaredSine)) / pi;
}

// Height-correlated Smith (Heitz 2014), with the 4 cos cos of the BRDF's denominator.
float GetSmithVisibility(float eyeCosine, float lightCosine, float alpha) {
    const float alpha2 = alpha * alpha;
    return 0.5 / (lightCosine * sqrt(mix(alpha2, 1, eyeCosine * eyeCosine)) +
                  eyeCosine * sqrt(mix(alpha2, 1, lightCosine * lightCosine)));
}

// Schlick 1994
vec3 GetFresnel(vec3 reflectance, float cosine) {
    const float grazing = 1 - cosine;
    return mix(reflectance, vec3(1), Square(Square(grazing)) * grazing);
}

vec3 GetReflectance(Surface surface) {
    return mix(vec3(dielectricReflectance), surface.baseColor, surface.metallic);
}

// The share of light that one bounce on white GGX facets loses, as the coefficients of a cubic in
// the cosine. A least-squares fit to the integral, within 0.02 up to 75° from the normal.
vec4 GetScatteringLoss(float roughness) {
    const mat4 fit = mat4(5.714, -27.206, 36.292, -14.915,
                          -20.915, 119.578, -172.622, 73.790,
                          25.719, -158.298, 242.696, -106.657,
                          -10.406, 67.417, -107.879, 48.381);
    const float square = roughness * roughness;
    return fit * vec4(1, roughness, square, square * roughness) * square;
}

float GetLossAt(vec4 loss, float cosine) {
    return max(loss.x + cosine * (loss.y + cosine * (loss.z + cosine * loss.w)), 0);
}

// Gives back what one bounce loses (Kulla and Conty 2017); times the loss towards the light ÷ π it
// is a BRDF.
vec3 GetScatteredColor(vec3 reflectance, vec4 loss, float eyeCosine) {
    const float meanLoss = max(dot(loss, vec4(1, 2.0 / 3, 0.5, 0.4)), 1e-3);
    const vec3 meanFresnel = mix(reflectance, vec3(1), 1.0 / 21);
    const vec3 tint = meanFresnel * meanFresnel * (1 - meanLoss) / (1 - meanFresnel * meanLoss);
    return tint * GetLossAt(loss, eyeCosine) / meanLoss;
}

// `toEye` has length 1.
Shading GetShading(Surface surface, vec3 toEye) {
    const float roughness = max(surface.roughness, minRoughness);
    Shading shading;
    shading.surface = surface;
    shading.toEye = toEye;
    // Smoothed and mapped normals turn away from the eye at silhouettes.
    shading.eyeCosine = clamp(dot(surface.normal, toEye), 0.01, 1);
    shading.alpha = roughness * roughness;
    shading.reflectance = GetReflectance(surface);
    shading.diffuseColor =
        surface.baseColor * (1 - surface.metallic) * (1 - surface.transparency) * surface.coverage;
    shading.loss = GetScatteringLoss(roughness);
    shading.scatteredColor =
        GetScatteredColor(shading.reflectance, shading.loss, shading.eyeCosine) * surface.coverage;
    return shading;
}

vec3 GetHighlight(Shading shading, vec3 toLight, float lightCosine, float sourceSine) {
    const vec3 halfway = NormalizeOrZero(shading.toEye + toLight);
    const vec3 across = cross(shading.surface.normal, halfway);
    // A source with a size spreads the highlight as a rougher surface would (Karis 2013).
    const float widened = min(length(vec2(shading.alpha, sourceSine / 2)), 1);
    return GetGgxDistribution(dot(across, across), widened) *
           GetSmithVisibility(shading.eyeCosine, lightCosine, shading.alpha) *
           GetFresnel(shading.reflectance, Saturate(dot(halfway, toLight))) *
           shading.surface.coverage;
}

// The cd/m² that a light gives. `toLight` has length 1; `lux` fall on a plane that faces the light;
// `sourceSine` is the radius of the source ÷ its distance, 0 for a point.
vec3 ReflectLight(Shading shading, vec3 toLight, vec3 lux, float sourceSine) {
    const Surface surface = shading.surface;
    if (surface.isCloud)  // half of a droplet is lit, wherever the light comes from
        return shading.diffuseColor * lux * (0.5 / pi);

    const float cosine = dot(surface.normal, toLight);
    if (cosine <= 0)
        return surface.baseColor * surface.backprojection * surface.coverage * lux * (-cosine / pi);

    const vec3 diffuse =
        shading.diffuseColor + shading.scatteredColor * GetLossAt(shading.loss, cosine);
    const float deepBlue = max(lux.b - max(lux.r, lux.g), 0);
    const vec3 glow = surface.baseColor * surface.fluorescence * surface.coverage * deepBlue;
    const vec3 highlight = GetHighlight(shading, toLight, cosine, sourceSine);
    return ((diffuse * lux + glow) / pi + highlight * lux) * cosine;
}

// The cd/m² that soft light gives, such as ambient and fill light: `luminance` is its mean around
// the normal. Metals reflect it too.
vec3 ReflectSoftLight(Surface surface, vec3 luminance) {
    return surface.baseColor * (1 - surface.transparency) * surface.coverage * surface.occlusion *
           luminance;
}

// The cd/m² that a panorama gives, by the split sum (Karis 2013): `diffuse` is its cosine-weighted
// mean around the normal, `specular` its prefiltered value along reflect(-toEye, normal), `table`
// the scale and the bias of the reflectance at this cosine and roughness.
vec3 ReflectEnvironment(Shading shading, vec3 diffuse, vec3 specular, vec2 table) {
    const Surface surface = shading.surface;
    if (surface.isCloud)
        return shading.diffuseColor * diffuse;
    const vec3 once = shading.reflectance * table.x + table.y;
    const vec3 meanFresnel = mix(shading.reflectance, vec3(1), 1.0 / 21);
    const float loss = Saturate(1 - table.x - table.y);
    const vec3 again = once * meanFresnel * loss / (1 - meanFresnel * loss);  // Fdez-Agüera 2019
    return ((once * specular + again * diffuse) * surface.coverage +
            shading.diffuseColor * (1 - once - again) * diffuse) *
           surface.occlusion;
}

#endif
