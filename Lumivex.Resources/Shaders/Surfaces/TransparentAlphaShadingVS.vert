#include "Common/Lumivex.glsl"
#include "Common/Math.glsl"
#include "Surfaces/BodyPoint.glsl"

// The corners of particles, which are in the world already.
layout(location = POSITION) in vec3 position;
layout(location = NORMAL) in vec3 axis;  // away from the eye
layout(location = TEXCOORD) in vec2 texCoord;
layout(location = COLOR) in vec4 color;  // alpha is the particle's value

invariant gl_Position;

void main() {
    bodyPosition = position;
    bodyNormal = -axis;
    bodyTangent = vec3(0);
    bodyBitangent = vec3(0);
    bodyTexCoord = vec2(texCoord.x, 1 - texCoord.y);
    bodyDensity = Saturate(color.a);
    gl_Position = views[0].projection * (views[0].view * vec4(position, 1));
}
