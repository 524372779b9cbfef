/*
 * Opens a film through the platform's media layer and wraps it in a reader of the File kind, or
 * returns null.
 */
#include "Core/Imaging/Video/WMFVideoReader.h"

#include <utility>

#include "Platform/Media/Film.h"

namespace Core::Imaging::Video {

std::unique_ptr<WMFVideoReader> WMFVideoReader::Open(const Types::String& path, Clock clock) {
    auto film = Platform::Media::OpenFilm(path.View());
    if (!film)
        return nullptr;
    return std::unique_ptr<WMFVideoReader>(new WMFVideoReader(std::move(film), Kind::File, clock));
}

}  // namespace Core::Imaging::Video
