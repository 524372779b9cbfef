#include "Post/LuminanceMean.glsl"
