#pragma once

#include <array>
#include <bit>
#include <cmath>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <type_traits>

#include "Core/IO/BlockTree.h"
#include "Core/IO/ReadBuffer.h"
#include "Core/IO/WriteBuffer.h"
#include "Core/Types/Color.h"
#include "Core/Types/Ref.h"
#include "Core/Types/String.h"
#include "Core/Types/Uuid.h"
#include "Model/Base/Document/DocumentNodeList.h"
#include "Model/Base/Document/DocumentNodeProperty.h"
#include "Model/Base/Document/DocumentNodeReferenceProperty.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Project/ProjectItem.h"

namespace Core::IO {
class StreamReader;
class StreamWriter;
}  // namespace Core::IO

namespace Model::Base {

class ImageStore;
class MaterialProperty;
class Object;
class Project;
class ProjectDeserializationContext;
class ProjectSerializationContext;
class UniversePatchProperty;

// Goes through what a node keeps in files and gives to its copies. The class lists that once, in
// the order of its record and with the tags of older files; writing, reading and copying follow.
//
//   void LightingFixtureWheel::VisitRecord(RecordVisitor& record) {
//       if (record.Has(firstVersionWithWheelNames))
//           record.Visit(Name);
//       record.Visit(Type, U"Type");
//       record.VisitChild(Slots, U"FrameList");
//       if (Slots && record.IsReadingBefore(firstVersionWithWheelNames))
//           Name = Slots->Name;
//   }
//
// Such a class derives from RecordedItem (RecordedItem.h), which has the functions for others.
//
// The node hears nothing of it, so it must not be attached yet where values are set. A number that
// is none, or infinite, in a damaged file leaves the value as it was. Tagged files lack what has no
// tag here, and may lack anything else.
class RecordVisitor {
public:
    static constexpr uint32_t unversioned = 0xFFFFFFFF;  // copies, and elements with tags
    static constexpr uint32_t unlimited = 0xFFFFFFFF;

    // How an element of a tagged file is read.
    struct TaggedForm {
        uint32_t flagSize = 4;           // bytes of a bool
        uint32_t version = unversioned;  // the tags tell what the element has, unless it is given
    };

    RecordVisitor(ProjectSerializationContext& context, Core::IO::StreamWriter& writer);
    RecordVisitor(ProjectDeserializationContext& context, Core::IO::StreamReader& reader);
    RecordVisitor(ProjectDeserializationContext& context, const Core::IO::BlockTree& element,
                  TaggedForm form);
    RecordVisitor(ProjectDeserializationContext& context, const Core::IO::BlockTree& element);
    // Copies from a node of the same class. Only what lies within the node can be visited then, so
    // its size is needed where `target` is known by a base.
    template <typename Node>
    RecordVisitor(Node& target, const DocumentNode& source)
        : RecordVisitor(target, source, sizeof(Node)) {}
    RecordVisitor(DocumentNode& target, const DocumentNode& source, size_t size);

    template <typename T>
    void Visit(T& value, const Core::Types::String& tag = {}) {
        if constexpr (std::is_same_v<T, bool>) {
            VisitField(Kind::Flag, &value, sizeof value, tag);
        } else if constexpr (std::is_same_v<T, Core::Types::String>) {
            VisitField(Kind::Text, &value, sizeof value, tag);
        } else if constexpr (std::is_same_v<T, Core::Types::Color>) {
            VisitField(Kind::Color, &value, sizeof value, tag);
        } else if constexpr (std::is_same_v<T, float>) {
            VisitField(Kind::Number, &value, sizeof value, tag);
        } else {
            static_assert(std::is_trivially_copyable_v<T>);
            VisitField(Kind::Bytes, &value, sizeof value, tag);
        }
    }
    template <typename T>
    void Visit(DocumentProperty<T>& property, const Core::Types::String& tag = {}) {
        Visit(property.Edit(), tag);
    }
    // For a vector, or any other value that is floats alone: it is taken when all are finite.
    template <typename T>
    void VisitNumbers(T& value, const Core::Types::String& tag = {}) {
        const T before = value;
        Visit(value, tag);
        for (float number : std::bit_cast<std::array<float, sizeof(T) / sizeof(float)>>(value)) {
            if (SetsValues() && !std::isfinite(number))
                value = before;
        }
    }
    // For a node whose copies are nodes of their own.
    void VisitIdentifier(Core::Types::Uuid& identifier);
    // The identifier and the custom properties, which copies do not take.
    void VisitItem(ProjectItem& item);
    // What files hold of every object. Copies have it from Object::Assign. True when the placement
    // was unusable.
    bool VisitObject(Object& object, const IdentifierPolicy& policy = {});
    // From which entry of the library something was made. Files also say which scheme of the
    // library the program knew that wrote them.
    template <typename Revision, typename Scheme>
    void VisitLibraryLink(Core::Types::Uuid& identifier, Revision& revision, Scheme& schemeRevision,
                          Scheme& recognizedAtSave, std::type_identity_t<Scheme> recognized) {
        Visit(identifier, U"LibraryIdentifier");
        Visit(revision, U"LibraryRevision");
        Visit(schemeRevision, U"LibrarySchemeRevision");
        Visit(SetsValues() ? recognizedAtSave : recognized,
              U"LibrarySchemeRevisionRecognizedAtSave");
    }

    // Nodes of a class with the functions of a RecordedItem. `arguments` go to those that read.
    template <typename Node, typename... Arguments>
    void VisitChild(DocumentNodeProperty<Node>& child, const Core::Types::String& tag = {},
                    const Arguments&... arguments);
    // For one that is always there: files have no mark for it. Labels and handles, which their
    // owner makes, are read in place.
    template <typename Node, typename... Arguments>
    void VisitPart(DocumentNodeProperty<Node>& part, const Core::Types::String& tag = {},
                   const Arguments&... arguments);
    // In tagged files, all elements that such a node recognises. A file with more than `most` is
    // damaged.
    template <typename Node, typename... Arguments>
    void VisitList(DocumentNodeList<Node>& nodes, uint32_t most = unlimited,
                   const Arguments&... arguments);
    // A length in bytes, and the elements as they are.
    template <typename T>
    void VisitBuffer(Core::Types::Collections::ValBuffer<T>& buffer,
                     const Core::Types::String& tag = {});
    // Any number of plain values, each of which the function visits.
    template <typename Values, typename Function>
    void VisitAll(Values& values, Function visit);
    // By the identifier of one of these nodes, which is returned.
    template <typename Node>
    Core::Types::Uuid VisitReference(DocumentNodeReferenceProperty<Node>& reference,
                                     const DocumentNodeList<Node>& nodes,
                                     const Core::Types::String& tag = {});
    // Handle is ImageStoredImage or ImageStoredImageData.
    template <typename Handle>
    void VisitImage(DocumentProperty<Core::Types::Ref<Handle>>& image,
                    const Core::Types::String& tag = {});
    void VisitPatch(UniversePatchProperty& patch);  // copies are unpatched
    void VisitMaterial(MaterialProperty& slot, const Core::Types::String& tag = {});

    // Of the file (see FileVersions.h).
    uint32_t GetVersion() const { return version; }
    bool Has(uint32_t firstVersion) const { return version >= firstVersion; }
    // For what follows from other values in a file that is older than a field without a tag.
    bool IsReadingBefore(uint32_t firstVersion) const {
        return reading && (version < firstVersion || version == unversioned);
    }

    bool IsWriting() const { return task == Task::Write; }
    bool SetsValues() const { return task != Task::Write; }  // from a file or another node
    bool IsTagged() const { return task == Task::ReadTagged; }
    bool IsCopying() const { return task == Task::Copy; }

    bool HasFailed() const;  // the file cannot be read or written; what was read is of no use

    // For what only one class has. Each is there for its own task.
    ProjectSerializationContext& GetWriting() const { return *writing; }
    ProjectDeserializationContext& GetReading() const { return *reading; }
    Core::IO::StreamWriter& GetWriter() const { return *writer; }
    Core::IO::StreamReader& GetReader() const { return *reader; }
    const Core::IO::BlockTree& GetElement() const { return *element; }
    template <typename T>
    const T& GetSource(const T& member) const {  // the same member of the node that is copied
        return *static_cast<const T*>(GetSourceOf(&member));
    }

private:
    template <typename Node, typename... Arguments>
    void VisitOwned(DocumentNodeProperty<Node>& child, const Core::Types::String& tag,
                    const Arguments&... arguments);

    enum class Task { Write, Read, ReadTagged, Copy };
    enum class Kind { Flag, Text, Color, Number, Bytes };

    void VisitField(Kind kind, void* value, uint32_t size, const Core::Types::String& tag);
    void Write(Kind kind, const void* value, uint32_t size);
    void Read(Kind kind, void* value, uint32_t size);
    void ReadTagged(Kind kind, void* value, uint32_t size, const Core::Types::String& tag);
    Core::IO::StreamingContext& GetContext() const;  // of a reader
    const void* GetSourceOf(const void* member) const;
    static Project* GetProject(const DocumentPropertyBase& property);
    static ImageStore* GetImageStore(const DocumentPropertyBase& property);

    const Task task;
    const uint32_t version;
    const uint32_t flagSize = 1;
    ProjectSerializationContext* const writing = nullptr;
    ProjectDeserializationContext* const reading = nullptr;
    Core::IO::StreamWriter* const writer = nullptr;
    Core::IO::StreamReader* const reader = nullptr;
    const Core::IO::BlockTree* const element = nullptr;
    DocumentNode* const target = nullptr;
    const DocumentNode* const source = nullptr;
    const size_t nodeSize = 0;
};

// A new node from what a file holds of it, where `source` is what a RecordVisitor reads from. Null,
// and a failed context, when the data is damaged.
template <typename Node, typename... Source>
std::unique_ptr<Node> ReadNode(Project* project, ProjectDeserializationContext& context,
                               Source&&... source) {
    auto node = std::make_unique<Node>(project);
    RecordVisitor record(context, source...);
    node->VisitRecord(record);
    return record.HasFailed() ? nullptr : std::move(node);
}

template <typename Node, typename... Arguments>
void RecordVisitor::VisitChild(DocumentNodeProperty<Node>& child, const Core::Types::String& tag,
                               const Arguments&... arguments) {
    bool isThere = child || IsCopying();
    if (!IsCopying() && !IsTagged())
        Visit(isThere);
    if (isThere || IsTagged())
        VisitPart(child, tag, arguments...);
}

template <typename Node, typename... Arguments>
void RecordVisitor::VisitPart(DocumentNodeProperty<Node>& child, const Core::Types::String& tag,
                              const Arguments&... arguments) {
    if constexpr (requires { child->Deserialize(*reading, *reader); }) {
        switch (task) {
            case Task::Write:
                return child->SerializeRecord(*writing, *writer);
            case Task::Read:
                return child->Deserialize(*reading, *reader);
            case Task::ReadTagged:
                return child->DeserializeBlockTree(*reading, *element, tag);
            case Task::Copy:
                return child->Assign(*GetSource(child).Get(), Node::AssignForClone);
        }
    } else {
        VisitOwned(child, tag, arguments...);
    }
}

template <typename Node, typename... Arguments>
void RecordVisitor::VisitOwned(DocumentNodeProperty<Node>& child, const Core::Types::String& tag,
                               const Arguments&... arguments) {
    Project* const project = GetProject(child);
    switch (task) {
        case Task::Write:
            child->Serialize(*writing, *writer);
            break;
        case Task::Read:
            child.Set(Node::Deserialize(*reading, *reader, project, arguments...), false);
            break;
        case Task::ReadTagged:
            if (const Core::IO::BlockTree* found = element->FindChild(tag))
                child.Set(Node::DeserializeBlockTree(*reading, *found, project, arguments...),
                          false);
            break;
        case Task::Copy:
            if (const auto& original = GetSource(child))
                child.Set(original->Clone(project), false);
    }
}

template <typename Node, typename... Arguments>
void RecordVisitor::VisitList(DocumentNodeList<Node>& nodes, uint32_t most,
                              const Arguments&... arguments) {
    Project* const project = GetProject(nodes);
    const auto add = [&](std::unique_ptr<Node> node) {
        if (node)
            nodes.AddWithoutUndo(std::move(node));
    };
    uint32_t count = nodes.GetCount();
    switch (task) {
        case Task::Write:
            Visit(count);
            for (Node* node : nodes)
                node->Serialize(*writing, *writer);
            break;
        case Task::Read:
            Visit(count);
            if (count > most)
                GetContext().SetError();
            for (; count > 0 && !HasFailed(); --count)
                add(Node::Deserialize(*reading, *reader, project, arguments...));
            break;
        case Task::ReadTagged:
            if constexpr (requires {
                              Node::DeserializeBlockTree(*reading, *element, project, arguments...);
                          }) {
                for (const auto& child : element->GetChildren())
                    add(Node::DeserializeBlockTree(*reading, *child, project, arguments...));
            }
            if (nodes.GetCount() > most)
                GetContext().SetError();  // it could be saved, but not opened again
            break;
        case Task::Copy:
            for (const Node* node : GetSource(nodes))
                add(node->Clone(project));
    }
}

template <typename T>
void RecordVisitor::VisitBuffer(Core::Types::Collections::ValBuffer<T>& buffer,
                                const Core::Types::String& tag) {
    if (task == Task::Write)
        Core::IO::WriteBuffer(*writer, buffer);
    else if (task == Task::Read)
        Core::IO::ReadBuffer(GetContext(), *reader, buffer);
    else if (task == Task::Copy)
        buffer = GetSource(buffer);
    else if (!tag.IsNull())
        element->ReadArray(tag, buffer);
}

template <typename Values, typename Function>
void RecordVisitor::VisitAll(Values& values, Function visit) {
    if (IsCopying()) {
        values = GetSource(values);
        return;
    }
    uint32_t count = uint32_t(std::size(values));
    Visit(count);
    for (uint32_t index = 0; index < count && !HasFailed(); ++index) {
        if (SetsValues())
            values.emplace_back();
        visit(values[index]);
    }
}

template <typename Node>
Core::Types::Uuid RecordVisitor::VisitReference(DocumentNodeReferenceProperty<Node>& reference,
                                                const DocumentNodeList<Node>& nodes,
                                                const Core::Types::String& tag) {
    Node* const present = (IsCopying() ? GetSource(reference) : reference).Get();
    Core::Types::Uuid identifier = present ? present->Identifier : Core::Types::Uuid();
    if (!IsCopying())
        Visit(identifier, tag);
    if (IsCopying() && target->GetDocument() == source->GetDocument())
        reference.Set(present, false);
    else if (SetsValues())
        reference.Set(nodes.FindByIdentifier(identifier), false);
    return identifier;
}

template <typename Handle>
void RecordVisitor::VisitImage(DocumentProperty<Core::Types::Ref<Handle>>& image,
                               const Core::Types::String& tag) {
    bool isThere = bool(image.Get());
    switch (task) {
        case Task::Write:
            Visit(isThere);
            if (isThere)
                image.Get()->Serialize(*writing, *writer);
            break;
        case Task::Read:
            Visit(isThere);
            if (isThere && !HasFailed())
                image.Edit() = Handle::Deserialize(*reading, *reader, GetImageStore(image));
            break;
        case Task::ReadTagged:
            image.Edit() =
                Handle::DeserializeBlockTree(*reading, *element, tag, GetImageStore(image));
            break;
        case Task::Copy:
            image.Edit() = Handle::Create(GetSource(image).Get(), GetImageStore(image));
    }
}

}  // namespace Model::Base
