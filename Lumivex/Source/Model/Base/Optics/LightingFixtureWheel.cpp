#include "Model/Base/Optics/LightingFixtureWheel.h"

#include "Core/IO/BlockTree.h"
#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Model/Base/Objects/ProjectVisitor.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/FieldVisitor.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"

namespace Model::Base {

namespace {

constexpr uint32_t firstVersionWithWheelNames = 2024000005;  // before, that of the frame list

}  // namespace

LightingFixtureWheel::LightingFixtureWheel(Project* project)
    : ProjectItem(project, NodeType::LightingFixtureWheel) {}

void LightingFixtureWheel::VisitFields(FieldVisitor&& fields) {
    if (fields.GetVersion() >= firstVersionWithWheelNames)
        fields.Visit(Name);
    fields.Visit(Type, U"Type");
    fields.Visit(MinTime, U"MinTime");
    fields.Visit(MaxTime, U"MaxTime");
    fields.Visit(MinFrameTime, U"MinFrameTime");
    fields.Visit(MaxFrameTime, U"MaxFrameTime");
}

std::unique_ptr<LightingFixtureWheel> LightingFixtureWheel::Clone(Project* target) const {
    auto copy = std::make_unique<LightingFixtureWheel>(target);
    copy->VisitFields(FieldCopier(*copy, *this));
    if (Slots)
        copy->Slots.Set(Slots->Clone(target), false);
    return copy;
}

void LightingFixtureWheel::Serialize(ProjectSerializationContext& context,
                                     Core::IO::StreamWriter& writer) {
    VisitFields(FieldWriter(writer, context.Version));
    writer.WriteUInt8(bool(Slots));
    if (Slots)
        Slots->Serialize(context, writer);
}

std::unique_ptr<LightingFixtureWheel> LightingFixtureWheel::Deserialize(
    ProjectDeserializationContext& context, Core::IO::StreamReader& reader, Project* project) {
    auto wheel = std::make_unique<LightingFixtureWheel>(project);
    wheel->VisitFields(FieldReader(reader, context.Version));
    if (reader.ReadUInt8() != 0)
        wheel->Slots.Set(FrameList::Deserialize(context, reader, project), false);
    if (wheel->Slots && context.Version < firstVersionWithWheelNames)
        wheel->Name = wheel->Slots->Name;
    return context.HasFailedWith(reader) ? nullptr : std::move(wheel);
}

std::unique_ptr<LightingFixtureWheel> LightingFixtureWheel::DeserializeBlockTree(
    ProjectDeserializationContext& context, const Core::IO::BlockTree& element, Project* project) {
    if (element.GetName() != U"FixtureWheel")
        return nullptr;
    auto wheel = std::make_unique<LightingFixtureWheel>(project);
    wheel->VisitFields(TaggedFieldReader(context, element));
    if (const Core::IO::BlockTree* child = element.FindChild(U"FrameList"))
        wheel->Slots.Set(FrameList::DeserializeBlockTree(context, *child, project), false);
    if (wheel->Slots)
        wheel->Name = wheel->Slots->Name;
    return context.HasFailed() ? nullptr : std::move(wheel);
}

void LightingFixtureWheel::Accept(ProjectVisitor& visitor) {
    visitor.VisitLightingFixtureWheel(*this);
    if (Slots)
        Slots->Accept(visitor);
}

bool LightingFixtureWheel::HasOnlyTypeOneGobos() const {
    return Slots && !Slots->Frames.IsEmpty() &&
           !Slots->Frames.Find([](const FrameList::Frame& frame) {
               return frame.Filter || !frame.Gobo || frame.Gobo->Type != Gobo::Types::Animation;
           });
}

}  // namespace Model::Base
