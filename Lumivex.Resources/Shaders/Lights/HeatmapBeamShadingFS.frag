#include "Lights/HeatmapShading.glsl"
