#pragma once

#include <cstdint>

#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/Composite/Vector3f.h"
#include "Core/Types/String.h"
#include "Core/Types/Uuid.h"

// Recognises content again: Paul Hsieh's SuperFastHash, started from the hash so far instead of
// the length. Each call mixes what it adds, so that the order and the grouping of calls matter.
//
//   uint32_t hash = Hash::contentSeed;
//   Hash::AddString(hash, name);
//   Hash::AddVector3(hash, position);
namespace Core::Types::Hash {

constexpr uint32_t contentSeed = 0x5E81C8ED;  // of images, shaders, parameters and names
constexpr uint32_t meshSeed = 0xDDE5BD23;

void AddBytes(uint32_t& hash, const void* data, uint64_t length);  // nothing for length 0
void AddString(uint32_t& hash, const String& text);  // as UTF-8 with its zero; nothing for null
inline void AddWord(uint32_t& hash, uint32_t word) {
    AddBytes(hash, &word, 4);
}
inline void AddVector3(uint32_t& hash, const Composite::Vector3f& v) {
    AddBytes(hash, &v.x, 4);
    AddBytes(hash, &v.y, 4);
    AddBytes(hash, &v.z, 4);
}
inline void OfUuid(uint32_t& hash, const Uuid& uuid) {
    AddBytes(hash, uuid.bytes.data(), 16);
}
inline void OfMatrix4(uint32_t& hash, const Composite::Matrix4f& matrix) {
    AddBytes(hash, matrix.m, sizeof matrix.m);
}

}  // namespace Core::Types::Hash
