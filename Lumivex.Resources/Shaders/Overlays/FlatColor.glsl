// The colour of flat drawing, as RenderCommandEncoder::SetColorParameters gives it.
#include "Common/Color.glsl"
#include "Common/Lumivex.glsl"

layout(CONSTANTS(3)) uniform ParameterBuffer {
    vec4 color;  // linear Rec. 709
    int colorSpace;
    int textureColoring;
};

layout(location = 0) out vec4 result;

void WriteColor(vec4 rec709) {
    result = vec4(colorSpace == hdrImageMode ? rec709ToRec2020 * rec709.rgb : rec709.rgb, rec709.a);
}
