#include "Common/GBuffer.glsl"
#include "Surfaces/BodySurface.glsl"

layout(location = 0) out vec4 gbuffer0;
layout(location = 1) out vec4 gbuffer1;
layout(location = 2) out vec4 gbuffer2;
layout(location = 3) out vec4 emission;

void main() {
    const Surface surface = GetBodySurface();
#if defined OUTPUT_COLOR
    emission = vec4(LimitLight(GetEmission()), 1);
#else
    emission = vec4(0);
#endif
    EncodeGBuffer(surface, gbuffer0, gbuffer1, gbuffer2);

    if (material.alphaCutoff < 1 && surface.coverage == 0)
        discard;
#if defined USE_REFLECTION_PLANE_FILTER
    if (IsBehindMirror(bodyPosition))
        discard;
#endif
}
