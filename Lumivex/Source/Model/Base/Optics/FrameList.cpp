/*
 * Holds an ordered list of frames and keeps its copies in step. One VisitRecord per type describes
 * the stored fields and serves copying, writing and both ways of reading, so Clone, Serialize,
 * Deserialize and DeserializeBlockTree differ in the RecordVisitor they set up. An edit arrives as
 * a notification: a new name or a change of the list itself goes through NotifyPropertyChanged,
 * changed content of one frame through NotifyChildPropertyChanged and ShareFrame. Frames are
 * matched by position, and the copies are told whether the edit was recorded. NoSynchronization
 * switches this sharing off.
 */
#include "Model/Base/Optics/FrameList.h"

#include <algorithm>

#include "Core/IO/BlockTree.h"
#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Model/Base/Document/SynchronizeCopies.h"
#include "Model/Base/Objects/ProjectVisitor.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/RecordVisitor.h"

namespace Model::Base {

using Core::Types::Composite::Vector3f;
using Frame = FrameList::Frame;

namespace {

enum class FrameKind : uint8_t { Filter, Gobo, Open };

constexpr uint32_t maxFrames = 0xFFFF;  // an open frame is one byte of a file, and a whole node
constexpr float daylight = 6504;        // kelvin

}  // namespace

Frame::Frame(Project* project) : RecordedItem(project, NodeType::FrameListFrame) {}

// The kind is derived from the content when writing and replaced by the stored one when reading,
// where it decides which part follows. A stored kind that is neither Filter nor Gobo reads no part
// and leaves the frame open.
void Frame::VisitRecord(RecordVisitor& record) {
    FrameKind kind = Filter ? FrameKind::Filter : Gobo ? FrameKind::Gobo : FrameKind::Open;
    if (!record.IsCopying())
        record.Visit(kind);
    // When copying, the kind was taken from the still empty target and says Open, so both parts
    // are visited regardless of it.
    if (record.IsCopying() || kind == FrameKind::Filter)
        record.VisitPart(Filter);
    if (record.IsCopying() || kind == FrameKind::Gobo)
        record.VisitPart(Gobo);
}

std::unique_ptr<Frame> Frame::DeserializeBlockTree(ProjectDeserializationContext& context,
                                                   const Core::IO::BlockTree& element,
                                                   Project* project) {
    auto frame = std::make_unique<Frame>(project);
    frame->Filter.Set(Base::Filter::DeserializeBlockTree(context, element, project), false);
    frame->Gobo.Set(Base::Gobo::DeserializeBlockTree(context, element, project), false);
    // An open frame has neither part, so the element name is what tells it from an element that is
    // no frame.
    const bool isFrame = frame->Filter || frame->Gobo || element.GetName() == U"OpenFrame";
    // A conditional expression does not move a local by itself; without std::move this would try
    // to copy the unique_ptr.
    return isFrame ? std::move(frame) : nullptr;
}

bool Frame::Equals(const Frame& other) const {
    // Once presence is known to match, the other side can be dereferenced below without a test of
    // its own. Two open frames are equal.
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
    // The type is tested first because the cast itself checks nothing.
    if (!NoSynchronization && child.GetType() == NodeType::FrameListFrame)
        ShareFrame(static_cast<const Frame&>(child), change);
    ProjectItem::NotifyChildPropertyChanged(child, change);
}

void FrameList::ShareFrame(const Frame& frame, PropertyChange change) {
    const auto share = [&](auto property) {
        // The lambda runs for both properties, and this test lets through the one that changed.
        if (change.id != (frame.*property).GetId())
            return;
        // The position in this list picks the frame in each copy. A shorter copy is left alone:
        // with index 5, a copy of four frames has nothing to change.
        const uint32_t index = Frames.IndexOf(&frame);
        // Each copy gets a clone of its own, and null content empties the property there as well.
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
    // Stops at the first difference, which is where the frame came or went. If the source went
    // from A B C to A X B C, it stops at 1 and X is inserted there; from A B C to A C it also
    // stops at 1 and B is removed. If all compared frames match, index equals the shorter count
    // and the change is at the end.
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

void FrameList::VisitRecord(RecordVisitor& record) {
    record.Visit(Identifier, U"Identifier");
    record.Visit(OriginalIdentifier, U"OriginalIdentifier");
    record.Visit(OriginalFrameCount, U"OriginalFrameCount");
    record.Visit(Make, U"Make");
    record.Visit(Name, U"Name");
    record.VisitList(Frames, maxFrames);
    // Must follow the visit of Frames, whose length it takes: a tagged record with twelve frames
    // and a count of 0 gets 12.
    if (record.IsTagged() && OriginalFrameCount == 0)
        OriginalFrameCount = int32_t(Frames.GetCount());
}

std::unique_ptr<FrameList> FrameList::Clone(Project* target, bool withFilters,
                                            bool withGobos) const {
    auto copy = std::make_unique<FrameList>(target, NoSynchronization);
    // The identifier is copied too, so the clone is one of the copies of this list.
    // OriginalFrameCount also comes along and keeps its value when frames are dropped below.
    RecordVisitor record(*copy, *this);
    copy->VisitRecord(record);
    // Goes backwards so that a deletion does not shift the frames still to be looked at. Given a
    // filter, an open frame and a gobo, withGobos false deletes index 2 and keeps the other two.
    for (uint32_t index = copy->Frames.GetCount(); index-- > 0;) {
        const Frame& frame = *copy->Frames[index];
        if ((frame.Filter && !withFilters) || (frame.Gobo && !withGobos))
            copy->Frames.DeleteAt(index);
    }
    return copy;
}

void FrameList::Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) {
    RecordVisitor record(context, writer);
    VisitRecord(record);
}

std::unique_ptr<FrameList> FrameList::Deserialize(ProjectDeserializationContext& context,
                                                  Core::IO::StreamReader& reader, Project* project,
                                                  bool noSynchronization) {
    auto list = std::make_unique<FrameList>(project, noSynchronization);
    RecordVisitor record(context, reader);
    list->VisitRecord(record);
    // After a failure the partly read list is destroyed here instead of being handed out.
    return record.HasFailed() ? nullptr : std::move(list);
}

std::unique_ptr<FrameList> FrameList::DeserializeBlockTree(ProjectDeserializationContext& context,
                                                           const Core::IO::BlockTree& element,
                                                           Project* project,
                                                           bool noSynchronization) {
    if (element.GetName() != U"FrameList")
        return nullptr;
    auto list = std::make_unique<FrameList>(project, noSynchronization);
    RecordVisitor record(context, element);
    list->VisitRecord(record);
    return record.HasFailed() ? nullptr : std::move(list);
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
    // Starts at 1 so that a list without filters leaves the light as it is. Filters multiply per
    // channel: 0.5, 1, 1 and 0.5, 0.5, 1 give 0.25, 0.5, 1.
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
