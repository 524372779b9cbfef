#include "Platform/Media/Film.h"

#include <algorithm>
#include <atomic>
#include <thread>

#include "Platform/Media/Decoder.h"
#include "Platform/System/Files.h"

namespace Platform::Media {

namespace {

// Formats that hold their films themselves. Others are lists of further files and addresses.
constexpr char containers[] = "asf,avi,matroska,mov,mpeg,mpegts,ogg";

// A few bytes in a film can stand for an index of any size. That of a day at 60 pictures a second
// has 5 million entries.
constexpr int64_t maxIndexLength = 16'000'000;

constexpr int64_t second = 1'000'000'000;
constexpr AVRational nanosecond = {1, second};

// FFmpeg 5, which Debian 12 has, calls it otherwise.
template <typename Frame>
int64_t GetDuration(const Frame& frame) {
    if constexpr (requires { frame.duration; })
        return frame.duration;
    else
        return frame.pkt_duration;
}

class Film : public VideoSource {
public:
    ~Film() override;
    bool Open(std::u32string_view path);

    Result Read(bool hurry) override;
    int64_t GetTime() const override { return time; }
    int64_t GetEnd() const override { return end; }
    bool GetPicture(Picture& picture) override { return decoder.GetPicture(picture); }
    void Seek(int64_t target) override;
    void Cancel() override { cancelled = true; }

private:
    int ReadFile(uint8_t* data, int length);
    int64_t SeekFile(int64_t offset, int origin);
    void UpdateTime();
    void FeedDecoder();

    System::InputFile file;
    int64_t filePosition = 0;
    std::atomic<bool> cancelled = false;

    AVIOContext* input = nullptr;
    AVFormatContext* format = nullptr;
    const AVStream* stream = nullptr;
    std::unique_ptr<AVPacket, Release<av_packet_free>> packet{av_packet_alloc()};
    Decoder decoder;

    int64_t time = 0, end = 0;
    int64_t joined = 0;   // what it needs to go on where the film's own time does not
    bool jumped = false;  // the next picture need not follow the last
    int64_t firstTime = AV_NOPTS_VALUE;    // of the first picture, in the units of the stream
    int64_t firstPacket = AV_NOPTS_VALUE;  // its decoding time
    // The last packet that the decoder has: its decoding time and its place in the file.
    int64_t lastPacket = AV_NOPTS_VALUE;
    int64_t lastPosition = -1;
    // After a seek, until the decoder has its next packet.
    bool sought = false;
    bool overlapping = false;  // the seek led to before the last packet
};

Film::~Film() {
    avformat_close_input(&format);
    if (input)
        av_freep(&input->buffer);
    avio_context_free(&input);
}

int Film::ReadFile(uint8_t* data, int length) {
    int64_t indexLength = 0;
    for (unsigned i = 0; i < format->nb_streams; ++i)
        indexLength += avformat_index_get_entries_count(format->streams[i]);
    if (indexLength > maxIndexLength)
        cancelled = true;
    if (cancelled)
        return AVERROR_EXIT;
    const size_t count = file.Read(data, length);
    filePosition += static_cast<int64_t>(count);
    return count > 0 ? static_cast<int>(count) : AVERROR_EOF;
}

int64_t Film::SeekFile(int64_t offset, int origin) {
    const auto size = static_cast<int64_t>(file.GetSize());
    if (origin == AVSEEK_SIZE)
        return size;
    if (origin == SEEK_CUR)
        offset += filePosition;
    else if (origin == SEEK_END)
        offset += size;
    if (offset < 0 || !file.Seek(offset))
        return AVERROR(EINVAL);
    return filePosition = offset;
}

bool Film::Open(std::u32string_view path) {
    if (!file.Open(path))
        return false;
    format = avformat_alloc_context();
    constexpr int bufferSize = 1024;  // larger reads go past it
    input = avio_alloc_context(
        static_cast<uint8_t*>(av_malloc(bufferSize)), bufferSize, 0, this,
        [](void* film, uint8_t* data, int length) {
            return static_cast<Film*>(film)->ReadFile(data, length);
        },
        nullptr,
        [](void* film, int64_t offset, int origin) {
            return static_cast<Film*>(film)->SeekFile(offset, origin);
        });
    if (!format || !input || !packet)
        return false;
    format->pb = input;
    format->format_whitelist = av_strdup(containers);
    format->io_open = [](AVFormatContext*, AVIOContext**, const char*, int, AVDictionary**) {
        return AVERROR(EPERM);
    };
    if (avformat_open_input(&format, nullptr, nullptr, nullptr) != 0 ||
        avformat_find_stream_info(format, nullptr) < 0)
        return false;

    for (unsigned i = 0; i < format->nb_streams; ++i) {
        AVStream* const candidate = format->streams[i];
        if (!stream && candidate->codecpar->codec_type == AVMEDIA_TYPE_VIDEO &&
            !(candidate->disposition & AV_DISPOSITION_ATTACHED_PIC))
            stream = candidate;
        else
            candidate->discard = AVDISCARD_ALL;
    }
    return stream && !cancelled &&
           decoder.Open(stream->codecpar->codec_id, stream->codecpar,
                        std::clamp<int>(std::thread::hardware_concurrency(), 1, 4));
}

VideoSource::Result Film::Read(bool hurry) {
    decoder.context->skip_frame = hurry ? AVDISCARD_NONREF : AVDISCARD_DEFAULT;
    while (!cancelled) {
        const int result = avcodec_receive_frame(decoder.context.get(), decoder.frame.get());
        if (result == 0) {
            UpdateTime();
            return Result::Picture;
        }
        if (result == AVERROR_EOF)
            return firstTime == AV_NOPTS_VALUE ? Result::Failed : Result::End;
        if (result == AVERROR(EAGAIN))
            FeedDecoder();
    }
    return Result::Failed;
}

void Film::UpdateTime() {
    const AVFrame& frame = *decoder.frame;
    const int64_t previous = time;
    const int64_t timestamp = frame.best_effort_timestamp;
    if (firstTime == AV_NOPTS_VALUE)
        firstTime = timestamp == AV_NOPTS_VALUE ? 0 : timestamp;
    const int64_t passed =
        timestamp == AV_NOPTS_VALUE ? GetDuration(frame) : av_sat_sub64(timestamp, firstTime);
    time = av_rescale_q(passed, stream->time_base, nanosecond);
    time = av_sat_add64(time, timestamp == AV_NOPTS_VALUE ? previous : joined);
    // Where recordings were joined, the time starts again.
    if (format->iformat->flags & AVFMT_TS_DISCONT && !jumped &&
        (time < previous || time - previous > 10 * second)) {
        joined = av_sat_add64(joined, previous - time);
        time = previous;
    }
    jumped = false;
    time = std::max<int64_t>(time, 0);
    // Some containers have no durations.
    const AVRational rate = stream->avg_frame_rate;
    const int64_t duration = GetDuration(frame) > 0
                                 ? av_rescale_q(GetDuration(frame), stream->time_base, nanosecond)
                             : rate.num > 0 ? av_rescale_q(1, av_inv_q(rate), nanosecond)
                                            : 0;
    end = av_sat_add64(time, duration);
}

// Hands the next packet of the stream to the decoder, or the end.
void Film::FeedDecoder() {
    AVCodecContext* const context = decoder.context.get();
    int result = AVERROR(EAGAIN);
    while (result == AVERROR(EAGAIN) && !cancelled) {
        av_packet_unref(packet.get());
        result = av_read_frame(format, packet.get());
        if (result == 0 && packet->stream_index != stream->index)
            result = AVERROR(EAGAIN);
        if (result == 0 && sought &&
            (packet->dts == AV_NOPTS_VALUE ? packet->pos <= lastPosition
                                           : packet->dts <= lastPacket)) {
            overlapping = true;
            result = AVERROR(EAGAIN);
        }
    }
    if (result < 0) {
        lastPacket = AV_NOPTS_VALUE;
        lastPosition = -1;
        avcodec_send_packet(context, nullptr);
        return;
    }
    if (sought && !overlapping)
        avcodec_flush_buffers(context);
    sought = false;
    lastPacket = packet->dts;
    lastPosition = packet->pos;
    if (firstPacket == AV_NOPTS_VALUE)
        firstPacket = packet->dts;
    avcodec_send_packet(context, packet.get());
}

void Film::Seek(int64_t target) {
    int64_t timestamp = firstPacket == AV_NOPTS_VALUE ? 0 : firstPacket;
    if (target > 0) {
        // Films without an index lead to any picture, and those before the next key frame are lost.
        if (format->iformat->flags & AVFMT_TS_DISCONT)
            target -= 3 * second;
        timestamp = av_sat_add64(
            firstTime, av_rescale_q(av_sat_sub64(target, joined), nanosecond, stream->time_base));
    } else {
        lastPacket = AV_NOPTS_VALUE;
        lastPosition = -1;
        joined = 0;
    }
    if (lastPacket == AV_NOPTS_VALUE)
        avcodec_flush_buffers(decoder.context.get());
    av_seek_frame(format, stream->index, timestamp, AVSEEK_FLAG_BACKWARD);
    jumped = true;
    sought = true;
    overlapping = false;
}

}  // namespace

std::unique_ptr<VideoSource> OpenFilm(std::u32string_view path) {
    if (!LoadFFmpeg())
        return nullptr;
    auto film = std::make_unique<Film>();
    return film->Open(path) ? std::move(film) : nullptr;
}

}  // namespace Platform::Media
