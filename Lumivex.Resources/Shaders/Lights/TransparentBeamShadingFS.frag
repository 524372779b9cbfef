#include "Lights/TransparentShading.glsl"
