#pragma once

#include <span>

#include "Core/Types/Composite/Vector3f.h"
#include "Model/Base/Objects/Selectable.h"

namespace Model::Base {
class DmxUniverseFeedbackBuffer;
class Filter;
class FrameList;
class Gobo;
class Layer;
class LightingFixtureWheel;
class MotionFixture;
class Object;
class PlotSymbol;
}  // namespace Model::Base

// Each sets one thing on many objects.
namespace Model::Operations {

namespace SetLayerOperation {
void Execute(Base::Project& project, Base::VisitorFilter filter, Base::Layer* layer,
             bool recordUndo);
// For a new object and all that it holds, without undo.
void ExecuteOn(Base::Object& object, Base::Layer* layer);
}  // namespace SetLayerOperation

namespace SetMotionFixtureOperation {
// Has it carry these objects and all that they hold, but not itself.
void Execute(std::span<Base::Object* const> objects, Base::MotionFixture& fixture);
}  // namespace SetMotionFixtureOperation

namespace FocusOperation {
// Aims the selected lamps. The buffer gets the levels of those that a console moves.
void Execute(Base::Project& project, const Core::Types::Composite::Vector3f& target,
             Base::DmxUniverseFeedbackBuffer* buffer, bool recordUndo);
}  // namespace FocusOperation

namespace RemoveSlotFramesOperation {
enum class Frames { Gobos, Filters };
void Execute(Base::Project& project, Frames frames);  // from the selected lamps
}  // namespace RemoveSlotFramesOperation

// The others give each highlighted fixture that can take it a copy of the item.

namespace SetPlotSymbolOperation {
void Execute(Base::Project& project, const Base::PlotSymbol& symbol);
}

namespace AddFilterOperation {
void Execute(Base::Project& project, const Base::Filter& filter);
}

namespace AddGoboOperation {
void Execute(Base::Project& project, const Base::Gobo& gobo);
}

namespace ReplaceFrameListOperation {
// Whether both lists stem from the same one of the library, however they have been edited since.
bool Fits(const Base::LightingFixtureWheel& wheel, const Base::FrameList& list);
void Execute(Base::Project& project, const Base::FrameList& list);
}  // namespace ReplaceFrameListOperation

}  // namespace Model::Operations
