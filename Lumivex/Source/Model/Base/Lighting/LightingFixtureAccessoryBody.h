#pragma once

#include <array>
#include <cstdint>

#include "Core/Types/Color.h"
#include "Core/Types/Composite/Vector3f.h"
#include "Model/Base/Bodies/Body.h"

namespace Model::Base {

class BodyModelBuilder;
class Project;

// What hangs in front of a conventional lamp. The fixture sets the fields and then has it built;
// files do not hold it. Its faces are single sheets, to be drawn from both sides.
class LightingFixtureAccessoryBody final : public Body {
public:
    enum class Kinds : int32_t { None, TopHat, HalfHat, Snoot, BarnDoors, Horn };

    explicit LightingFixtureAccessoryBody(Project* project);

    void BuildBodyModel();  // without undo; equal accessories share their mesh

    Kinds Kind = Kinds::None;
    Core::Types::Color Color{0, 0, 0, 0};
    Core::Types::Composite::Vector3f AperturePoint;
    float Width = 0, Height = 0;  // of the opening that it sits on, metres

    // Of barn doors. Angles are degrees.
    std::array<float, 4> DoorInsertions{};  // 0 to 1, of the doors at -Z, -X, +Z and +X
    float DoorBaseAngle = 0;                // how far an open door leans outwards
    float Rotation = 0;                     // about the beam

private:
    void AddTube(BodyModelBuilder& builder, bool half) const;
    void AddBarnDoors(BodyModelBuilder& builder) const;
    void AddHorn(BodyModelBuilder& builder) const;
};

}  // namespace Model::Base
