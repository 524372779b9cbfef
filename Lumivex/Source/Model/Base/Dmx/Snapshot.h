#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "Core/Imaging/Image.h"
#include "Core/Types/Collections/ValBuffer.h"
#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/Ref.h"
#include "Core/Types/String.h"
#include "Core/Types/Uuid.h"
#include "Model/Base/Document/DocumentNode.h"
#include "Model/Base/Document/DocumentProperty.h"

namespace Core::IO {
class BlockTree;
class StreamReader;
class StreamWriter;
}  // namespace Core::IO

namespace Model::Base {

class Project;
class ProjectDeserializationContext;
class ProjectSerializationContext;

// A look of the rig that was recorded and can be played back. It comes with the project; nothing
// changes its frames, so the playback reads them without a lock.
class Snapshot final : public DocumentNode {
public:
    struct CameraRecord {
        // What was not recorded. Such a value of the camera stays as it is.
        static constexpr float notRecorded = -1.0f;

        Core::Types::Uuid Camera;
        Core::Types::Composite::Matrix4f Transformation;
        float VerticalFieldOfView = notRecorded;
        float AmbientLighting = notRecorded;
        float Exposure = notRecorded;
    };
    // The levels from the start channel of a device on, valid for the mode that it had.
    struct DmxLevelsRecord {
        Core::Types::Uuid Fixture;
        Core::Types::Uuid Mode;
        Core::Types::Collections::ValBuffer<uint8_t> Levels;
    };
    // A still of what a media stream showed.
    struct MediaStreamRecord {
        Core::Types::String RecreationData;                           // the key of the stream
        Core::Types::Collections::ValBuffer<uint8_t> VideoFrameData;  // a picture file, or empty
        Core::Types::Collections::ValBuffer<uint8_t> LaserFrameData;  // a laser image, or empty
    };
    struct Frame {
        uint32_t TimeOffset = 0;  // milliseconds from the start
        std::vector<CameraRecord> CameraRecords;
        std::vector<DmxLevelsRecord> DmxLevelsRecords;
        std::vector<MediaStreamRecord> MediaStreamRecords;

        const MediaStreamRecord* FindMediaStreamRecord(const Core::Types::String& key) const;
    };

    Snapshot(Project* project, uint32_t frameRate, std::vector<Frame> frames = {},
             uint32_t duration = 0, bool useCameraRecords = false);

    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;
    // Null, and a failed context, when the data is damaged.
    static std::unique_ptr<Snapshot> Deserialize(ProjectDeserializationContext& context,
                                                 Core::IO::StreamReader& reader, Project* project);
    // Null also for an element of another name.
    static std::unique_ptr<Snapshot> DeserializeBlockTree(ProjectDeserializationContext& context,
                                                          const Core::IO::BlockTree& element,
                                                          Project* project);

    const std::vector<Frame>& GetFrames() const { return frames; }
    uint32_t GetDuration() const { return duration; }
    bool UsesCameraRecords() const { return useCameraRecords; }

    DocumentProperty<Core::Types::String> Name{this, 0x3F0001};
    DocumentProperty<Core::Types::Ref<Core::Imaging::Image>> Thumbnail{this, 0x3F0002};

    const uint32_t FrameRate;  // steps a second, as stored; whoever plays keeps it within reason

private:
    std::vector<Frame> frames;
    uint32_t duration;      // milliseconds until the playback begins anew; 0 for never
    bool useCameraRecords;  // else patched cameras follow their levels, as all devices do
};

}  // namespace Model::Base
