#define USE_TEX_COORD_0
#include "Surfaces/BodyVertex.glsl"
#include "Surfaces/Panel.glsl"

void main() {
    EmitBodyVertex();
    panelCell = (metresToCells * vec4(texCoord, 0, 1)).xy;
    const float scale = material.isMappedManually ? length(objectTransform[0].xyz) : 1;
    pictureOfCell = mat2(material.textureMatrix) * scale * inverse(mat2(metresToCells));
}
