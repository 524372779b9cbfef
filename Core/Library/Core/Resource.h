#pragma once

#include <cstddef>
#include <cstdint>

#include "Core/Types/Ref.h"

namespace Core::Imaging {
class Image;
}

namespace Core {

// The files that the program carries in itself, by their names in the resource pack:
//
//   if (const Resource::Entry* entry = Resource::Find("Texts/English.v9l"))
//       Read(entry->data, entry->size);
//
// lumivex_pack_entry puts them there (cmake/ResourcePack.cmake), Tools/resource-pack lays them out.
class Resource {
public:
    // Points into the program: valid to the very end, and the first byte lies at a multiple of 16.
    struct Entry {
        uint32_t size;
        const uint8_t* data;
    };

    // Called once at start-up. False when the program has no pack or a damaged one.
    static bool Initialize();
    static void Release();

    // Null when there is no such entry. Upper and lower case differ. Any thread, between the two
    // calls above.
    static const Entry* Find(const char* name);
    // Decodes a picture. Null when there is no such entry.
    static Types::Ref<Imaging::Image> LoadImage(const char* name, bool keepAlpha);

    // Reads a pack that stays where it is; Initialize does so with the program's own.
    static bool Parse(const uint8_t* data, size_t size);
};

}  // namespace Core
