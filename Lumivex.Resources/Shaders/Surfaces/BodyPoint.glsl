// What all vertex programs of bodies hand to their fragment programs.
#ifndef SURFACES_BODY_POINT
#define SURFACES_BODY_POINT

#if defined VERTEX
#define VARYING out
#else
#define VARYING in
#endif

layout(location = 0) VARYING vec3 bodyPosition;  // all four in the world
layout(location = 1) VARYING vec3 bodyNormal;
layout(location = 2) VARYING vec3 bodyTangent;  // zero: the mesh has none that suits the mapping
layout(location = 3) VARYING vec3 bodyBitangent;
layout(location = 4) VARYING vec2 bodyTexCoord;  // in the material's textures
layout(location = 5) flat VARYING float bodyDensity;  // of a particle, 0 to 1; else solidBody

const float solidBody = -1;

#endif
