#pragma once

#include <array>
#include <cstdint>

#include "Core/Types/Color.h"

namespace Model::Base {

class BodyModelBuilder;
struct BodyModelKey;

// The legs of a junction are counted as in TrussShape::LegLengths. Any other number builds nothing.
enum class TrussType : uint32_t {
    Tube = 100,
    Ladder = 200,  // two chords, lying flat

    Triangle = 300,              // apex down
    TriangleCorner,              // legs 1, 2
    TriangleT,                   // 1, 2, 4
    TriangleCross,               // 1 to 4
    TriangleCornerDown,          // 1, 5
    TriangleTDown,               // 1, 3, 5
    TriangleThreeWayApexAlongX,  // 1, 2, 5; named after the apex of the leg that goes down
    TriangleThreeWayApexAlongZ,
    TriangleFourWayDown,  // 1, 2, 3, 5
    TriangleAngled,

    DoubleTop = 350,  // a triangle, apex up, whose apex is two chords
    DoubleTopCorner,
    DoubleTopT,
    DoubleTopCross,

    Square = 400,
    SquareCorner,
    SquareT,
    SquareCross,
    SquareThreeWay,   // 1, 2, 5
    SquareTDown,      // 1, 2, 4, 5
    SquareCrossDown,  // 1 to 5
    SquareSixWay,
    SquareAngled,

    BoxCorner = 501,  // a cube; its legs only say where others snap to it
    ApexUpCornerDown,
    ApexUpTDown,
    ApexUpThreeWayApexAlongX,
    ApexUpThreeWayApexAlongZ,
    FlatLadderCorner,
    UprightLadderCorner,
    FlatLadderT,
    UprightLadderT,
    FlatLadderCross,
    UprightLadderCross,
    TriangleApexInwards,  // for arcs
    TriangleApexOutwards,
};

// What closes the ends of the square family. Any other number is a ring of braces.
enum class TrussEndings : int32_t {
    BraceRing,
    Cross,
    TubeRing,
    FlatBars,
    CornerPlates,  // this and the following have narrow bars too
    SidePlates,
    TopAndBottomPlates,
    AllPlates,
};

// What fills a face between two chords. Any other number leaves it open.
enum class TrussBracing : int32_t {
    Diagonals,    //  /\/\/
    Rungs,        //  | | |
    Grouped,      //  /|\ \|/
    Alternating,  //  /|\|/
    None,
};

// All that the mesh of a truss follows from, in metres and degrees; y is up.
//
//   a straight section   runs along x, about the origin
//   an arc               goes round the origin, from +x towards +z
//   a junction           has its centre at the origin
//   an angled corner     has one leg along +x and the other turned by CircleAngle towards +z
struct TrussShape {
    struct Face {
        TrussBracing Pattern = TrussBracing::Diagonals;
        int32_t Count = 0;  // of braces; below 1, as many as fit
    };

    TrussType Type{};
    TrussEndings Endings = TrussEndings::BraceRing;
    Face Sides, Top, Bottom;
    Core::Types::Color Color;
    float TubeDiameter = 0.05f, BraceDiameter = 0.02f;
    float SectionWidth = 0.34f, SectionHeight = 0.34f;  // over the outside of the chords
    float SectionLength = 2;
    float CircleAngle = 0, CircleDiameter = 6;  // to the outside of the outer chord
    // From the centre, towards -z, +x, +z, -x, down and up.
    std::array<float, 6> LegLengths{};

    BodyModelKey GetKey() const;
    // With a snap line where each other piece can be joined, and snap edges along the chords.
    void Build(BodyModelBuilder& builder) const;

    bool IsSection() const;  // straight or an arc
    bool IsArc() const;
    bool IsAngledCorner() const {
        return Type == TrussType::TriangleAngled || Type == TrussType::SquareAngled;
    }
    // By which CircleDiameter exceeds that of the centre line; 0 for types that make no arcs.
    float GetArcAllowance() const;
    // Of an arc or an angled corner, as it is built: one turn at most, and a corner that can be.
    float GetBuiltAngle() const;

    // From the centre line to those of the chords.
    float GetHalfWidth() const { return SectionWidth / 2 - TubeDiameter / 2; }
    float GetHalfHeight() const { return SectionHeight / 2 - TubeDiameter / 2; }
};

}  // namespace Model::Base
