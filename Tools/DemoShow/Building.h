#pragma once

#include <memory>

#include "Core/Types/StringFormatter.h"
#include "Model/Base/Fixtures/Rotations.h"
#include "Model/Base/Objects/Visitor.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"

// What all parts of the show are put together with. Metres and degrees; the audience is at +z.
namespace DemoShow {

using namespace Model::Base;
using Core::Types::Color;
using Core::Types::String;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

constexpr float stageHeight = 1.2f;
constexpr float stageHalfWidth = 8, stageFront = 4, stageBack = -5;
constexpr float gridHeight = 9;  // of the middle of the trusses
constexpr float trussSize = 0.4f;
constexpr Vector3f ringCentre{0, 8.2f, -0.3f};  // with the hoist at rest
constexpr float ringRadius = 2.8f;
constexpr float frontOfHouse = 13;

inline Matrix4f At(const Vector3f& position) {
    return Matrix4f::FromTranslation(position);
}

inline Matrix4f Turn(const Vector3f& axis, float degrees) {
    return MakeRotation(axis, degrees * radiansPerDegree);
}

// The place of one of a row, from -1 to 1.
inline float Spread(size_t index, size_t count) {
    return count > 1 ? 2 * float(index) / float(count - 1) - 1 : 0;
}

inline String Number(const String& format, int32_t number) {
    return String::FormatWithInt(format, number).ToString();
}

// How a layer is drawn on paper: the lamps stand out, and the venue stays behind them.
struct Pen {
    Color line, fill{255, 255, 255};
    float weight = 0.75f;  // points
};
constexpr Pen venuePen{.line = {165, 165, 165}, .weight = 0.5f};
constexpr Pen notePen{.line = {70, 70, 70}, .weight = 0.5f};

// What is placed from now on goes onto it.
inline void BeginLayer(Project& project, const String& name, Color color, const Pen& pen) {
    Layer* layer = project.Layers.AddWithoutUndo(std::make_unique<Layer>(&project));
    layer->Name.SetWithoutUndo(name);
    layer->ScreenColor.SetWithoutUndo(color);
    layer->PaperColor.SetWithoutUndo(pen.line);
    layer->PaperSolidColor.SetWithoutUndo(pen.fill);
    layer->PaperWeight.SetWithoutUndo(pen.weight);
    project.LayerSets[0]->AddItem(*layer, false);
    project.CurrentDrawingLayer.Set(layer, false);
}

// With its labels, and only in one kind of plot, where it would cover something else.
inline void ShiftInPlot(TransformationTarget plot, Object& object, const Vector3f& offset) {
    ObjectVisitor([&](Object& part) {
        part.Transform(plot, At(offset), TransformationMode::World, false);
    }).WalkNode(object);
}

inline void ShiftInPlan(Object& object, const Vector3f& offset) {
    ShiftInPlot(TransformationTarget::PlotTop, object, offset);
}

// What hangs behind each other is drawn above each other in plots from the front, and the ring also
// in those from the side.
constexpr float frontTrussLift = 2.6f, frontOfHouseLift = 5.2f, ringLift = -2.5f;

inline void LiftFromFront(Object& object, float lift) {
    ShiftInPlot(TransformationTarget::PlotFront, object, {0, lift, 0});
}

inline void LiftRing(Object& object) {
    LiftFromFront(object, ringLift);
    ShiftInPlot(TransformationTarget::PlotSection, object, {0, ringLift, 0});
}

template <typename T>
T& Place(Project& project, std::unique_ptr<T> object, const Matrix4f& placement) {
    object->Layer.Set(project.CurrentDrawingLayer.Get(), false);
    object->SetSceneTransformation(placement, false);
    return *project.Objects.AddWithoutUndo(std::move(object));
}

template <typename T>
T& Place(Project& project, const Matrix4f& placement) {
    return Place(project, std::make_unique<T>(&project), placement);
}

}  // namespace DemoShow
