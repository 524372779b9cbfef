#include "Screen/Triangle.glsl"
