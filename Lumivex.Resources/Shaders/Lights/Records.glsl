// The lights of a group; UI/Gx/Device/LightRecords.h tells what the members mean. OMNI_STANDARD and
// OMNI_PIXEL_TUBE make them omni lights, else they are beams.
#ifndef LIGHTS_RECORDS
#define LIGHTS_RECORDS
#include "Common/Lumivex.glsl"

struct Cell {
    vec2 centre, size;
    vec3 color;
    float phase;
    float share, innerRatio, startAngle, endAngle;
    uint light;
};
layout(std430, binding = 3) readonly buffer CellBuffer { Cell cells[]; };

#if defined OMNI_STANDARD || defined OMNI_PIXEL_TUBE
#define OMNI
struct Light {
    vec3 position;
    float range;
    vec3 candela;
    float radius;
    vec3 along;
    float emissionAngle;
    vec3 front;
    float tubeRadius;
    int firstEmitter, emitterCount;
    float lensLuminance;
    int isShown;
};
#else
const int hiddenLens = 0, roundLens = 1, fresnelLens = 2, rectangularLens = 3, ringLens = 4;
struct Light {
    vec4 toX, toY, toW;
    vec3 apex;
    float apexDistance;
    vec3 color;
    float peakCandela;
    vec3 meanCellColor;
    float farDistance;
    vec3 lensCentre;
    float lensArea;
    vec3 side;
    float coneTangent;
    vec3 up;
    float cellTangent;
    vec3 direction;
    float lensLuminance;
    float profileScale, shadowScale, shadowBlur, imageSize;
    vec4 doors;
    vec2 doorTurn;
    float doorSoftness;
    int isRound;
    int firstEmitter, emitterCount;
    int hasDetail;
    int lens;
    vec2 inset;
    float shadowSetback;
    vec3 shadowCentre;
    float shadowReach;
};
#endif
layout(CONSTANTS(8)) uniform LightBuffer { Light lights[128]; };

#endif
