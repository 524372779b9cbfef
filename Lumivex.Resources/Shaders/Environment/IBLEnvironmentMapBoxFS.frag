#include "Common/Color.glsl"
#include "Environment/Parameters.glsl"

layout(location = 0) in vec3 direction;
layout(location = 0) out vec4 color;

uniform samplerCube t6_s0;

void main() {
    const vec3 turned = ToEnvironment(direction);
    const float level = max(environmentLevel, textureQueryLod(t6_s0, turned).y);
    color = vec4(LimitLight(textureLod(t6_s0, turned, level).rgb * environmentLuminance), 1);
}
