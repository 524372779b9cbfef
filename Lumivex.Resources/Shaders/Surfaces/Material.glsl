// The constants of a material, as D3D11Renderer::CreateMaterial packs them.
#ifndef SURFACES_MATERIAL
#define SURFACES_MATERIAL

#include "Common/Lumivex.glsl"

layout(CONSTANTS(1)) uniform MaterialBuffer {
    vec3 baseColor;
    float opacity;  // 1 - transparency
    vec3 luminanceColor;
    float unused;
    float roughness;
    float metallic;
    float luminance;  // cd/m²
    float fluorescence;
    float backprojection;
    bool isMappedManually;
    bool hasBaseColorMap;
    bool hasNormalMap;
    bool forwardise;
    bool hasMetallicMap;
    bool hasRoughnessMap;
    bool hasOcclusionMap;
    bool hasLuminanceMap;
    bool hasFluorescenceMap;
    vec2 normalScale;
    float occlusionStrength;
    float tint;
    float frost;
    float alphaCutoff;  // 1: nothing is cut out
    mat4 textureMatrix;  // from the mesh's coordinates, or from its points in metres
} material;

#if defined PIXEL
uniform sampler2D t15_s7, t16_s7, t17_s7, t18_s7, t19_s7, t20_s7, t21_s7;
#define baseColorMap t15_s7
#define metallicMap t16_s7
#define roughnessMap t17_s7
#define normalMap t18_s7
#define luminanceMap t19_s7
#define occlusionMap t20_s7
#define fluorescenceMap t21_s7
#endif

#endif
