#include "Common/Lumivex.glsl"

layout(location = 0) in vec2 texCoord;
layout(location = 0) out vec4 color;

layout(CONSTANTS(3)) uniform ParameterBuffer { vec2 offset; vec2 scale; int which; };

uniform sampler2D t6_s0;
uniform sampler2D t7_s1;
uniform sampler2D t8_s2;
uniform sampler2D t9_s3;
uniform sampler2D t10_s4;
uniform sampler2D t11_s5;
uniform sampler2D t12_s6;
uniform sampler2D t15_s7;

void main() {
    vec2 place = offset + texCoord * scale;
    switch (which) {
        case 0: color = texture(t6_s0, place); break;
        case 1: color = texture(t7_s1, place); break;
        case 2: color = texture(t8_s2, place); break;
        case 3: color = texture(t9_s3, place); break;
        case 4: color = texture(t10_s4, place); break;
        case 5: color = texture(t11_s5, place); break;
        case 6: color = texture(t12_s6, place); break;
        default: color = texture(t15_s7, place);
    }
}
