#pragma once

#include <cstdint>

#include "Core/Types/Color.h"
#include "Core/Types/Composite/Vector3f.h"

namespace Model::Base {

class BodyModelBuilder;
struct BodyModelKey;

// Begins the keys of the meshes of housings, lenses and accessories.
constexpr uint32_t fixtureMeshSeed = 0x0BE80795;

// Files may hold other codes, which are boxes.
enum class HousingType : int32_t {
    Box = 0,
    Cylinder = 1,
    ParCan = 2,
    BoxProfile = 20,  // a lamp house with a lens tube
    Ellipsoidal = 21,
    BarrelHead = 100,
    SpotHead = 101,
    WashHead = 102,
    Base = 200,
    Yoke = 220,
    AccessoryBox = 250,
    AccessoryDrum = 251,
    AccessoryFrame = 252,
    Scanner = 300,
    Tube = 320,
    Batten = 321,  // these two are boxes with a lens along their front
    Panel = 322,
};

// The side of a base that the power comes in at.
enum class ConnectorLocation : int32_t { None, MinusZ, PlusX, PlusZ, MinusX };

// The casing of one part of a fixture, in a few numbers. Metres; the light leaves towards -Y.
struct Housing {
    using Vector3f = Core::Types::Composite::Vector3f;

    void AddTo(BodyModelBuilder& builder) const;
    BodyModelKey GetKey() const;

    // Where its light sources sit: at the front, and at the back or the pivot.
    Vector3f GetAperturePoint() const;
    Vector3f GetSecondPoint() const;

    Vector3f Origin;  // the pivot of the part, in the frame of the fixture
    ConnectorLocation PowerConnectorLocation = ConnectorLocation::None;
    HousingType BodyModel = HousingType::Box;
    Core::Types::Color BodyColor{0x30, 0x30, 0x30, 0};
    float BodyWidth = 0.3f;   // along X
    float BodyHeight = 0.3f;  // along Z
    float BodyLength = 0.5f;  // along Y
    float BodyApertureWidth = 0.25f;
};

}  // namespace Model::Base
