#pragma once

#include <memory>

#include "Core/IO/BufferedStreamWriter.h"

namespace Core::IO {

// Compresses into another writer as one zlib stream (RFC 1950), which is whole after Finish.
class DeflateStreamWriter : public BufferedStreamWriter {
public:
    explicit DeflateStreamWriter(StreamWriter& target, int level = 6);
    ~DeflateStreamWriter() override;

    bool HasFailed() const override { return failed || target.HasFailed(); }
    bool Write(const void* data, uint32_t length) override;  // fails after Finish
    void Finish() override;

protected:
    bool WriteToSink(const void* data, uint32_t length) override;

private:
    struct State;

    bool Deflate(int flush);

    StreamWriter& target;
    std::unique_ptr<State> state;
    bool finished = false;
};

}  // namespace Core::IO
