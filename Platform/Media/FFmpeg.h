#pragma once

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libswscale/swscale.h>
}

// FFmpeg brings eighty other libraries with it, and loading them all takes longer than much of our
// own start. So they are loaded with the first film or camera, and the functions that we call are
// found by name:
//
//   av_read_frame(format, packet);   as ever, but through the pointer below
#define PLATFORM_MEDIA_FFMPEG(Use)                                                                 \
    Use(av_buffer_create) Use(av_frame_alloc) Use(av_frame_free) Use(av_frame_unref) Use(av_freep) \
        Use(av_log_set_level) Use(av_malloc) Use(av_max_alloc) Use(av_new_packet)                  \
            Use(av_packet_alloc) Use(av_packet_free) Use(av_packet_unref) Use(av_read_frame)       \
                Use(av_rescale_q) Use(av_seek_frame) Use(av_strdup) Use(avcodec_alloc_context3)    \
                    Use(avcodec_default_get_buffer2) Use(avcodec_find_decoder)                     \
                        Use(avcodec_flush_buffers) Use(avcodec_free_context) Use(avcodec_open2)    \
                            Use(avcodec_parameters_to_context) Use(avcodec_receive_frame)          \
                                Use(avcodec_send_packet) Use(avformat_alloc_context)               \
                                    Use(avformat_close_input) Use(avformat_find_stream_info)       \
                                        Use(avformat_index_get_entries_count)                      \
                                            Use(avformat_open_input) Use(avio_alloc_context)       \
                                                Use(avio_context_free) Use(sws_freeContext)        \
                                                    Use(sws_getCachedContext)                      \
                                                        Use(sws_getCoefficients)                   \
                                                            Use(sws_getColorspaceDetails)          \
                                                                Use(sws_scale)                     \
                                                                    Use(sws_setColorspaceDetails)

namespace Platform::Media {

#define PLATFORM_MEDIA_DECLARE(name) inline decltype(&::name) name = nullptr;
PLATFORM_MEDIA_FFMPEG(PLATFORM_MEDIA_DECLARE)
#undef PLATFORM_MEDIA_DECLARE

// Comes before any of these calls, on any thread. False on a system without the libraries.
bool LoadFFmpeg();

}  // namespace Platform::Media
