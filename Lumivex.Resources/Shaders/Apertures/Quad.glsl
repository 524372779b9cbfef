// For the pixel shaders behind ApertureQuadVS.
#include "Common/Lumivex.glsl"
#include "Common/Math.glsl"

layout(location = 0) in vec2 place;  // from -1 to 1, with y upwards
layout(location = 0) out vec4 color;

// What a picture that is turned clockwise has at the place; y runs down its rows.
vec2 GetTurnedPlace(float angle) {
    const float cosine = cos(angle), sine = sin(angle);
    return vec2(cosine * place.x - sine * place.y, -sine * place.x - cosine * place.y);
}

// The share of a texel that lies where `depth` is positive. The edge is at least one texel wide.
float GetCoverage(float depth, float blur) {
    const float width = max(length(vec2(dFdx(place.x), dFdy(place.x))), length(vec2(dFdx(place.y), dFdy(place.y))));
    return blur > width ? smoothstep(-blur, blur, depth) : Saturate(depth / width + 0.5);
}
