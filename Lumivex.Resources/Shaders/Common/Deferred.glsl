// What the passes that light the G-buffer read. They draw with the viewport of the frame.
#ifndef COMMON_DEFERRED
#define COMMON_DEFERRED
#include "Common/GBuffer.glsl"

uniform sampler2D t6;  // depth
uniform sampler2D t7;
uniform sampler2D t8;
uniform sampler2D t9;

struct DeferredPoint {
    Surface surface;
    vec3 position;
    vec3 toEye;  // of length 1
};

// False where the pixel shows the background.
bool FetchDeferredPoint(out DeferredPoint point) {
    const ivec2 pixel = ivec2(gl_FragCoord.xy);
    const float depth = texelFetch(t6, pixel, 0).r;
    point.surface = DecodeGBuffer(texelFetch(t7, pixel, 0), texelFetch(t8, pixel, 0),
                                  texelFetch(t9, pixel, 0));
    point.position = GetWorldPosition(gl_FragCoord.xy, depth);
    point.toEye = NormalizeOrZero(views[0].cameraPosition.xyz - point.position);
    return depth < 1;
}

#endif
