#pragma once

#include <memory>

#include "Core/Imaging/Video/WMFSourceReader.h"
#include "Core/Types/String.h"

namespace Core::Imaging::Video {

// A film. Who wants it to loop restarts it at its end.
class WMFVideoReader : public WMFSourceReader {
public:
    // Null when the file cannot be read or is no film that the program can show. Never opens
    // anything but this file.
    static std::unique_ptr<WMFVideoReader> Open(
        const Types::String& path, Clock clock = &Platform::System::GetMonotonicNanoseconds);

private:
    using WMFSourceReader::WMFSourceReader;
};

}  // namespace Core::Imaging::Video
