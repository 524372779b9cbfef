#pragma once

#include <memory>

#include "Core/IO/StreamWriter.h"

namespace Core::IO {

// Collects small writes into a buffer of 16 KiB in front of a sink.
class BufferedStreamWriter : public StreamWriter {
public:
    uint32_t GetPosition() const override { return position; }
    bool HasFailed() const override { return failed; }
    bool Write(const void* data, uint32_t length) override;
    void Flush() override;

protected:
    virtual bool WriteToSink(const void* data, uint32_t length) = 0;

    bool failed = false;

private:
    static constexpr uint32_t capacity = 16 * 1024;

    std::unique_ptr<uint8_t[]> buffer = std::make_unique_for_overwrite<uint8_t[]>(capacity);
    uint32_t fill = 0;
    uint32_t position = 0;
};

}  // namespace Core::IO
