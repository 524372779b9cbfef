#version 460
#extension GL_GOOGLE_include_directive : require
#include "Shadows/Moments.glsl"

layout(location = 0) in vec4 fromLight;
layout(location = 0) out vec4 moments;  // a map of two channels keeps the first two

void main() { moments = GetMoments(min(GetShadowDepth(length(fromLight.xyz), fromLight.w), 1)); }
