#include "Surfaces/BodySurface.glsl"

// Haze is split at this depth. The faint rim of a particle would show as a square in it.
void main() {
    if (GetCoverage(GetBaseColor().a) <= 0.1)
        discard;
}
