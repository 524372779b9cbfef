#pragma once

#include <atomic>
#include <memory>

#include "Platform/Media/FFmpeg.h"
#include "Platform/Media/VideoSource.h"

namespace Platform::Media {

// Deletes what a library hands out, with that library's function.
template <auto& release>
struct Release {
    template <typename T>
    void operator()(T* object) const {
        release(&object);
    }
};

// libavcodec within bounded memory, and the way from its pictures to ours.
class Decoder {
public:
    Decoder();  // comes before any other use of the libraries

    // Parameters as a film gives them; null for formats that need none.
    bool Open(AVCodecID codec, const AVCodecParameters* parameters = nullptr, int threadCount = 1);

    // Of the frame that was received last; false when there is none or its size is not allowed.
    bool GetPicture(Picture& picture);

    std::atomic<int64_t> frameBytes = 0;  // first, because frames take their share back at the end
    std::unique_ptr<AVCodecContext, Release<avcodec_free_context>> context;
    std::unique_ptr<AVFrame, Release<av_frame_free>> frame{av_frame_alloc()};

private:
    struct FreeConverter {
        void operator()(SwsContext* converter) const { sws_freeContext(converter); }
    };
    std::unique_ptr<SwsContext, FreeConverter> converter;
};

}  // namespace Platform::Media
