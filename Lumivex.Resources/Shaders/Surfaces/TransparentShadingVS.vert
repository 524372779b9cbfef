#include "Surfaces/BodyVertex.glsl"

void main() { EmitBodyVertex(); }
