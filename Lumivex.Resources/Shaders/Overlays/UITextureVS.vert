#include "Overlays/FlatVertex.glsl"

layout(location = TEXCOORD) in vec2 vertexTexCoord;
layout(location = 0) out vec2 texCoord;

void main() {
    gl_Position = GetClipPosition();
    texCoord = vertexTexCoord;
}
