// The vertex work of bodies. Defines say what the mesh has: USE_TANGENT_SPACE, USE_TEX_COORD_0,
// USE_JOINTS_0.
#ifndef SURFACES_BODY_VERTEX
#define SURFACES_BODY_VERTEX

#include "Common/Lumivex.glsl"
#include "Common/Math.glsl"
#include "Surfaces/BodyPoint.glsl"
#include "Surfaces/Material.glsl"

layout(location = POSITION) in vec3 position;
layout(location = NORMAL) in vec3 normal;
#if defined USE_TANGENT_SPACE
layout(location = TANGENT) in vec3 tangent;
layout(location = BITANGENT) in vec3 bitangent;
#else
const vec3 tangent = vec3(0);
const vec3 bitangent = vec3(0);
#endif
#if defined USE_TEX_COORD_0
layout(location = TEXCOORD) in vec2 texCoord;
#else
const vec2 texCoord = vec2(0);
#endif
#if defined USE_JOINTS_0
#include "Surfaces/Skinning.glsl"
layout(location = BLENDINDICES) in uvec4 joints;
layout(location = BLENDWEIGHT) in vec4 weights;
#endif

// Several passes draw the same body and must arrive at the same depth.
invariant gl_Position;

// The inverse transpose but for its length: right also for stretched and mirrored objects.
mat3 GetNormalMatrix(mat3 m) {
    return mat3(cross(m[1], m[2]), cross(m[2], m[0]), cross(m[0], m[1])) *
           (determinant(m) < 0 ? -1.0 : 1.0);
}

// Manual mapping lives in metres, after the body's scale.
vec2 MapTexture() {
    const float scale = length(objectTransform[0].xyz);
    const vec3 source = material.isMappedManually ? position * scale : vec3(texCoord, 0);
    return (material.textureMatrix * vec4(source, 1)).xy;
}

void EmitBodyVertex() {
#if defined USE_JOINTS_0
    const mat4 toWorld = objectTransform * GetSkinMatrix(joints, weights);
    const vec3 posedNormal = GetSkinNormalMatrix(joints, weights) * normal;
#else
    const mat4 toWorld = objectTransform;
    const vec3 posedNormal = normal;
#endif
    const float hasTangents = material.isMappedManually ? 0 : 1;
    bodyPosition = (toWorld * vec4(position, 1)).xyz;
    bodyNormal = NormalizeOrZero(GetNormalMatrix(mat3(objectTransform)) * posedNormal);
    bodyTangent = NormalizeOrZero(mat3(toWorld) * tangent) * hasTangents;
    bodyBitangent = NormalizeOrZero(mat3(toWorld) * bitangent) * hasTangents;
    bodyTexCoord = MapTexture();
    bodyDensity = solidBody;
    gl_Position = views[0].projection * (views[0].view * vec4(bodyPosition, 1));
}

#endif
