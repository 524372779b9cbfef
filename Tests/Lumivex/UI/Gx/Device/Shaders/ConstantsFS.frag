#include "Common/Lumivex.glsl"

layout(location = 2) flat in vec4 vertexValues[4];
layout(location = 0) out vec4 value;

layout(CONSTANTS(1)) uniform MaterialBuffer { vec4 material[11]; };
layout(CONSTANTS(3)) uniform Parameters3 { vec4 parameters3; };
layout(CONSTANTS(4)) uniform Parameters4 { vec4 parameters4; };
layout(CONSTANTS(5)) uniform Parameters5 { vec4 parameters5; };

// One row of the constants in each pixel.
void main() {
    int x = int(gl_FragCoord.x);
#if defined VIEWS
    View view = views[int(gl_FragCoord.y)];
    mat4 matrices[] = {view.view, view.projection, view.inverseProjection};
    if (x < 12)
        value = matrices[x / 4][x % 4];
    else if (x == 12)
        value = view.cameraPosition;
    else if (x == 13)
        value = vec4(view.distances, view.viewportSize);
    else
        value = vec4(view.viewportScale, view.frame, 0);
#elif defined MATERIAL
    value = material[x];
#else
    vec4 all[] = {parameters3,     parameters4,     parameters5,    vertexValues[0],
                  vertexValues[1], vertexValues[2], vertexValues[3]};
    value = all[x];
#endif
}
