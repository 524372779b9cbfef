#include "Surfaces/BodyVertex.glsl"

// A focus plane shows the light on the side that is seen.
void main() {
    EmitBodyVertex();
    bodyNormal = faceforward(bodyNormal, bodyPosition - views[0].cameraPosition.xyz, bodyNormal);
}
