#pragma once

#include <memory>

#include "Core/IO/BufferedStreamReader.h"

namespace Core::IO {

// Decompresses one zlib stream (RFC 1950) from another reader, which may end up some bytes behind
// its end. A damaged stream or one that ends too early fails the reader; reading past the end of a
// whole one does not, so callers compare the count that Read returns.
class InflateStreamReader : public BufferedStreamReader {
public:
    explicit InflateStreamReader(StreamReader& source);
    ~InflateStreamReader() override;

    bool HasFailed() const override { return inflateFailed; }

protected:
    uint32_t GetSourceRemaining() override { return ended || inflateFailed ? 0 : unknown; }
    uint32_t ReadFromSource(void* data, uint32_t length) override;

private:
    struct State;

    StreamReader& source;
    std::unique_ptr<State> state;
    bool inflateFailed = false;
    bool ended = false;
};

}  // namespace Core::IO
