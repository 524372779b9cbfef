#include "Core/IO/DeflateStreamWriter.h"

#define ZLIB_CONST
#include <zlib.h>

namespace Core::IO {

struct DeflateStreamWriter::State {
    z_stream stream = {};
    uint8_t output[16 * 1024];
};

DeflateStreamWriter::DeflateStreamWriter(StreamWriter& target, int level)
    : target(target), state(std::make_unique<State>()) {
    failed = deflateInit(&state->stream, level) != Z_OK;
}

DeflateStreamWriter::~DeflateStreamWriter() {
    deflateEnd(&state->stream);
}

bool DeflateStreamWriter::Write(const void* data, uint32_t length) {
    failed = failed || finished;
    return BufferedStreamWriter::Write(data, length);
}

bool DeflateStreamWriter::WriteToSink(const void* data, uint32_t length) {
    state->stream.next_in = static_cast<const Bytef*>(data);
    state->stream.avail_in = length;
    return Deflate(Z_NO_FLUSH);
}

void DeflateStreamWriter::Finish() {
    if (finished || HasFailed())
        return;
    Flush();
    failed = failed || !Deflate(Z_FINISH);
    finished = true;
    target.Flush();
}

bool DeflateStreamWriter::Deflate(int flush) {
    z_stream& stream = state->stream;
    do {
        stream.next_out = state->output;
        stream.avail_out = sizeof state->output;
        if (deflate(&stream, flush) == Z_STREAM_ERROR)
            return false;
        target.Write(state->output, sizeof state->output - stream.avail_out);
    } while (stream.avail_out == 0);
    return !target.HasFailed();
}

}  // namespace Core::IO
