// The surface of a body at this fragment, from its vertex program and its material. All of it takes
// derivatives: call it before any discard, and outside branches that differ between pixels.
#ifndef SURFACES_BODY_SURFACE
#define SURFACES_BODY_SURFACE

#include "Common/Color.glsl"
#include "Common/Math.glsl"
#include "Common/ReflectionPlane.glsl"
#include "Common/Surface.glsl"
#include "Surfaces/BodyPoint.glsl"
#include "Surfaces/Material.glsl"

vec3 GetDirectionToEye() { return NormalizeOrZero(views[0].cameraPosition.xyz - bodyPosition); }

// The base colour, and the texture's alpha.
vec4 GetBaseColor() {
    if (!material.hasBaseColorMap)
        return vec4(material.baseColor, 1);
    const vec4 texel = texture(baseColorMap, bodyTexCoord);
    return vec4(material.baseColor * Rec709ToAp1Factor(texel.rgb), texel.a);
}

// A mask has a surface or none; in between is for blended textures and particles.
float GetCoverage(float alpha) {
    if (material.alphaCutoff < 1)
        return step(material.alphaCutoff, alpha);
    return alpha * abs(bodyDensity);
}

// How much of the light from behind goes through the surface itself.
vec3 GetPassingShare(vec3 baseColor) {
    return Saturate((1 - material.opacity) * mix(vec3(1), baseColor, material.tint));
}

// In cd/m²
vec3 GetEmission() {
    vec3 emission = material.luminanceColor * material.luminance;
    if (material.hasLuminanceMap)
        emission *= Rec709ToAp1Factor(texture(luminanceMap, bodyTexCoord).rgb);
    return emission;
}

// Tangent and bitangent from how the texture lies on the screen (Schüler 2013). The bitangent points
// up in the picture, against its rows.
mat2x3 DeriveTangents(vec3 normal) {
    const vec3 alongX = dFdx(bodyPosition), alongY = dFdy(bodyPosition);
    const vec2 texAlongX = dFdx(bodyTexCoord), texAlongY = dFdy(bodyTexCoord);
    const float handedness = sign(dot(cross(alongX, alongY), normal));
    const vec3 acrossY = cross(alongY, normal) * handedness;
    const vec3 acrossX = cross(normal, alongX) * handedness;
    return mat2x3(NormalizeOrZero(acrossY * texAlongX.x + acrossX * texAlongY.x),
                  -NormalizeOrZero(acrossY * texAlongX.y + acrossX * texAlongY.y));
}

vec3 ApplyNormalMap(vec3 normal) {
    const mat2x3 derived = DeriveTangents(normal);
    const mat2x3 tangents = bodyTangent == vec3(0) ? derived : mat2x3(bodyTangent, bodyBitangent);
    const vec3 mapped = texture(normalMap, bodyTexCoord).xyz * 2 - 1;
    return normalize(tangents * (mapped.xy * material.normalScale) + normal * max(mapped.z, 0.01));
}

vec3 GetNormal() {
    vec3 facet = NormalizeOrZero(cross(dFdx(bodyPosition), dFdy(bodyPosition)));
    facet = faceforward(facet, -GetDirectionToEye(), facet);
    const bool hasNormal = dot(bodyNormal, bodyNormal) > 1e-8;
    const vec3 normal = hasNormal ? normalize(bodyNormal) : facet;
    // Asking the facet, not the eye, leaves the smooth normals of a silhouette alone.
    const bool isTurned = material.forwardise ? dot(normal, facet) < 0 : hasNormal && !gl_FrontFacing;
    return (material.hasNormalMap ? ApplyNormalMap(normal) : normal) * (isTurned ? -1.0 : 1.0);
}

// Where the normal changes within a pixel, as on thin tubes, highlights would sparkle: the change
// counts as roughness (Tokuyoshi and Kaplanyan 2019).
float FilterRoughness(float roughness, vec3 normal) {
    const vec3 alongX = dFdx(normal), alongY = dFdy(normal);
    const float variance = (dot(alongX, alongX) + dot(alongY, alongY)) / (2 * pi);
    return sqrt(sqrt(Saturate(Square(Square(roughness)) + min(2 * variance, 0.18))));
}

Surface GetBodySurface() {
    const vec4 base = GetBaseColor();
    const vec3 normal = GetNormal();
    const float metallic = material.hasMetallicMap ? texture(metallicMap, bodyTexCoord).r : 1;
    const float roughness = material.hasRoughnessMap ? texture(roughnessMap, bodyTexCoord).r : 1;
    const float occlusion = material.hasOcclusionMap ? texture(occlusionMap, bodyTexCoord).r : 1;
    const float fluorescence =
        material.hasFluorescenceMap ? texture(fluorescenceMap, bodyTexCoord).r : 1;
    return Surface(Saturate(base.rgb), normal, Saturate(material.metallic * metallic),
                   FilterRoughness(material.roughness * roughness, normal),
                   Saturate(mix(1, occlusion, material.occlusionStrength)),
                   Saturate(material.fluorescence * fluorescence), GetCoverage(base.a),
                   Saturate(1 - material.opacity), Saturate(material.backprojection),
                   bodyDensity != solidBody);
}

// For the passes of transparent bodies: nothing is there, or a mirrored view must not see it.
bool IsCutAway(float coverage) { return coverage <= 0 || IsBehindMirror(bodyPosition); }

#endif
