// How opaque surfaces wait for their light.
//
//   0  R11G11B10F  base colour
//   1  RG16F       normal in the world, octahedral, -1 to 1
//   2  RGBA8       metallic, roughness, occlusion, fluorescence
//   3  R11G11B10F  emitted light in cd/m²
#ifndef COMMON_GBUFFER
#define COMMON_GBUFFER

#include "Common/Lumivex.glsl"
#include "Common/Math.glsl"
#include "Common/Surface.glsl"

// The lower half of the octahedron is folded over the corners of the square (Cigolle et al. 2014).
vec2 FoldOctahedron(vec2 point) {
    return (1 - abs(point.yx)) * mix(vec2(-1), vec2(1), greaterThanEqual(point, vec2(0)));
}

// The poles lie on y, so that floors are exact.
vec2 EncodeNormal(vec3 normal) {
    const vec2 point = normal.xz / max(abs(normal.x) + abs(normal.y) + abs(normal.z), 1e-20);
    return normal.y >= 0 ? point : FoldOctahedron(point);
}

vec3 DecodeNormal(vec2 encoded) {
    const float y = 1 - abs(encoded.x) - abs(encoded.y);
    const vec2 point = y >= 0 ? encoded : FoldOctahedron(encoded);
    return normalize(vec3(point.x, y, point.y));
}

void EncodeGBuffer(Surface surface, out vec4 texel0, out vec4 texel1, out vec4 texel2) {
    texel0 = vec4(surface.baseColor, 1);
    texel1 = vec4(EncodeNormal(surface.normal), 0, 1);
    texel2 = vec4(surface.metallic, surface.roughness, surface.occlusion, surface.fluorescence);
}

Surface DecodeGBuffer(vec4 texel0, vec4 texel1, vec4 texel2) {
    return MakeOpaqueSurface(texel0.rgb, DecodeNormal(texel1.xy), texel2.r, texel2.g, texel2.b,
                             texel2.a);
}

// The point of the world behind a pixel, such as gl_FragCoord.xy, at a depth of the depth buffer. One
// matrix for all of it would lose centimetres far from the origin, and millimetres far from the eye.
vec3 GetWorldPosition(vec2 pixel, float depth) {
    const vec2 share = pixel / views[0].viewportSize;
    const vec3 nearPoint = Project(views[0].inverseProjection, vec3(share.x * 2 - 1, 1 - share.y * 2, 0));
    const float depthScale = views[0].projection[2][2];
    const vec3 fromEye = nearPoint * (depthScale / (depthScale + depth));
    return fromEye * mat3(views[0].view) + views[0].cameraPosition.xyz;
}

#endif
