/*
 * Builds the mesh of a lens from a few dimensions: nothing, a flat face, or a shape made of
 * cylinders along X. The fields have to be set before BuildBodyModel, which sums them up in a key
 * and hands Build a function that adds the geometry.
 */
#include "Model/Base/Lighting/LightingFixtureLensBody.h"

#include "Model/Base/Bodies/BodyModelBuilder.h"
#include "Model/Base/Bodies/BodyModelKey.h"
#include "Model/Base/Lighting/Housing.h"

namespace Model::Base {

namespace {

void AddLens(BodyModelBuilder& builder, float width, float height, float angle) {
    // The angle only chooses the shape and does not bend it: 90 and 180 both give the same half
    // round.
    if (angle <= 0) {
        builder.AddBox({width, 0, height});
        return;
    }
    const BodyModelBuilder::Vector3f left{-width / 2, 0, 0}, right{width / 2, 0, 0};
    if (angle >= 270)
        builder.AddCylinder({.from = left,
                             .to = right,
                             .fromDiameter = height,
                             .toDiameter = height,
                             .segments = 10});
    // The half that bulges towards -Y.
    builder.AddCylinder({.from = right,
                         .to = left,
                         .fromDiameter = height,
                         .toDiameter = height,
                         .openFraction = 0.5f,
                         .segments = 5,
                         .startAngle = 180,
                         .closeOpenSides = true});
}

}  // namespace

LightingFixtureLensBody::LightingFixtureLensBody(Project* project) : Body(project) {}

void LightingFixtureLensBody::BuildBodyModel() {
    // Every field that the function below reads has to be in the key, or lenses that differ would
    // share one mesh.
    const auto key = BodyModelKey(fixtureMeshSeed).Add(Width, Depth, Angle, Offset, Kind);
    Build(key, [&](BodyModelBuilder& builder) {
        Matrix4f placement = Matrix4f::FromTranslation({0, Offset, 0});
        if (Angle <= 0)
            placement.m[1][1] = -1;  // the one face of a flat box would look into the housing
        builder.SetTransform(placement);
        // Depth is half of the height, so 0.1 makes a lens 0.2 high. Kind None leaves the model
        // empty.
        if (Kind == Kinds::Generated)
            AddLens(builder, Width, 2 * Depth, Angle);
    });
}

}  // namespace Model::Base
