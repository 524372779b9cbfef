/*
 * Owns a real-time video while the item is attached. Attach creates it under the item's identifier
 * and selects the stored device, edits of the name or the device are passed on to it, and Detach
 * lets go of it. Edits made without a video are merely stored, and take effect when Attach creates
 * the next one.
 */
#include "Model/Base/Media/VideoCapture.h"

#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/RecordVisitor.h"
#include "Model/RealTime/Video.h"

namespace Model::Base {

constexpr uint32_t captureWidth = 640, captureHeight = 360;

VideoCapture::VideoCapture(Project* project) : RecordedItem(project, NodeType::VideoCapture) {}

VideoCapture::~VideoCapture() = default;

void VideoCapture::Attach(DocumentNode* newParent, bool replayed, bool silent) {
    ProjectItem::Attach(newParent, replayed, silent);
    // Attaching again keeps the present video.
    if (video)
        return;
    video = RealTime::Video::Create(Identifier, Name, captureWidth, captureHeight);
    if (video)
        video->SetInputDevice(InputDevice);
}

void VideoCapture::Detach(bool replayed) {
    ProjectItem::Detach(replayed);
    video = nullptr;
}

void VideoCapture::NotifyPropertyChanged(PropertyChange change) {
    if (video && change.id == Name.GetId())
        video->SetName(Name);
    else if (video && change.id == InputDevice.GetId())
        video->SetInputDevice(InputDevice);
    ProjectItem::NotifyPropertyChanged(change);
}

void VideoCapture::VisitRecord(RecordVisitor& record) {
    record.Visit(Name);
    record.Visit(InputDevice);
    record.Visit(ExtraText);
}

}  // namespace Model::Base
