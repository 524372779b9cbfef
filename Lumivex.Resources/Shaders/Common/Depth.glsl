// Perspective views in metres.
#ifndef COMMON_DEPTH
#define COMMON_DEPTH
#include "Common/Lumivex.glsl"

// Along the view's axis, from the depth buffer
float GetViewDistance(float depth) {
    const float near = views[0].distances.x, far = views[0].distances.y;
    return near * far / ((1 - depth) * far + depth * near);
}

// The metres that a pixel covers at a metre from the eye
float GetPixelAngle() { return 2 / (abs(views[0].projection[1][1]) * views[0].viewportSize.y); }

// The metres that a pixel covers at a point of the world
float GetPixelSize(vec3 position) {
    return (views[0].projection * (views[0].view * vec4(position, 1))).w * GetPixelAngle();
}

#endif
