/*
 * Derives the frame from the time passed since a starting point, so late or missed updates skip
 * frames and do not slow the playback.
 */
#include "Model/RealTime/ILDAReader.h"

#include <utility>

namespace Model::RealTime {

ILDAReader::ILDAReader(std::vector<Frame> frames, uint32_t framesPerSecond, uint32_t now)
    : frames(std::move(frames)), rate(framesPerSecond), startTime(now) {}

void ILDAReader::Update(uint32_t now, bool paused, bool rewind) {
    if (frames.empty())
        return;
    const uint32_t index = GetFrameIndex(now);
    // True only when the pause begins or ends. The index was taken under the old state, so
    // playback holds or resumes at that very frame.
    if (running == paused) {
        running = !paused;
        StartAt(index, now);
    }
    if (index != shownFrame) {
        frames[index].CopyTo(points);
        Image->SetPoints(points);
        shownFrame = index;
    }
    // This comes after the image is set, so the first frame appears with the next update.
    if (rewind)
        StartAt(0, now);
}

uint32_t ILDAReader::GetFrameIndex(uint32_t now) const {
    // The unsigned difference survives a wrap of the clock, and 64 bits hold the product. At 25
    // frames a second, 500 ms make 12 frames.
    const uint64_t passed = running ? uint64_t(now - startTime) * rate / 1000 : 0;
    return uint32_t((startFrame + passed) % frames.size());
}

void ILDAReader::StartAt(uint32_t frame, uint32_t now) {
    startFrame = frame;
    startTime = now;
}

}  // namespace Model::RealTime
