#pragma once

#include <cstddef>
#include <functional>
#include <span>
#include <vector>

#include "Communication/Base/LaserImage.h"
#include "Core/Imaging/Image.h"
#include "Model/Base/Dmx/Snapshot.h"

namespace Model::Base {
class UniversePatchable;
}

namespace Model::Operations {

// Lays the frames of snapshots over what the consoles and media servers send: levels become
// overrides of the universes, stills cover the streams, and recorded cameras move. One object
// serves all frames of a playback, on any one thread.
class PlaySnapshotOperation {
public:
    explicit PlaySnapshotOperation(Base::Project& project) : project(project) {}

    // Takes its own holds on the project, and decodes pictures between them. Under each it first
    // asks `stillPlays`, and after a no it does not touch the snapshot again, which may be gone.
    // An index without a frame brings all patched channels to 0. With `replacesAll` the frame also
    // gives back what it leaves alone, in the same moment.
    void Execute(const Base::Snapshot& snapshot, size_t frameIndex,
                 const std::function<bool()>& stillPlays, bool replacesAll = false);

    // Gives all channels and streams back. The caller holds the project.
    static void Release(Base::Project& project);

private:
    using Frame = Base::Snapshot::Frame;

    // What a stream showed last. Stills of one size are revisions of one picture to the renderer,
    // which then fills the same texture again.
    struct MediaStreamVideoState {
        Core::Types::String key;
        uint32_t width = 0, height = 0;
        Core::Types::Uuid identifier;
        uint32_t revision = 0;
    };
    struct MediaRecordContent {
        Base::Snapshot::MediaStreamRecord record;
        Core::Types::Ref<Core::Imaging::Image> image;
        Core::Types::Ref<Communication::Base::LaserImage> laserImage;
    };

    // A hash table of a frame's levels by fixture, whose memory serves the next frame too.
    class LevelsIndex {
    public:
        using Record = Base::Snapshot::DmxLevelsRecord;

        void Build(std::span<const Record> newRecords);
        template <typename IsMode>
        const Record* Find(const Core::Types::Uuid& fixture, IsMode isMode) const;

    private:
        static constexpr uint32_t none = UINT32_MAX;

        size_t GetBucket(const Core::Types::Uuid& fixture) const;

        std::span<const Record> records;
        std::vector<uint32_t> firstInBucket, nextInBucket;  // indices of records
    };

    void CopyMediaRecords(const Frame& frame);
    void Decode(MediaRecordContent& content);
    const MediaRecordContent* FindMedia(const Core::Types::String& key) const;

    void Apply(const Frame* frame, bool usesCameraRecords, bool replacesAll);
    template <typename IsMode>
    void Override(Base::UniversePatchable& device, const Frame* frame, IsMode isMode) const;
    bool MovesCamera(const Frame& frame) const;
    void MoveCameras(const Frame& frame) const;

    Base::Project& project;
    std::vector<MediaStreamVideoState> videoStates;
    std::vector<MediaRecordContent> media;  // of the frame in hand
    LevelsIndex levels;                     // likewise
};

}  // namespace Model::Operations
