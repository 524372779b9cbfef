/*
 * Opens the FFmpeg libraries at run time and fills the function pointers that the header declares.
 * They start as null, so LoadFFmpeg must have returned true before one of them is called.
 */
#include "Platform/Media/FFmpeg.h"

#include <dlfcn.h>

#include <algorithm>
#include <cstdio>
#include <iterator>

namespace Platform::Media {

namespace {

// The versions whose headers we have. Later ones lay out their structures differently.
constexpr const char* libraries[] = {
    "libavutil.so." AV_STRINGIFY(LIBAVUTIL_VERSION_MAJOR),
    "libavcodec.so." AV_STRINGIFY(LIBAVCODEC_VERSION_MAJOR),
    "libavformat.so." AV_STRINGIFY(LIBAVFORMAT_VERSION_MAJOR),
    "libswscale.so." AV_STRINGIFY(LIBSWSCALE_VERSION_MAJOR),
};

bool Load() {
    void* handles[std::size(libraries)];
    std::ranges::transform(libraries, handles, [](const char* name) {
        void* const handle = dlopen(name, RTLD_LAZY);
        if (!handle)
            std::fprintf(stderr, "lumivex: Films and cameras cannot be shown: %s\n", dlerror());
        return handle;
    });
    if (std::ranges::count(handles, nullptr))
        return false;
    // Asks the libraries in turn until one knows the name, so the list of functions need not say
    // which library each comes from.
    const auto find = [&](auto& function, const char* name) {
        for (void* const handle : handles) {
            if (!function)
                function = reinterpret_cast<std::remove_reference_t<decltype(function)>>(
                    dlsym(handle, name));
        }
        return function != nullptr;
    };
    bool found = true;
// The search stands before the &&, so one missing name does not stop the later ones from being
// looked up.
#define PLATFORM_MEDIA_FIND(name) found = find(name, #name) && found;
    PLATFORM_MEDIA_FFMPEG(PLATFORM_MEDIA_FIND)
#undef PLATFORM_MEDIA_FIND
    return found;
}

}  // namespace

bool LoadFFmpeg() {
    // Load runs once, even when several threads arrive together, and a failure is remembered as
    // well.
    static const bool loaded = Load();
    return loaded;
}

}  // namespace Platform::Media
