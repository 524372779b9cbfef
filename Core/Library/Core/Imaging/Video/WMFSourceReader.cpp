#include "Core/Imaging/Video/WMFSourceReader.h"

#include <utility>

namespace Core::Imaging::Video {

namespace {

constexpr int64_t second = 1'000'000'000;
// A film that lags by more than this jumps instead of reading all that lies between.
constexpr int64_t maxLag = 10 * second;
// Late pictures are left out, but one that has been decoded is better than none for longer.
constexpr int64_t maxGap = second / 5;

}  // namespace

WMFSourceReader::WMFSourceReader(std::unique_ptr<Platform::Media::VideoSource> source, Kind kind,
                                 Clock clock)
    : source(std::move(source)), kind(kind), clock(clock), requested(kind == Kind::File) {
    if (!worker.Start())
        failed = true;
}

WMFSourceReader::~WMFSourceReader() {
    {
        const std::lock_guard hold(lock);
        closed = true;
    }
    changed.notify_one();
    source->Cancel();
    worker.Join();
}

void WMFSourceReader::SetTarget(Types::Ref<Image> image) {
    const std::lock_guard hold(lock);
    target = std::move(image);
}

void WMFSourceReader::Start() {
    const std::lock_guard hold(lock);
    lastClock = clock();
    endOfStream = false;
    playing = true;
    Request();
}

void WMFSourceReader::Pause() {
    const std::lock_guard hold(lock);
    playing = false;
}

void WMFSourceReader::Restart() {
    const std::lock_guard hold(lock);
    position = 0;
    lastSampleTime = 0;
    newFrame = false;
    endOfStream = false;
    singleFrame = true;
    restarting = true;
    Request();
}

bool WMFSourceReader::IsEndOfStream() {
    const std::lock_guard hold(lock);
    return endOfStream && lastSampleEnd <= position;
}

bool WMFSourceReader::HasFailed() {
    const std::lock_guard hold(lock);
    return failed;
}

void WMFSourceReader::GetFrame() {
    const std::lock_guard hold(lock);
    if (playing) {
        const int64_t now = clock();
        position += now - std::exchange(lastClock, now);
    }
    if (newFrame && target && frameTime <= position) {
        target->CopyScaledFrom(frame.pixels.get(), frame.width, frame.height, frame.stride);
        newFrame = false;
    }
    if (playing && (kind == Kind::Device || lastSampleTime < position))
        Request();
}

void WMFSourceReader::Request() {
    requested = true;
    changed.notify_one();
}

void WMFSourceReader::Run() {
    using Result = Platform::Media::VideoSource::Result;
    int64_t seekTarget = -1;  // the place in the film to go on from; -1: where it is
    int64_t lastSeek = 0;     // the last such place
    int64_t lateSince = -1;   // on the clock; -1 while pictures come in time
    bool hurry = false;
    std::unique_lock hold(lock);
    for (;;) {
        // Devices are read without being asked, or they would keep old pictures for later. The next
        // picture of a film does not replace one that still waits for its time.
        changed.wait(hold,
                     [this] { return closed || kind == Kind::Device || (requested && !newFrame); });
        if (closed)
            return;
        if (std::exchange(restarting, false))
            seekTarget = lastSeek = 0;

        hold.unlock();
        if (seekTarget >= 0)
            source->Seek(std::exchange(seekTarget, -1));
        const Result result = source->Read(hurry);
        const int64_t time = source->GetTime();
        const int64_t end = source->GetEnd();
        hold.lock();

        if (restarting)
            continue;
        if (result == Result::Failed) {
            failed = true;
            return;
        }
        // What is read of a film during a pause waits for its time; of a camera it grows old.
        if (!std::exchange(requested, false) || !(playing || singleFrame || kind == Kind::File))
            continue;
        if (result == Result::End) {
            endOfStream = true;
            continue;
        }
        lastSampleTime = time;
        lastSampleEnd = end;
        const bool first = std::exchange(singleFrame, false);
        const bool late = kind == Kind::File && end <= position && !first;
        if (late) {
            requested = true;
            if (position - time > maxLag && position - lastSeek > maxLag)
                seekTarget = lastSeek = position;
            const int64_t now = clock();
            if (lateSince < 0)
                lateSince = now;
            if (now - lateSince < maxGap)
                continue;
        }
        lateSince = -1;
        hurry = late;

        hold.unlock();
        const bool converted = source->GetPicture(spare);
        hold.lock();
        if (converted && !restarting) {
            std::swap(frame, spare);
            frameTime = time;
            newFrame = true;
        }
    }
}

}  // namespace Core::Imaging::Video
