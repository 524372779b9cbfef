/*
 * Reads and writes a wheel with its frame list, leads visitors through both and recognises
 * animation wheels.
 */
#include "Model/Base/Optics/LightingFixtureWheel.h"

#include "Model/Base/Objects/ProjectVisitor.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/RecordVisitor.h"

namespace Model::Base {

namespace {

constexpr uint32_t firstVersionWithWheelNames = 2024000005;  // before, that of the frame list

}  // namespace

LightingFixtureWheel::LightingFixtureWheel(Project* project)
    : RecordedItem(project, NodeType::LightingFixtureWheel) {}

void LightingFixtureWheel::VisitRecord(RecordVisitor& record) {
    if (record.Has(firstVersionWithWheelNames))
        record.Visit(Name);
    record.Visit(Type, U"Type");
    record.Visit(MinTime, U"MinTime");
    record.Visit(MaxTime, U"MaxTime");
    record.Visit(MinFrameTime, U"MinFrameTime");
    record.Visit(MaxFrameTime, U"MaxFrameTime");
    record.VisitChild(Slots, U"FrameList");
    // The name can be taken from the frame list only once that has been read, so this must stay
    // behind VisitChild.
    if (Slots && record.IsReadingBefore(firstVersionWithWheelNames))
        Name = Slots->Name;
}

void LightingFixtureWheel::Accept(ProjectVisitor& visitor) {
    visitor.VisitLightingFixtureWheel(*this);
    if (Slots)
        Slots->Accept(visitor);
}

bool LightingFixtureWheel::HasOnlyTypeOneGobos() const {
    // Looks for a frame that breaks the rule, and finding none means yes. The test for emptiness
    // is needed because an empty list has no such frame either and would pass.
    return Slots && !Slots->Frames.IsEmpty() &&
           !Slots->Frames.Find([](const FrameList::Frame& frame) {
               return frame.Filter || !frame.Gobo || frame.Gobo->Type != Gobo::Types::Animation;
           });
}

}  // namespace Model::Base
