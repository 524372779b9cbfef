#include "Lights/DeferredShading.glsl"
