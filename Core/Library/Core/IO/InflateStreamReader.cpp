/*
 * Inflates the source's bytes into the buffer that the base class passes in. Input that zlib has
 * not used stays in the state, so a call can stop in the middle of a chunk and the next one goes
 * on there.
 */
#include "Core/IO/InflateStreamReader.h"

#include <zlib.h>

namespace Core::IO {

struct InflateStreamReader::State {
    z_stream stream = {};
    uint8_t input[16 * 1024];
};

InflateStreamReader::InflateStreamReader(StreamReader& source)
    : BufferedStreamReader(16 * 1024), source(source), state(std::make_unique<State>()) {
    inflateFailed = inflateInit(&state->stream) != Z_OK;
}

InflateStreamReader::~InflateStreamReader() {
    inflateEnd(&state->stream);
}

uint32_t InflateStreamReader::ReadFromSource(void* data, uint32_t length) {
    if (inflateFailed || ended)
        return 0;
    z_stream& stream = state->stream;
    stream.next_out = static_cast<Bytef*>(data);
    stream.avail_out = length;
    while (stream.avail_out > 0) {
        if (stream.avail_in == 0) {
            stream.next_in = state->input;
            stream.avail_in = source.ReadSome(state->input, sizeof state->input);
        }
        // Without input it still hands out what it holds back.
        const int result = inflate(&stream, Z_NO_FLUSH);
        ended = result == Z_STREAM_END;
        // Z_BUF_ERROR means no progress, here because the source gave nothing more; what was
        // produced before still counts.
        if (ended || result == Z_BUF_ERROR)
            break;
        if (result != Z_OK) {
            inflateFailed = true;
            return 0;
        }
    }
    const uint32_t produced = length - stream.avail_out;
    // A stream cut short first hands out what it had; a further call produces nothing and fails.
    inflateFailed = produced == 0 && !ended;
    return produced;
}

}  // namespace Core::IO
