// Small functions that every kind of shader needs.
#ifndef COMMON_MATH
#define COMMON_MATH

const float pi = 3.14159265;

float Square(float x) { return x * x; }
float Saturate(float x) { return clamp(x, 0, 1); }
vec3 Saturate(vec3 v) { return clamp(v, 0, 1); }
float GetLargest(vec3 v) { return max(v.x, max(v.y, v.z)); }

// A vector without length stays so, where normalize() would give NaN.
vec3 NormalizeOrZero(vec3 v) { return v * inversesqrt(max(dot(v, v), 1e-36)); }

// Where a matrix with a perspective takes a point.
vec3 Project(mat4 matrix, vec3 point) {
    const vec4 projected = matrix * vec4(point, 1);
    return projected.xyz / projected.w;
}

#endif
