/*
 * Lists wizard shapes, each with the triangle count and, where a formula exists, the volume that
 * its body model should have. With turns a kind and its parameters into a function of a project.
 * Calling that function creates the wizard, writes the parameters through SetParameters and builds
 * the model last, so that the model reflects them. GetExamples only collects these functions; no
 * wizard exists until the make of an entry is called.
 */
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "Model/Wizards/Arch.h"
#include "Model/Wizards/BlackBox.h"
#include "Model/Wizards/Box.h"
#include "Model/Wizards/Curtain.h"
#include "Model/Wizards/Cylinder.h"
#include "Model/Wizards/CylinderHull.h"
#include "Model/Wizards/FlatScreen.h"
#include "Model/Wizards/Panel.h"
#include "Model/Wizards/Polygon.h"
#include "Model/Wizards/Proscenium.h"
#include "Model/Wizards/Speaker.h"
#include "Model/Wizards/SphereHull.h"
#include "Model/Wizards/StageDeck.h"
#include "Model/Wizards/Staircase.h"
#include "Model/Wizards/Triangle.h"

namespace Model::Wizards {

struct Example {
    std::string name;
    // The exact count, such as 12 for a box with two triangles on each of its six faces. It
    // reveals a changed division into faces even when the volume stays the same.
    uint32_t triangles;
    // By formula. That of an open shape is of the cones from the origin to its faces.
    std::optional<double> volume;
    // Each call returns a new wizard that belongs to the caller and already has its model.
    std::function<std::unique_ptr<Wizard>(Base::Project*)> make;
};

// Pairs of a parameter and its value follow the kind.
template <typename T, typename Member, typename Value, typename... Rest>
void SetParameters(T& wizard, Member member, const Value& value, const Rest&... rest) {
    (wizard.*member).Edit() = value;
    // Each round takes one pair off the list, and the recursion ends when none is left. A member
    // without a value does not compile, because no call matches a single argument.
    if constexpr (sizeof...(rest) > 0)
        SetParameters(wizard, rest...);
}

template <typename T, typename... Parameters>
auto With(Parameters... parameters) {
    // The parameters are captured by copy, so the function stays valid after With returns and can
    // be called repeatedly with the same result.
    return [=](Base::Project* project) {
        auto wizard = std::make_unique<T>(project);
        // SetParameters needs at least one pair, so a kind at its defaults has to skip it.
        if constexpr (sizeof...(parameters) > 0)
            SetParameters(*wizard, parameters...);
        wizard->BuildBodyModel();
        return wizard;
    };
}

inline Polygon::Points MakeAngle(bool clockwise) {
    Polygon::Points points;
    // An L of two arms, 3 long and 1 wide, with an area of 3 + 2 = 5. It is symmetric about the
    // diagonal, so swapping x and y gives the same shape with its points in the opposite order.
    // Both directions must therefore produce the same model.
    for (const auto& [x, y] : {std::pair{0.0f, 0.0f}, {3, 0}, {3, 1}, {1, 1}, {1, 3}, {0, 3}})
        points.Append({clockwise ? y : x, clockwise ? x : y});
    return points;
}

// Every kind at its defaults and with unusual values.
inline std::vector<Example> GetExamples() {
    using Hull = CylinderHull;
    using Sphere = SphereHull;
    using Stairs = Staircase;
    // Turning by 90 or by -90 has to give the same count and volume. If the negative turn left the
    // faces inside out, its volume would come out as -0.122511.
    const auto band = [](float rotation) {
        return With<Sphere>(&Sphere::Thickness, 0.2f, &Sphere::HeightRotationOffset, 30,
                            &Sphere::HeightRotation, 60, &Sphere::Rotation, rotation);
    };
    // Volumes are negative where the faces look inwards, as with BlackBox and Proscenium, and {}
    // stands for a volume that is not given. Some figures are easy to check by hand: a triangle
    // with sides 3, 4 and 5 has an area of 6, which an extrusion of 2 makes 12. The angle of area
    // 5 has a volume of 2.5 at a thickness of 0.5. A box without height keeps 2 triangles and no
    // volume.
    return {
        {"Arch", 72, 7.517415, With<Arch>()},
        {"Arch 45", 42, {}, With<Arch>(&Arch::ArchAngle, 45, &Arch::Depth, 2)},
        {"BlackBox", 10, -1050, With<BlackBox>()},
        {"BlackBox long", 10, -40, With<BlackBox>(&BlackBox::Width, 2, &BlackBox::Height, 2)},
        {"Box", 12, 8, With<Box>()},
        {"Box flat", 2, 0, With<Box>(&Box::Height, 0)},
        {"Curtain", 266, {}, With<Curtain>()},
        {"Curtain deep", 40, {}, With<Curtain>(&Curtain::WaveLength, 2)},
        {"Cylinder", 40, 1.469463, With<Cylinder>()},
        {"Cylinder cut", 52, 2.009088,
         With<Cylinder>(&Cylinder::StartDiameter, 2, &Cylinder::Length, 3, &Cylinder::Sections, 12,
                        &Cylinder::Ovality, 0.5f, &Cylinder::CutAway, 0.25f)},
        {"CylinderHull", 84, 3.128689, With<Hull>()},
        {"CylinderHull -90", 84, 3.128689, With<Hull>(&Hull::Rotation, -90)},
        {"CylinderHull ramp",
         84,
         {},
         With<Hull>(&Hull::Rotation, 270, &Hull::EndHeight, 0.5f, &Hull::EndThickness, 1)},
        {"FlatScreen", 72, 0.004101, With<FlatScreen>()},
        {"FlatScreen wide", 72, 0.013224,
         With<FlatScreen>(&FlatScreen::AspectRatio, FlatScreen::AspectRatios::Ratio16To9,
                          &FlatScreen::DisplaySize, 1, &FlatScreen::Weight, 9)},
        {"Panel", 14, 0.01504, With<Panel>()},
        {"Panel ribbed", 86, 0.01004,
         With<Panel>(&Panel::FrameWidth, 0.05f, &Panel::FrameHeight, 0.05f, &Panel::RibWidth, 0.05f,
                     &Panel::RibHeight, 0.05f, &Panel::Circuit, Core::Types::String(U"7"))},
        {"Polygon", 20, 2.5, With<Polygon>(&Polygon::Outline, MakeAngle(false))},
        {"Polygon clockwise", 20, 2.5, With<Polygon>(&Polygon::Outline, MakeAngle(true))},
        {"Proscenium", 20, -85.333333, With<Proscenium>()},
        {"Proscenium deep", 20, -213.333333, With<Proscenium>(&Proscenium::ThrustDepth, 5)},
        {"Speaker", 12, 0.304304, With<Speaker>()},
        {"Speaker wedge", 12, 0.532532, With<Speaker>(&Speaker::BackWidth, 1)},
        {"SphereHull", 990, {}, With<Sphere>()},
        {"SphereHull band", 1020, 0.122511, band(90)},
        {"SphereHull band -90", 1020, 0.122511, band(-90)},
        {"SphereHull bowl",
         930,
         {},
         With<Sphere>(&Sphere::Rotation, 360, &Sphere::HeightRotationOffset, 90, &Sphere::Width,
                      3)},
        {"StageDeck", 144, 0.206983, With<StageDeck>()},
        {"StageDeck low", 144, 0.20134, With<StageDeck>(&StageDeck::TotalHeight, 0.2f)},
        {"Staircase", 152, 16, With<Stairs>()},
        {"Staircase 90", 152, 7.526049, With<Stairs>(&Stairs::Rotation, 90)},
        {"Staircase -90", 152, 7.526049, With<Stairs>(&Stairs::Rotation, -90)},
        {"Staircase treads", 30, {}, With<Stairs>(&Stairs::Sides, false, &Stairs::EndWidth, 4)},
        {"Triangle", 8, 1.732051, With<Triangle>()},
        {"Triangle 3 4 5", 8, 12,
         With<Triangle>(&Triangle::LeftSide, 3, &Triangle::RightSide, 4, &Triangle::BottomSide, 5,
                        &Triangle::Extrusion, 2)},
    };
}

}  // namespace Model::Wizards
