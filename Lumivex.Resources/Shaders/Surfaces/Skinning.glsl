// Linear blend skinning. Storage 6 holds two matrices a joint: for points, then for normals.
#ifndef SURFACES_SKINNING
#define SURFACES_SKINNING

layout(std430, binding = 6) readonly buffer SkinningTransforms { mat4 jointMatrices[]; };

// Joints that the rig lacks have no weight, but must not be read.
mat4 BlendJoints(uvec4 joints, vec4 weights, uint which) {
    const uvec4 indices = min(joints, uint(jointMatrices.length()) / 2 - 1) * 2 + which;
    // What no joint takes stays at rest.
    return jointMatrices[indices.x] * weights.x + jointMatrices[indices.y] * weights.y +
           jointMatrices[indices.z] * weights.z + jointMatrices[indices.w] * weights.w +
           mat4(1 - dot(weights, vec4(1)));
}

mat4 GetSkinMatrix(uvec4 joints, vec4 weights) { return BlendJoints(joints, weights, 0); }
mat3 GetSkinNormalMatrix(uvec4 joints, vec4 weights) {
    return mat3(BlendJoints(joints, weights, 1));
}

#endif
