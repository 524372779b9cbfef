// The strokes of a laser.
#include "Common/Color.glsl"
#include "Common/Lumivex.glsl"

layout(location = POSITION) in vec2 position;
layout(location = COLOR) in vec4 vertexColor;

layout(location = 0) out vec4 stroke;

void main() {
    stroke = vec4(rec709ToAp1 * vertexColor.rgb, vertexColor.a);
    gl_Position = vec4(position, 0, 1);
}
