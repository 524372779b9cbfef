#include "Overlays/FlatColor.glsl"

void main() { WriteColor(color); }
