#include "Haze/Sampling.glsl"
