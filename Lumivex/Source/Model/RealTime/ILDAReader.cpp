#include "Model/RealTime/ILDAReader.h"

#include <utility>

namespace Model::RealTime {

ILDAReader::ILDAReader(std::vector<Frame> frames, uint32_t framesPerSecond, uint32_t now)
    : frames(std::move(frames)), rate(float(framesPerSecond)), startTime(now) {}

void ILDAReader::Update(uint32_t now, bool paused, bool rewind) {
    if (frames.empty())
        return;
    const uint32_t index = GetFrameIndex(now);
    if (running == paused) {
        running = !paused;
        StartAt(index, now);
    }
    if (index != shownFrame) {
        frames[index].CopyTo(points);
        Image->SetPoints(points);
        shownFrame = index;
    }
    if (rewind || (running && index == frames.size() - 1))
        StartAt(0, now);
}

uint32_t ILDAReader::GetFrameIndex(uint32_t now) const {
    if (!running)
        return startFrame;
    const auto last = uint32_t(frames.size() - 1);
    const auto elapsed = int32_t(now - startTime);
    const float index = elapsed * rate * 0.001f + startFrame;
    return elapsed >= 0 && index < last ? uint32_t(index) : last;
}

void ILDAReader::StartAt(uint32_t frame, uint32_t now) {
    startFrame = frame;
    startTime = now;
}

}  // namespace Model::RealTime
