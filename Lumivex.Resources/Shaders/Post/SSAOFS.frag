// Ground-truth ambient occlusion (Jimenez et al. 2016): the horizon is searched along a few slices
// through the pixel, and the open sky between is integrated. Each pixel of 4 x 4 takes other slices.
#include "Post/Occlusion.glsl"

const float radius = 0.5;  // metres
const int sliceCount = 2;
const int stepCount = 4;
// Whole texels lie beside the slice, and smoothed normals beside their faces: what rises less than
// this above the surface is the surface itself.
const float minElevation = 0.15;

// The cosine, from the direction to the eye, of the highest thing along a line of the screen.
float FindHorizon(vec3 position, vec3 normal, vec3 toEye, vec2 reach, float offset, float open) {
    float horizon = open;
    for (int i = 0; i < stepCount; ++i) {
        const vec2 away = reach * Square((i + offset) / stepCount) + normalize(reach);
        const vec3 toPoint = GetPosition(KeepInside(ivec2(gl_FragCoord.xy + away))) - position;
        const vec3 direction = NormalizeOrZero(toPoint);
        const float weight = Saturate(3 - 2 * length(toPoint) / radius) *
                             Saturate(dot(direction, normal) / minElevation - 1);
        horizon = max(horizon, mix(open, dot(direction, toEye), weight));
    }
    return horizon;
}

// The cosine-weighted arc from the direction to the eye to a horizon
float IntegrateArc(float horizon, float normalAngle) {
    return (cos(normalAngle) + 2 * horizon * sin(normalAngle) - cos(2 * horizon - normalAngle)) / 4;
}

void main() {
    const ivec2 texel = ivec2(gl_FragCoord.xy);
    occlusion = vec4(1);
    if (texelFetch(t6, texel, 0).r == 1)
        return;
    const vec3 position = GetPosition(texel), normal = GetNormal(texel);
    const vec3 toEye = -normalize(position);
    const float texels = radius / -position.z * views[0].projection[1][1] * inputSize.y / 2;
    const float reach = min(texels, inputSize.y / 4.0);
    const float turn = (((texel.x + texel.y & 3) << 2) + (texel.x & 3)) / 16.0;
    const float offset = ((texel.y - texel.x & 3) + 0.5) / 4;

    float visible = 0, whole = 0;
    for (int slice = 0; slice < sliceCount; ++slice) {
        const float angle = (slice + turn) * pi / sliceCount;
        const vec3 onScreen = vec3(cos(angle), sin(angle), 0);
        const vec3 aside = normalize(onScreen - toEye * dot(onScreen, toEye));
        const vec2 inSlice = vec2(max(dot(normal, toEye), 1e-3), dot(normal, aside));
        const float normalAngle = atan(inSlice.y, inSlice.x);
        for (float side = -1; side <= 1; side += 2) {
            const float open = normalAngle + side * pi / 2;
            const float horizon = FindHorizon(position, normal, toEye,
                                              onScreen.xy * vec2(side, -side) * reach, offset,
                                              cos(open));
            visible += length(inSlice) * IntegrateArc(side * acos(clamp(horizon, -1, 1)), normalAngle);
            whole += length(inSlice) * IntegrateArc(open, normalAngle);
        }
    }
    occlusion = vec4(Saturate(visible / max(whole, 1e-6)));
}
