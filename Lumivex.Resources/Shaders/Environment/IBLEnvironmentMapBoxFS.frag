#include "Common/Color.glsl"
#include "Environment/Parameters.glsl"

layout(location = 0) in vec3 direction;
layout(location = 0) out vec4 color;

uniform samplerCube t6_s0;

void main() {
    const vec3 turned = ToEnvironment(direction);
    const vec4 light = environmentLevel > 0 ? textureLod(t6_s0, turned, environmentLevel) : texture(t6_s0, turned);
    color = vec4(LimitLight(light.rgb * environmentLuminance), 1);
}
