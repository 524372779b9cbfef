#include "Core/IO/FileStreamWriter.h"

#include "Core/IO/File.h"

namespace Core::IO {

bool FileStreamWriter::WriteToSink(const void* data, uint32_t length) {
    return file.OpenForWriting() && file.Write(data, length);
}

}  // namespace Core::IO
