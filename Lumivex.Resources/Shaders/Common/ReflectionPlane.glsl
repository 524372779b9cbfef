// The plane that a pass is mirrored in, as the parameters of the pass give it.
#ifndef COMMON_REFLECTION_PLANE
#define COMMON_REFLECTION_PLANE

#include "Common/Lumivex.glsl"

// In metres. What lies this near to a reflection plane is the mirror itself. No thickness that glass
// comes in, or rounding would let its lower face flicker.
const float mirrorThickness = 0.021;

layout(CONSTANTS(5)) uniform ReflectionParameterBuffer {
    vec4 plane;    // dot(plane, vec4(point, 1)) is the distance from it
    bool enabled;  // the view is the mirrored one
} reflectionPlane;

// The eye of a mirrored view stands behind the mirror, and must look through all that is there.
bool IsBehindMirror(vec3 position) {
    const float eyeSide = sign(dot(reflectionPlane.plane, views[0].cameraPosition));
    return reflectionPlane.enabled &&
           dot(reflectionPlane.plane, vec4(position, 1)) * eyeSide > -mirrorThickness;
}

#endif
