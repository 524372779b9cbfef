#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "Communication/Base/LaserImage.h"
#include "Core/Types/Ref.h"
#include "Interoperability/ILDA/ILDAFile.h"

namespace Model::RealTime {

// Plays the frames of a laser file into one image, in a loop. Times are those of the tick.
class ILDAReader {
public:
    using Frame = Interoperability::ILDA::ILDAFile::Frame;

    ILDAReader(std::vector<Frame> frames, uint32_t framesPerSecond, uint32_t now);

    void Update(uint32_t now, bool paused, bool rewind);

    const Core::Types::Ref<Communication::Base::LaserImage> Image =
        new Communication::Base::LaserImage;

private:
    uint32_t GetFrameIndex(uint32_t now) const;
    void StartAt(uint32_t frame, uint32_t now);

    const std::vector<Frame> frames;
    const uint32_t rate;  // frames a second
    bool running = true;
    uint32_t startTime;
    uint32_t startFrame = 0;  // shown at that time, and for all of a pause
    std::optional<uint32_t> shownFrame;
    std::vector<Communication::Base::LaserImage::Point> points;  // its memory is used again
};

}  // namespace Model::RealTime
