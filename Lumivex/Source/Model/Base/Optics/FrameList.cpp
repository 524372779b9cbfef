#include "Model/Base/Optics/FrameList.h"

#include <algorithm>

#include "Core/IO/BlockTree.h"
#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Model/Base/Document/SynchronizeCopies.h"
#include "Model/Base/Objects/ProjectVisitor.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/FieldVisitor.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"

namespace Model::Base {

using Core::Types::Composite::Vector3f;
using Frame = FrameList::Frame;

namespace {

enum class FrameKind : uint8_t { Filter, Gobo, Open };

constexpr int32_t maxFrames = 0xFFFF;  // an open frame is one byte of a file, and a whole node
constexpr float daylight = 6504;       // kelvin

void WriteFrame(ProjectSerializationContext& context, Core::IO::StreamWriter& writer,
                const Frame& frame) {
    const FrameKind kind = frame.Filter ? FrameKind::Filter
                           : frame.Gobo ? FrameKind::Gobo
                                        : FrameKind::Open;
    writer.WriteUInt8(static_cast<uint8_t>(kind));
    if (kind == FrameKind::Filter)
        frame.Filter->Serialize(context, writer);
    else if (kind == FrameKind::Gobo)
        frame.Gobo->Serialize(context, writer);
}

std::unique_ptr<Frame> ReadFrame(ProjectDeserializationContext& context,
                                 Core::IO::StreamReader& reader, Project* project) {
    auto frame = std::make_unique<Frame>(project);
    const auto kind = static_cast<FrameKind>(reader.ReadUInt8());
    if (kind == FrameKind::Filter)
        frame->Filter.Set(Filter::Deserialize(context, reader, project), false);
    else if (kind == FrameKind::Gobo)
        frame->Gobo.Set(Gobo::Deserialize(context, reader, project), false);
    return frame;
}

// Null for an element that is no frame.
std::unique_ptr<Frame> ReadTaggedFrame(ProjectDeserializationContext& context,
                                       const Core::IO::BlockTree& element, Project* project) {
    auto frame = std::make_unique<Frame>(project);
    frame->Filter.Set(Filter::DeserializeBlockTree(context, element, project), false);
    frame->Gobo.Set(Gobo::DeserializeBlockTree(context, element, project), false);
    const bool isFrame = frame->Filter || frame->Gobo || element.GetName() == U"OpenFrame";
    return isFrame ? std::move(frame) : nullptr;
}

}  // namespace

Frame::Frame(Project* project) : ProjectItem(project, NodeType::FrameListFrame) {}

std::unique_ptr<Frame> Frame::Clone(Project* target) const {
    auto copy = std::make_unique<Frame>(target);
    if (Filter)
        copy->Filter.Set(Filter->Clone(target), false);
    else if (Gobo)
        copy->Gobo.Set(Gobo->Clone(target), false);
    return copy;
}

bool Frame::Equals(const Frame& other) const {
    if (bool(Filter) != bool(other.Filter) || bool(Gobo) != bool(other.Gobo))
        return false;
    return (!Filter || Filter->Equals(*other.Filter.Get())) &&
           (!Gobo || Gobo->Identifier == other.Gobo->Identifier);
}

FrameList::FrameList(Project* project, bool noSynchronization)
    : ProjectItem(project, NodeType::FrameList), NoSynchronization(noSynchronization) {}

void FrameList::NotifyPropertyChanged(PropertyChange change) {
    if (!NoSynchronization && change.id == Name.GetId())
        SynchronizeCopies(*this, change,
                          [&](FrameList& copy) { copy.Name.Set(Name, change.recorded); });
    else if (!NoSynchronization && change.id == Frames.GetId())
        SynchronizeCopies(*this, change,
                          [&](FrameList& copy) { copy.FollowFrames(*this, change.recorded); });
    ProjectItem::NotifyPropertyChanged(change);
}

void FrameList::NotifyChildPropertyChanged(DocumentNode& child, PropertyChange change) {
    if (!NoSynchronization && child.GetType() == NodeType::FrameListFrame)
        ShareFrame(static_cast<const Frame&>(child), change);
    ProjectItem::NotifyChildPropertyChanged(child, change);
}

void FrameList::ShareFrame(const Frame& frame, PropertyChange change) {
    const auto share = [&](auto property) {
        if (change.id != (frame.*property).GetId())
            return;
        const uint32_t index = Frames.IndexOf(&frame);
        const auto* const content = (frame.*property).Get();
        SynchronizeCopies(*this, change, [&](FrameList& copy) {
            if (index < copy.Frames.GetCount())
                (copy.Frames[index]->*property)
                    .Set(content ? content->Clone(GetProject()) : nullptr, change.recorded);
        });
    };
    share(&Frame::Filter);
    share(&Frame::Gobo);
}

// One frame has come or gone. A copy that differs by more keeps what it has.
void FrameList::FollowFrames(const FrameList& source, bool recordUndo) {
    const uint32_t count = Frames.GetCount(), sourceCount = source.Frames.GetCount();
    uint32_t index = 0;
    while (index < std::min(count, sourceCount) && Frames[index]->Equals(*source.Frames[index]))
        ++index;
    if (count + 1 == sourceCount && recordUndo)
        Frames.InsertAt(source.Frames[index]->Clone(GetProject()), index);
    else if (count + 1 == sourceCount)  // without undo, lists only grow at their end
        Frames.AddWithoutUndo(source.Frames[count]->Clone(GetProject()));
    else if (count == sourceCount + 1 && recordUndo)
        Frames.RemoveAt(index);
    else if (count == sourceCount + 1)
        Frames.DeleteAt(index);
}

void FrameList::VisitFields(FieldVisitor&& fields) {
    fields.Visit(Identifier, U"Identifier");
    fields.Visit(OriginalIdentifier, U"OriginalIdentifier");
    fields.Visit(OriginalFrameCount, U"OriginalFrameCount");
    fields.Visit(Make, U"Make");
    fields.Visit(Name, U"Name");
}

std::unique_ptr<FrameList> FrameList::Clone(Project* target, bool withFilters,
                                            bool withGobos) const {
    auto copy = std::make_unique<FrameList>(target, NoSynchronization);
    copy->VisitFields(FieldCopier(*copy, *this));
    for (const Frame* frame : Frames) {
        const bool isWanted = frame->Filter ? withFilters : !frame->Gobo || withGobos;
        if (isWanted)
            copy->Frames.AddWithoutUndo(frame->Clone(target));
    }
    return copy;
}

void FrameList::Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) {
    VisitFields(FieldWriter(writer, context.Version));
    writer.WriteUInt32(Frames.GetCount());
    for (const Frame* frame : Frames)
        WriteFrame(context, writer, *frame);
}

std::unique_ptr<FrameList> FrameList::Deserialize(ProjectDeserializationContext& context,
                                                  Core::IO::StreamReader& reader, Project* project,
                                                  bool noSynchronization) {
    auto list = std::make_unique<FrameList>(project, noSynchronization);
    list->VisitFields(FieldReader(reader, context.Version));
    int32_t left = reader.ReadValue<int32_t>();
    if (left > maxFrames)
        context.SetError();
    for (; left > 0 && !context.HasFailedWith(reader); --left)
        list->Frames.AddWithoutUndo(ReadFrame(context, reader, project));
    return context.HasFailedWith(reader) ? nullptr : std::move(list);
}

std::unique_ptr<FrameList> FrameList::DeserializeBlockTree(ProjectDeserializationContext& context,
                                                           const Core::IO::BlockTree& element,
                                                           Project* project,
                                                           bool noSynchronization) {
    if (element.GetName() != U"FrameList")
        return nullptr;
    auto list = std::make_unique<FrameList>(project, noSynchronization);
    list->VisitFields(TaggedFieldReader(context, element));
    for (const auto& child : element.GetChildren()) {
        if (auto frame = ReadTaggedFrame(context, *child, project))
            list->Frames.AddWithoutUndo(std::move(frame));
    }
    if (list->Frames.GetCount() > maxFrames)
        context.SetError();
    if (list->OriginalFrameCount == 0)
        list->OriginalFrameCount = static_cast<int32_t>(list->Frames.GetCount());
    return context.HasFailed() ? nullptr : std::move(list);
}

void FrameList::Accept(ProjectVisitor& visitor) {
    visitor.VisitFrameList(*this);
    for (const Frame* frame : Frames) {
        if (frame->Filter)
            visitor.VisitFilter(*frame->Filter.Get());
        if (frame->Gobo)
            visitor.VisitGobo(*frame->Gobo.Get());
    }
}

bool FrameList::HasGobos() const {
    return Frames.Find([](const Frame& frame) { return bool(frame.Gobo); }) != nullptr;
}

Vector3f FrameList::GetCombinedFilterColor() const {
    Vector3f result{1, 1, 1};
    for (const Frame* frame : Frames) {
        if (!frame->Filter)
            continue;
        const Vector3f color = frame->Filter->GetColorForLamp(daylight);
        result = {result.x * color.x, result.y * color.y, result.z * color.z};
    }
    return result;
}

}  // namespace Model::Base
