#pragma once

#include <memory>

#include "Core/Types/Ref.h"
#include "Core/Types/String.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Records/RecordedItem.h"

namespace Model::RealTime {
class Video;
}

namespace Model::Base {

// Offers a camera or a capture card of the computer as a stream that fixtures and materials can
// show.
class VideoCapture final : public RecordedItem<VideoCapture> {
public:
    explicit VideoCapture(Project* project);
    ~VideoCapture() override;

    void Attach(DocumentNode* newParent, bool replayed, bool silent) override;
    void Detach(bool replayed) override;
    void NotifyPropertyChanged(PropertyChange change) override;

    // Null while it is not attached, and without a real-time manager.
    RealTime::Video* GetVideo() const { return video.Get(); }

    void VisitRecord(RecordVisitor& record);

    DocumentProperty<Core::Types::String> Name{this, 0x460001, U""};
    // As the system lists it. One that is not there shows nothing, and is kept for where it is.
    DocumentProperty<Core::Types::String> InputDevice{this, 0x460002};
    DocumentProperty<Core::Types::String> ExtraText{this, 0x460003};  // only stored

private:
    Core::Types::Ref<RealTime::Video> video;
};

}  // namespace Model::Base
