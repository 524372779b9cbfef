#pragma once

#include <condition_variable>
#include <cstdint>
#include <memory>
#include <mutex>

#include "Core/Destructable.h"
#include "Core/Imaging/Image.h"
#include "Core/Thread.h"
#include "Core/Types/Ref.h"
#include "Platform/Media/VideoSource.h"
#include "Platform/System/Clock.h"

namespace Core::Imaging::Video {

// Brings the pictures of a film or a camera into an image, at their time.
//
//   source --> [spare] <-- swapped --> [frame] --GetFrame--> target image
//   on the reader's own thread       |  on the caller's, which never waits for the source
//
// The caller asks with GetFrame as often as it shows pictures; nothing is converted that it would
// not see. What falls behind the clock is left out.
class WMFSourceReader : public Destructable {
public:
    using Clock = int64_t (*)();  // nanoseconds

    enum class Kind { File, Device };

    WMFSourceReader(std::unique_ptr<Platform::Media::VideoSource> source, Kind kind,
                    Clock clock = &Platform::System::GetMonotonicNanoseconds);
    ~WMFSourceReader() override;
    WMFSourceReader(const WMFSourceReader&) = delete;
    WMFSourceReader& operator=(const WMFSourceReader&) = delete;

    // Where pictures go from now on, at the size that the image has.
    void SetTarget(Types::Ref<Image> image);

    void Start();  // from where it was paused
    void Pause();
    // Goes to the start and shows the first picture, also while paused.
    void Restart();
    bool IsEndOfStream();

    // Copies the newest picture into the target, which raises its revision, if there has been a new
    // one since the last call. The caller keeps others from reading the target meanwhile.
    void GetFrame();
    bool HasFailed();  // then nothing more will come

private:
    class Worker : public Thread {
    public:
        explicit Worker(WMFSourceReader& reader) : Thread(U"Video Reader"), reader(reader) {}
        void Run() override { reader.Run(); }

    private:
        WMFSourceReader& reader;
    };

    void Request();
    void Run();

    const std::unique_ptr<Platform::Media::VideoSource> source;  // used by the thread alone
    const Kind kind;
    const Clock clock;

    std::mutex lock;  // for all that follows; never held while the source works
    std::condition_variable changed;
    Types::Ref<Image> target;
    Platform::Media::Picture frame;
    bool newFrame = false;

    int64_t position = 0;        // how long it has played, in nanoseconds
    int64_t lastClock = 0;       // when position was last brought up to date
    int64_t frameTime = 0;       // when the frame is to be shown
    int64_t lastSampleTime = 0;  // of the newest picture that the source has given
    int64_t lastSampleEnd = 0;
    bool requested;  // from the start of a film, whose first picture shows before it plays
    bool playing = false;
    bool singleFrame = true;  // the next picture is wanted even when paused or late
    bool restarting = false;  // what the source is working on is not wanted any more
    bool endOfStream = false;
    bool failed = false;
    bool closed = false;

    Platform::Media::Picture spare;  // the thread's own
    Worker worker{*this};
};

}  // namespace Core::Imaging::Video
