#include "Overlays/FlatVertex.glsl"

void main() { gl_Position = GetClipPosition(); }
