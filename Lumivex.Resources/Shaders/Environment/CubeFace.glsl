// For the pixel shaders that fill one face of a cube.
#include "Common/Lumivex.glsl"
#include "Common/Math.glsl"

layout(location = 0) in vec2 texCoord;
layout(location = 0) out vec4 color;

layout(CONSTANTS(3)) uniform ParameterBuffer {
    uint targetFace;
    float targetSize;  // texels
    float roughness;
};

// On the cube from -1 to 1, as samplers find it.
vec3 GetCubePoint(uint face, vec2 faceCoord) {
    const vec2 p = 2 * faceCoord - 1;
    const float side = (face & 1) == 0 ? 1 : -1;
    if (face < 2)
        return vec3(side, -p.y, -side * p.x);
    return face < 4 ? vec3(p.x, side, side * p.y) : vec3(side * p.x, -p.y, side);
}

vec3 GetDirection() { return normalize(GetCubePoint(targetFace, texCoord)); }
