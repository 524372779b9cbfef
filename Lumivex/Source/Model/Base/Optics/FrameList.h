#pragma once

#include <cstdint>
#include <memory>

#include "Core/Types/Composite/Vector3f.h"
#include "Model/Base/Document/DocumentNodeList.h"
#include "Model/Base/Document/DocumentNodeProperty.h"
#include "Model/Base/Optics/Filter.h"
#include "Model/Base/Optics/Gobo.h"
#include "Model/Base/Records/RecordedItem.h"

namespace Model::Base {

class ProjectVisitor;

// What a wheel, a scroller or the slots of a fixture are loaded with. Its copies share its
// identifier: an edit of the name or the frames of one reaches all, and gives them a new one.
class FrameList final : public ProjectItem {
public:
    // A filter, else a gobo, else open.
    class Frame final : public RecordedItem<Frame> {
    public:
        explicit Frame(Project* project);

        void VisitRecord(RecordVisitor& record);
        // Null for an element that is no frame.
        static std::unique_ptr<Frame> DeserializeBlockTree(ProjectDeserializationContext& context,
                                                           const Core::IO::BlockTree& element,
                                                           Project* project);
        bool Equals(const Frame& other) const;

        static constexpr uint32_t filterId = 0xF0001, goboId = 0xF0002;
        DocumentNodeProperty<Base::Filter> Filter{this, filterId};
        DocumentNodeProperty<Base::Gobo> Gobo{this, goboId};
    };

    FrameList(Project* project, bool noSynchronization);

    void NotifyPropertyChanged(PropertyChange change) override;
    void NotifyChildPropertyChanged(DocumentNode& child, PropertyChange change) override;

    // Open frames are always taken along.
    std::unique_ptr<FrameList> Clone(Project* target, bool withFilters = true,
                                     bool withGobos = true) const;

    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer);
    // Null, and a failed context, when the data is damaged.
    static std::unique_ptr<FrameList> Deserialize(ProjectDeserializationContext& context,
                                                  Core::IO::StreamReader& reader, Project* project,
                                                  bool noSynchronization = false);
    // Null also for an element of another name.
    static std::unique_ptr<FrameList> DeserializeBlockTree(ProjectDeserializationContext& context,
                                                           const Core::IO::BlockTree& element,
                                                           Project* project,
                                                           bool noSynchronization = false);

    void Accept(ProjectVisitor& visitor);  // the list, then its filters and gobos

    bool HasGobos() const;
    // What all its filters together leave of daylight, in linear ACEScg.
    Core::Types::Composite::Vector3f GetCombinedFilterColor() const;

    DocumentProperty<Core::Types::String> Make{this, 0xE0001, U""};
    DocumentProperty<Core::Types::String> Name{this, 0xE0002, U""};
    static constexpr uint32_t framesId = 0xE0003;
    DocumentNodeList<Frame> Frames{this, framesId};

    const bool NoSynchronization;  // its edits stay its own, as those of a fixture's slots must
    Core::Types::Uuid OriginalIdentifier = Identifier;  // of the list in the library
    int32_t OriginalFrameCount = 0;                     // of that; a scroller may keep fewer
    bool Synchronizing = false;                         // while it follows another copy

private:
    void VisitRecord(RecordVisitor& record);
    void ShareFrame(const Frame& frame, PropertyChange change);
    void FollowFrames(const FrameList& source, bool recordUndo);
};

}  // namespace Model::Base
