// The depth buffer of a perspective view in metres.
#ifndef COMMON_DEPTH
#define COMMON_DEPTH
#include "Common/Lumivex.glsl"

// Along the view's axis
float GetViewDistance(float depth) {
    const float near = views[0].distances.x, far = views[0].distances.y;
    return near * far / ((1 - depth) * far + depth * near);
}

#endif
