// A point of a body as light meets it: the metallic-roughness model of glTF 2.0, and what stages add.
#ifndef COMMON_SURFACE
#define COMMON_SURFACE

struct Surface {
    vec3 baseColor;
    vec3 normal;  // in the world, of length 1, on the side of the eye
    float metallic;
    float roughness;
    float occlusion;     // the share of indirect light that arrives; direct light ignores it
    float fluorescence;  // the share of deep blue light that returns in the base colour

    // Only bodies that are shaded forward differ from an opaque surface in these.
    float coverage;        // the share of the pixel in which there is any surface
    float transparency;    // dims diffuse light, but not highlights
    float backprojection;  // the share of light from behind that comes through, diffusely
    bool isCloud;          // has no sides: particles
};

Surface MakeOpaqueSurface(vec3 baseColor, vec3 normal, float metallic, float roughness,
                          float occlusion, float fluorescence) {
    return Surface(baseColor, normal, metallic, roughness, occlusion, fluorescence, 1, 0, 0, false);
}

#endif
