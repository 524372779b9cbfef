// The sheets and rays of one laser in the air.
#include "Lights/Records.glsl"

layout(CONSTANTS(4)) uniform LaserParameterBuffer {
    uint laserSlot;
    bool isRay;
    float beamWidth;  // radians
};
