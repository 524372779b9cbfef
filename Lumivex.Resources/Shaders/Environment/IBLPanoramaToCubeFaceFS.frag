// The middle of the panorama lies towards -z.
#include "Common/Color.glsl"
#include "Environment/CubeFace.glsl"

uniform sampler2D t6;

// A sun may be infinite in half floats, and one NaN would spoil every map.
vec3 Fetch(ivec2 texel, ivec2 size) {
    const ivec2 inside = ivec2((texel.x + size.x) % size.x, clamp(texel.y, 0, size.y - 1));
    return LimitLight(texelFetch(t6, inside, 0).rgb);
}

void main() {
    const vec3 direction = GetDirection();
    const ivec2 size = textureSize(t6, 0);
    const vec2 angles = vec2(atan(direction.x, -direction.z), atan(length(direction.xz), direction.y));
    const vec2 place = (angles / vec2(2 * pi, pi) + vec2(0.5, 0)) * size - 0.5;
    const ivec2 texel = ivec2(floor(place));
    const vec2 share = place - texel;
    const vec3 upper = mix(Fetch(texel, size), Fetch(texel + ivec2(1, 0), size), share.x);
    const vec3 lower = mix(Fetch(texel + ivec2(0, 1), size), Fetch(texel + 1, size), share.x);
    color = vec4(LimitLight(rec709ToAp1 * mix(upper, lower, share.y)), 1);
}
