#pragma once

#include <memory>
#include <string_view>

#include "Platform/Media/VideoSource.h"

namespace Platform::Media {

// Null when the path is no regular file or not a film that the program can show. Reads the first
// megabytes at most.
std::unique_ptr<VideoSource> OpenFilm(std::u32string_view path);

}  // namespace Platform::Media
