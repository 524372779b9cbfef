/*
 * Finds files inside a pack by reading its directory once, from the back: a trailer gives the
 * directory's size, and the directory gives name, offset and size of each file. Nothing is copied;
 * the map's keys and entries point into the pack. Find needs the map, so Parse comes before it and
 * Release after the last use.
 */
#include "Core/Resource.h"

#include <cstring>
#include <memory>
#include <string_view>
#include <unordered_map>

#include "Core/Assert.h"
#include "Core/Imaging/Image.h"

// Both null in a program that links no pack.
extern "C" [[gnu::weak]] const uint8_t resourcePackStart[];
extern "C" [[gnu::weak]] const uint8_t resourcePackEnd[];

namespace Core {

namespace {

std::unique_ptr<std::unordered_map<std::string_view, Resource::Entry>> rawResources;

uint32_t ReadUInt32(const uint8_t* data) {
    // Lowest byte first: 78 56 34 12 gives 0x12345678. The top byte is made unsigned before the
    // shift, as it could reach the sign bit of an int.
    return data[0] | data[1] << 8 | data[2] << 16 | uint32_t{data[3]} << 24;
}

}  // namespace

bool Resource::Initialize() {
    return Parse(resourcePackStart, resourcePackEnd - resourcePackStart);
}

void Resource::Release() {
    rawResources = nullptr;
}

const Resource::Entry* Resource::Find(const char* name) {
    const auto found = rawResources->find(name);
    return found == rawResources->end() ? nullptr : &found->second;
}

Types::Ref<Imaging::Image> Resource::LoadImage(const char* name, bool keepAlpha) {
    const Entry* entry = Find(name);
    if (!entry)
        return nullptr;
    return Imaging::Image::CreateFromEncodedData({entry->data, entry->size}, keepAlpha);
}

bool Resource::Parse(const uint8_t* data, size_t size) {
    constexpr size_t trailerSize = 12;
    constexpr uint32_t magic = 0x1CEDB10B;

    CORE_ASSERT("Core/Library/Core/Resource", !rawResources);
    rawResources = std::make_unique<std::unordered_map<std::string_view, Entry>>();
    // A program without a pack ends here, with a size of 0 and an empty map that Find can still
    // search.
    if (size < trailerSize)
        return false;
    const uint8_t* const end = data + size - trailerSize;
    const uint32_t directorySize = ReadUInt32(end);
    if (ReadUInt32(end + 4) != magic || directorySize > size - trailerSize)
        return false;
    for (const uint8_t* entry = end - directorySize; entry < end;) {
        const auto* zero = static_cast<const uint8_t*>(std::memchr(entry, 0, end - entry));
        // Nine bytes must be left: the zero and two numbers of four bytes. For "a.png" the zero is
        // at 5, the offset at 6, the size at 10 and the next entry at 14.
        if (!zero || end - zero < 9)
            return false;
        const uint32_t offset = ReadUInt32(zero + 1);
        const uint32_t entrySize = ReadUInt32(zero + 5);
        // Subtracting avoids the sum of the two, which could wrap around in 32 bits. In a pack of
        // 1000 bytes, offset 990 with size 20 fails, as 20 is more than 10.
        if (offset > size || entrySize > size - offset)
            return false;
        const std::string_view name(reinterpret_cast<const char*>(entry), zero - entry);
        const bool added = rawResources->insert({name, {entrySize, data + offset}}).second;
        CORE_ASSERT("Core/Library/Core/Resource", added);
        entry = zero + 9;
    }
    return true;
}

}  // namespace Core
