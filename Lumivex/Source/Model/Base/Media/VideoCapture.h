#pragma once

#include <memory>

#include "Core/Types/Ref.h"
#include "Core/Types/String.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Project/ProjectItem.h"

namespace Model::RealTime {
class Video;
}

namespace Model::Base {

class FieldVisitor;
class ProjectDeserializationContext;
class ProjectSerializationContext;

// Offers a camera or a capture card of the computer as a stream that fixtures and materials can
// show.
class VideoCapture final : public ProjectItem {
public:
    explicit VideoCapture(Project* project);
    ~VideoCapture() override;

    void Attach(DocumentNode* newParent, bool replayed, bool silent) override;
    void Detach(bool replayed) override;
    void NotifyPropertyChanged(PropertyChange change) override;

    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer);
    // Null, and a failed context, when the data is damaged.
    static std::unique_ptr<VideoCapture> Deserialize(ProjectDeserializationContext& context,
                                                     Core::IO::StreamReader& reader,
                                                     Project* project);

    // Null while it is not attached, and without a real-time manager.
    RealTime::Video* GetVideo() const { return video.Get(); }

    DocumentProperty<Core::Types::String> Name{this, 0x460001, U""};
    // As the system lists it. One that is not there shows nothing, and is kept for where it is.
    DocumentProperty<Core::Types::String> InputDevice{this, 0x460002};
    DocumentProperty<Core::Types::String> ExtraText{this, 0x460003};  // only stored

private:
    void VisitFields(FieldVisitor&& fields);

    Core::Types::Ref<RealTime::Video> video;
};

}  // namespace Model::Base
