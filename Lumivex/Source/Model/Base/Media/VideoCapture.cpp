#include "Model/Base/Media/VideoCapture.h"

#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/FieldVisitor.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/RealTime/Video.h"

namespace Model::Base {

constexpr uint32_t captureWidth = 640, captureHeight = 360;

VideoCapture::VideoCapture(Project* project) : ProjectItem(project, NodeType::VideoCapture) {}

VideoCapture::~VideoCapture() = default;

void VideoCapture::Attach(DocumentNode* newParent, bool replayed, bool silent) {
    ProjectItem::Attach(newParent, replayed, silent);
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

void VideoCapture::VisitFields(FieldVisitor&& fields) {
    fields.Visit(Name);
    fields.Visit(InputDevice);
    fields.Visit(ExtraText);
}

void VideoCapture::Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) {
    VisitFields(FieldWriter(writer, context.Version));
}

std::unique_ptr<VideoCapture> VideoCapture::Deserialize(ProjectDeserializationContext& context,
                                                        Core::IO::StreamReader& reader,
                                                        Project* project) {
    auto capture = std::make_unique<VideoCapture>(project);
    capture->VisitFields(FieldReader(reader, context.Version));
    return context.HasFailedWith(reader) ? nullptr : std::move(capture);
}

}  // namespace Model::Base
