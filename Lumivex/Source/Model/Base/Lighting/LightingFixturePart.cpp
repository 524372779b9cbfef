/*
 * Copies, saves and loads one part of a lighting fixture, with the axis on which it turns and its
 * body. VisitFields is the single list of stored values, and cloning, both stream directions and
 * the block tree all pass through it. The body is handled separately, after these fields, because
 * loading it needs the axis origin. The lens body is not stored.
 */
#include "Model/Base/Lighting/LightingFixturePart.h"

#include "Core/IO/BlockTree.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/RecordVisitor.h"

namespace Model::Base {

LightingFixturePart::LightingFixturePart(Project* project,
                                         std::unique_ptr<LightingFixtureBody> body)
    : ProjectItem(project, NodeType::LightingFixturePart) {
    Body.Set(std::move(body), false);
    // Every part starts with a new lens body, also when it is cloned or loaded.
    LensBody.Set(std::make_unique<LightingFixtureLensBody>(project), false);
}

// A stream is written and read in this order, so moving, adding or removing a line changes the
// format.
void LightingFixturePart::VisitFields(RecordVisitor&& fields) {
    fields.Visit(HostPartIndex, U"HostPartIndex");
    fields.Visit(HostAxis, U"HostAxis");
    fields.Visit(HostAxisIndex, U"HostAxisIndex");
    fields.VisitNumbers(HostAxisOrigin, U"HostAxisOrigin");
    fields.VisitNumbers(HostAxisDirection, U"HostAxisDirection");
    fields.Visit(HostAxisRange, U"HostAxisRange");
    fields.Visit(HostAxisMinTime, U"HostAxisMinTime");
}

std::unique_ptr<LightingFixturePart> LightingFixturePart::Clone(Project* target) const {
    // The body is cloned for the target project, and the remaining values are copied by
    // VisitFields.
    auto copy = std::make_unique<LightingFixturePart>(target, Body->Clone(target));
    copy->VisitFields(RecordVisitor(*copy, *this));
    return copy;
}

void LightingFixturePart::Serialize(ProjectSerializationContext& context,
                                    Core::IO::StreamWriter& writer) {
    VisitFields(RecordVisitor(context, writer));
    // Has to follow the fields, as Deserialize reads them in the same order.
    Body->Serialize(context, writer);
}

std::unique_ptr<LightingFixturePart> LightingFixturePart::Deserialize(
    ProjectDeserializationContext& context, Core::IO::StreamReader& reader, Project* project,
    ConnectorLocation connector) {
    auto part = std::make_unique<LightingFixturePart>(project, nullptr);
    part->VisitFields(RecordVisitor(context, reader));
    part->Body.Set(
        LightingFixtureBody::Deserialize(context, reader, project, part->HostAxisOrigin, connector),
        false);
    // A part is of no use without its body, so failing to load one gives null.
    return part->Body ? std::move(part) : nullptr;
}

std::unique_ptr<LightingFixturePart> LightingFixturePart::DeserializeBlockTree(
    ProjectDeserializationContext& context, const Core::IO::BlockTree& element, Project* project,
    ConnectorLocation connector) {
    // An element of another name gives null without marking an error in the context.
    if (element.GetName() != U"FixturePart")
        return nullptr;
    auto part = std::make_unique<LightingFixturePart>(project, nullptr);
    part->VisitFields(RecordVisitor(context, element));
    if (const Core::IO::BlockTree* child = element.FindChild(U"Body"))
        part->Body.Set(LightingFixtureBody::DeserializeBlockTree(context, *child, U"Body", project,
                                                                 part->HostAxisOrigin, connector),
                       false);
    // Covers both a missing Body element and one that could not be loaded. An error that the
    // fields have raised discards the part as well.
    if (!part->Body)
        context.SetError();
    return context.HasFailed() ? nullptr : std::move(part);
}

}  // namespace Model::Base
