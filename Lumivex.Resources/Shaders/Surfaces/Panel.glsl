// The grid of an LED panel's pixels.
#ifndef SURFACES_PANEL
#define SURFACES_PANEL

#include "Common/Lumivex.glsl"
#include "Surfaces/BodyPoint.glsl"

layout(CONSTANTS(3)) uniform ParameterBuffer {
    mat4 metresToCells;     // from the texture coordinates of the panel's face
    float luminanceFactor;  // cd/m² of the lit part of a white cell
};

layout(location = 6) VARYING vec2 panelCell;  // whole numbers lie between the cells
layout(location = 7) flat VARYING mat2 pictureOfCell;  // in texture coordinates: its width, its height

#endif
