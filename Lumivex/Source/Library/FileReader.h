#pragma once

#include <cstdint>
#include <memory>

#include "Core/IO/AsyncStreamReader.h"
#include "Core/IO/File.h"
#include "Core/IO/FileStreamReader.h"
#include "Core/IO/InflateStreamReader.h"
#include "Core/Types/String.h"

namespace Library {

// Reads one entry of the library: a part of the archive, inflated ahead of the reader, or a file as
// it stands.
class FileReader {
public:
    enum class Stackings { Inflated, Raw };

    FileReader(Core::Types::String path, uint32_t offset, uint32_t size, Stackings stacking)
        : ExpectedSize(size), file(std::move(path)), fileReader(file) {
        if (stacking == Stackings::Raw)
            return;
        fileReader.Seek(int32_t(offset), true);
        inflated = std::make_unique<Core::IO::InflateStreamReader>(fileReader);
        ahead = std::make_unique<Core::IO::AsyncStreamReader>(*inflated);
    }

    Core::IO::StreamReader& GetStream() {
        return ahead ? static_cast<Core::IO::StreamReader&>(*ahead) : fileReader;
    }

    const uint32_t ExpectedSize;

private:
    Core::IO::File file;
    Core::IO::FileStreamReader fileReader;
    std::unique_ptr<Core::IO::InflateStreamReader> inflated;
    std::unique_ptr<Core::IO::AsyncStreamReader> ahead;
};

}  // namespace Library
