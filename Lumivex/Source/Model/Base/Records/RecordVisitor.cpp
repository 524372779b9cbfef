/*
 * Carries one description of a record through four tasks: writing to a stream, reading from it,
 * reading an older element tree by tags, and copying from another node. The constructor chooses
 * the task and sets the pointers that belong to it. Plain values go through VisitField, while
 * items, objects, patches and materials are handed to their own serializers. In the stream nothing
 * names a field, so the order of visits is the format. HasFailed gathers the state of whichever
 * context is in use.
 */
#include "Model/Base/Records/RecordVisitor.h"

#include <cstring>
#include <typeinfo>

#include "Core/Assert.h"
#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Model/Base/Bodies/MaterialProperty.h"
#include "Model/Base/Dmx/UniversePatchProperty.h"
#include "Model/Base/Objects/Object.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"

namespace Model::Base {

using Core::Types::Color;
using Core::Types::String;

static_assert(std::endian::native == std::endian::little);  // as files are

namespace {

// Leaves the old value when the number is NaN or infinite.
void SetIfFinite(void* value, float number) {
    if (std::isfinite(number))
        *static_cast<float*>(value) = number;
}

}  // namespace

// The version is taken from the context here, so the context must have it before the visitor is
// made.
RecordVisitor::RecordVisitor(ProjectSerializationContext& context, Core::IO::StreamWriter& writer)
    : task(Task::Write), version(context.Version), writing(&context), writer(&writer) {}

RecordVisitor::RecordVisitor(ProjectDeserializationContext& context, Core::IO::StreamReader& reader)
    : task(Task::Read), version(context.Version), reading(&context), reader(&reader) {}

// The version comes from the form and not from the context, as does the number of bytes that a
// flag takes in the tree.
RecordVisitor::RecordVisitor(ProjectDeserializationContext& context,
                             const Core::IO::BlockTree& element, TaggedForm form)
    : task(Task::ReadTagged),
      version(form.version),
      flagSize(form.flagSize),
      reading(&context),
      element(&element) {}

RecordVisitor::RecordVisitor(ProjectDeserializationContext& context,
                             const Core::IO::BlockTree& element)
    : RecordVisitor(context, element, TaggedForm()) {}

// The size is that of the whole node of its actual class; GetSourceOf uses it to check that a
// visited member lies within the target.
RecordVisitor::RecordVisitor(DocumentNode& target, const DocumentNode& source, size_t size)
    : task(Task::Copy), version(unversioned), target(&target), source(&source), nodeSize(size) {
    CORE_ASSERT("Lumivex/Source/Model/Base/Records/RecordVisitor",
                typeid(target) == typeid(source));
}

void RecordVisitor::VisitField(Kind kind, void* value, uint32_t size, const String& tag) {
    switch (task) {
        case Task::Write:
            return Write(kind, value, size);
        case Task::Read:
            return Read(kind, value, size);
        case Task::ReadTagged:
            return ReadTagged(kind, value, size, tag);
        case Task::Copy:
            const void* const original = GetSourceOf(value);
            // Text needs its own assignment. All other kinds are copied as bytes, and a number is
            // not tested for being finite here.
            if (kind == Kind::Text)
                *static_cast<String*>(value) = *static_cast<const String*>(original);
            else
                std::memcpy(value, original, size);
    }
}

// Colors are stored as a 32-bit ARGB value; flags, numbers and other plain values go out just as
// they lie in memory, which is why the byte order is asserted above.
void RecordVisitor::Write(Kind kind, const void* value, uint32_t size) {
    if (kind == Kind::Text)
        writer->WriteString(*static_cast<const String*>(value));
    else if (kind == Kind::Color)
        writer->WriteUInt32(static_cast<const Color*>(value)->ToArgb());
    else
        writer->Write(value, size);
}

// Must consume just what Write put out for each kind, or all later fields shift. So a number that
// is not finite is read and then dropped, and a flag is compared with 0 because a bool cannot hold
// any other byte than 0 or 1.
void RecordVisitor::Read(Kind kind, void* value, uint32_t size) {
    if (kind == Kind::Text)
        *static_cast<String*>(value) = reader->ReadString();
    else if (kind == Kind::Color)
        *static_cast<Color*>(value) = Color::FromArgb(reader->ReadUInt32());
    else if (kind == Kind::Flag)
        *static_cast<bool*>(value) = reader->ReadUInt8() != 0;
    else if (kind == Kind::Number)
        SetIfFinite(value, std::bit_cast<float>(reader->ReadUInt32()));
    else
        reader->Read(value, size);
}

void RecordVisitor::ReadTagged(Kind kind, void* value, uint32_t size, const String& tag) {
    uint32_t word = 0;
    // Fields without a tag did not exist in the tree form and keep the value they have.
    if (tag.IsNull())
        return;
    if (kind == Kind::Text) {
        element->ReadString(*reading, tag, *static_cast<String*>(value));
    } else if (kind == Kind::Color) {
        element->ReadColor(*reading, tag, *static_cast<Color*>(value));
    } else if (kind == Kind::Flag) {
        // Fills flagSize bytes, at most the 4 of word, and the others stay 0. A one-byte flag of 1
        // gives word 1, so the flag becomes true; when the data cannot be read the flag keeps its
        // value.
        if (element->ReadData(*reading, tag, &word, flagSize))
            *static_cast<bool*>(value) = word != 0;
    } else if (kind == Kind::Number) {
        if (element->ReadUInt32(*reading, tag, word))
            SetIfFinite(value, std::bit_cast<float>(word));
    } else {
        element->ReadData(*reading, tag, value, size);
    }
}

// Finds the same member in the source by its offset: with target at 1000 and source at 5000, a
// member at 1040 has offset 40 and its source is 5040. A member in front of the target wraps to a
// huge offset and fails the assertion, as does a local variable outside the node.
const void* RecordVisitor::GetSourceOf(const void* member) const {
    const size_t offset = static_cast<const char*>(member) - reinterpret_cast<const char*>(target);
    CORE_ASSERT("Lumivex/Source/Model/Base/Records/RecordVisitor", offset < nodeSize);
    return reinterpret_cast<const char*>(source) + offset;
}

// A copy keeps its own identifier, so that it does not share one with its original.
void RecordVisitor::VisitIdentifier(Core::Types::Uuid& identifier) {
    if (!IsCopying())
        Visit(identifier, U"Identifier");
}

// The qualified calls run ProjectItem's own part even where a derived class overrides these
// methods, so a record that calls this from such an override does not call itself again. Copying
// does nothing here.
void RecordVisitor::VisitItem(ProjectItem& item) {
    if (task == Task::Write)
        item.ProjectItem::Serialize(*writer);
    else if (task == Task::Read)
        item.ProjectItem::Deserialize(*reading, *reader, {});
    else if (task == Task::ReadTagged)
        item.ProjectItem::DeserializeBlockTree(*reading, *element, {});
}

// True only when a read reports a repair through the flag; writing and copying give false. Calls
// are qualified for the same reason as in VisitItem.
bool RecordVisitor::VisitObject(Object& object, const IdentifierPolicy& policy) {
    bool repaired = false;
    if (task == Task::Write)
        object.Object::SerializeRecord(*writing, *writer);
    else if (task == Task::Read)
        object.Object::Deserialize(*reading, *reader, policy, &repaired);
    else if (task == Task::ReadTagged)
        object.Object::DeserializeBlockTree(*reading, *element, policy, &repaired);
    return repaired;
}

// When copying, the target's patch stays as it is.
void RecordVisitor::VisitPatch(UniversePatchProperty& patch) {
    if (task == Task::Write)
        patch.Serialize(*writer);
    else if (task == Task::Read)
        patch.Deserialize(*reader);
    else if (task == Task::ReadTagged)
        patch.DeserializeBlockTree(*reading, *element);
}

// Unlike items, objects and patches, a material is also copied, from the matching slot of the
// source.
void RecordVisitor::VisitMaterial(MaterialProperty& slot, const String& tag) {
    if (task == Task::Write)
        slot.Write(*writing, *writer);
    else if (task == Task::Read)
        slot.Read(*reading, *reader);
    else if (task == Task::ReadTagged)
        slot.ReadChildren(*reading, *element, tag);
    else
        slot.Assign(GetSource(slot));
}

// For stream reading, a failure of the reader is passed on to the context as well. Tagged reading
// and writing ask their context alone, and copying, which has none, never fails.
bool RecordVisitor::HasFailed() const {
    if (reader)
        return reading->HasFailedWith(*reader);
    return reading ? reading->HasFailed() : writing && writing->HasFailed();
}

// Only for a visitor that reads, since the constructors for writing and copying set no reading
// context.
Core::IO::StreamingContext& RecordVisitor::GetContext() const {
    return *reading;
}

// The cast is unchecked, so the owner's document must be a Project; the result is null while the
// owner belongs to none.
Project* RecordVisitor::GetProject(const DocumentPropertyBase& property) {
    return static_cast<Project*>(property.GetOwner().GetDocument());
}

ImageStore* RecordVisitor::GetImageStore(const DocumentPropertyBase& property) {
    const Project* const project = GetProject(property);
    return project ? project->GetImageStore() : nullptr;
}

}  // namespace Model::Base
