/*
 * Builds the mesh of an accessory from fields that must be filled in beforehand. BuildBodyModel
 * gathers them into a key, and its callback picks a shape routine by Kind, where top hats and
 * snoots share one. Each shape starts at the opening, which lies in the XZ plane around
 * AperturePoint, and reaches towards -Y. A kind without a routine gets no faces.
 */
#include "Model/Base/Lighting/LightingFixtureAccessoryBody.h"

#include <algorithm>
#include <bit>
#include <cmath>

#include "Model/Base/Bodies/BodyModelBuilder.h"
#include "Model/Base/Bodies/BodyModelKey.h"
#include "Model/Base/Fixtures/Rotations.h"
#include "Model/Base/Lighting/Housing.h"

namespace Model::Base {

using Core::Types::Composite::Vector3f;

namespace {

constexpr uint8_t allSides = 0xF;

}  // namespace

LightingFixtureAccessoryBody::LightingFixtureAccessoryBody(Project* project) : Body(project) {}

void LightingFixtureAccessoryBody::BuildBodyModel() {
    // Bodies with equal keys share a mesh, so a field that a shape routine starts to read has to
    // be added here too.
    BodyModelKey key(fixtureMeshSeed);
    key.Add(Kind, std::bit_cast<uint32_t>(Color), AperturePoint, Width, Height);
    for (const float insertion : DoorInsertions)
        key.Add(insertion);
    key.Add(DoorBaseAngle, Rotation);
    Build(key, [&](BodyModelBuilder& builder) {
        // The tube and the horn are laid out around the origin and rely on this. AddBarnDoors
        // replaces it for each door, so its own frame carries AperturePoint again.
        builder.SetTransform(Matrix4f::FromTranslation(AperturePoint));
        if (Kind == Kinds::TopHat || Kind == Kinds::Snoot || Kind == Kinds::HalfHat)
            AddTube(builder, Kind == Kinds::HalfHat);
        else if (Kind == Kinds::BarnDoors)
            AddBarnDoors(builder);
        else if (Kind == Kinds::Horn)
            AddHorn(builder);
    });
}

void LightingFixtureAccessoryBody::AddTube(BodyModelBuilder& builder, bool half) const {
    // An opening of 0.2 by 0.15 gives a tube 0.24 across and just as long. Half a tube takes half
    // the segments, so facets span 36 degrees either way.
    const float diameter = std::max(Width, Height) + 0.04f;
    builder.AddCylinder({.from = {},
                         .to = {0, -diameter, 0},
                         .fromDiameter = diameter,
                         .toDiameter = diameter,
                         .openFraction = half ? 0.5f : 0,
                         .noFromCap = true,
                         .noToCap = true,
                         .segments = half ? 5u : 10u,
                         .startAngle = half ? 180.0f : 0});
}

void LightingFixtureAccessoryBody::AddBarnDoors(BodyModelBuilder& builder) const {
    Matrix4f frame;
    frame.SetRotationY(-Rotation * radiansPerDegree);
    frame.SetTranslation(AperturePoint);
    // A door swings little at first, and ends a quarter of its base angle inwards. It is a
    // trapezium whose sides are twice `hinge` and `tip`.
    const auto addDoor = [&](float insertion, const Vector3f& place, const Vector3f& outwardsAxis,
                             const Vector3f& hinge, const Vector3f& tip) {
        // With a base angle of 40, insertions of 0, 0.5 and 1 give 40, about 36.9 and -10 degrees.
        const float angle = DoorBaseAngle * (1 - 1.25f * std::pow(insertion, 4.0f));
        Matrix4f swing;
        // Each axis passed in has a single component, so the order of the Euler angles does not
        // matter.
        swing.SetEulerRotation(outwardsAxis * (angle * radiansPerDegree));
        swing.SetTranslation(place);
        builder.SetTransform(swing * frame);
        const Vector3f reach{0, -0.8f * Height, 0};
        builder.AddFlatQuad({-hinge, hinge, reach + tip, reach - tip}, allSides);
    };
    const Vector3f x{Width / 2, 0, 0}, z{0, 0, Height / 2};
    addDoor(DoorInsertions[0], -z, {1, 0, 0}, x, 1.3f * x);
    addDoor(DoorInsertions[2], z, {-1, 0, 0}, x, 1.3f * x);
    addDoor(DoorInsertions[1], -x, {0, 0, -1}, z, 0.7f * z);
    addDoor(DoorInsertions[3], x, {0, 0, 1}, z, 0.7f * z);
}

void LightingFixtureAccessoryBody::AddHorn(BodyModelBuilder& builder) const {
    const auto getCorner = [&](int ring, int corner) {
        // Half widths as shares of the opening: ring 0 lies on its edge, ring 2 is 2.67 times as
        // wide. For 0.3 by 0.2 the rings lie at depths of 0, 0.1175 and 0.235.
        constexpr float spreads[] = {0.5f, 1.05f, 1.335f};
        constexpr float signs[][2] = {{-1, -1}, {1, -1}, {1, 1}, {-1, 1}};
        const auto [x, z] = signs[corner % 4];
        return Vector3f{x * spreads[ring] * Width, -0.235f * ring * (Width + Height),
                        z * spreads[ring] * Height};
    };
    for (int side = 0; side < 4; ++side) {
        for (int ring = 0; ring < 2; ++ring)
            builder.AddFlatQuad({getCorner(ring, side), getCorner(ring + 1, side),
                                 getCorner(ring + 1, side + 1), getCorner(ring, side + 1)},
                                allSides);
    }
}

}  // namespace Model::Base
