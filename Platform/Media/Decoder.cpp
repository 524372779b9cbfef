#include "Platform/Media/Decoder.h"

namespace Platform::Media {

namespace {

// Decoders hold up to twenty frames. These are ten of 8K and 10 bits.
constexpr int64_t maxFrameBytes = int64_t{3} << 29;

// For a packet of the film, its index, or one colour of a frame.
constexpr size_t maxAllocation = 128 << 20;

// The share of a frame in the memory of its decoder, held by the frame itself.
struct Share {
    ~Share() { total -= bytes; }
    std::atomic<int64_t>& total;
    const int64_t bytes;
};

// As the library's own, up to the limit.
int GetBuffer(AVCodecContext* context, AVFrame* frame, int flags) {
    int result = avcodec_default_get_buffer2(context, frame, flags);
    if (result < 0)
        return result;
    int64_t bytes = 0;
    AVBufferRef** last = frame->buf;
    for (; *last; ++last)
        bytes += static_cast<int64_t>((*last)->size);
    std::atomic<int64_t>& total = static_cast<Decoder*>(context->opaque)->frameBytes;
    auto* share = new Share{total, bytes};
    const int64_t sum = total += bytes;
    *last = av_buffer_create(
        reinterpret_cast<uint8_t*>(share), sizeof *share,
        [](void*, uint8_t* data) { delete reinterpret_cast<Share*>(data); }, nullptr, 0);
    if (*last && sum <= maxFrameBytes)
        return 0;
    if (!*last)
        delete share;
    av_frame_unref(frame);
    return AVERROR(ENOMEM);
}

}  // namespace

Decoder::Decoder() {
    [[maybe_unused]] static const bool once = [] {
        av_max_alloc(maxAllocation);
        av_log_set_level(AV_LOG_QUIET);  // they have a line for each damage in a film
        return true;
    }();
}

bool Decoder::Open(AVCodecID id, const AVCodecParameters* parameters, int threadCount) {
    const AVCodec* const codec = avcodec_find_decoder(id);
    context.reset(codec && frame ? avcodec_alloc_context3(codec) : nullptr);
    if (!context || (parameters && avcodec_parameters_to_context(context.get(), parameters) < 0))
        return false;
    context->thread_count = threadCount;
    context->max_pixels = maxPixelCount;
    context->opaque = this;
    context->get_buffer2 = GetBuffer;
#if LIBAVCODEC_VERSION_MAJOR < 60  // later ones take it for granted
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wdeprecated-declarations"
    context->thread_safe_callbacks = 1;
#pragma GCC diagnostic pop
#endif
    return avcodec_open2(context.get(), codec, nullptr) == 0;
}

bool Decoder::GetPicture(Picture& picture) {
    const int width = frame->width;
    const int height = frame->height;
    if (!frame->data[0] || !picture.Resize(width, height))
        return false;
    // Films may change their size and format at any frame.
    converter.reset(sws_getCachedContext(converter.release(), width, height,
                                         static_cast<AVPixelFormat>(frame->format), width, height,
                                         AV_PIX_FMT_BGR0, SWS_BICUBIC, nullptr, nullptr, nullptr));
    if (!converter)
        return false;

    int* sourceMatrix;
    int* targetMatrix;
    int fullRange, targetFullRange, brightness, contrast, saturation;
    if (sws_getColorspaceDetails(converter.get(), &sourceMatrix, &fullRange, &targetMatrix,
                                 &targetFullRange, &brightness, &contrast, &saturation) == 0) {
        if (frame->color_range != AVCOL_RANGE_UNSPECIFIED)
            fullRange = frame->color_range == AVCOL_RANGE_JPEG;
        // Many films of high definition do not say that their colours are those of BT.709.
        const bool isHighDefinition = width >= 1280 || height > 576;
        const int matrix = frame->colorspace == AVCOL_SPC_UNSPECIFIED && isHighDefinition
                               ? AVCOL_SPC_BT709
                               : frame->colorspace;
        sws_setColorspaceDetails(converter.get(), sws_getCoefficients(matrix), fullRange,
                                 targetMatrix, targetFullRange, brightness, contrast, saturation);
    }
    uint8_t* const target[] = {reinterpret_cast<uint8_t*>(picture.pixels.get())};
    const int stride[] = {static_cast<int>(picture.stride)};
    return sws_scale(converter.get(), frame->data, frame->linesize, 0, height, target, stride) ==
           height;
}

}  // namespace Platform::Media
