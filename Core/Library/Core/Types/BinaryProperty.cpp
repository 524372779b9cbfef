/*
 * Carries a property's four bytes between settings or a block tree's node and the derived class's
 * GetStored and SetStored. When reading fails, SetStored is not called and the value stays.
 */
#include "Core/Types/BinaryProperty.h"

#include <cstring>

#include "Core/Preferences.h"

namespace Core::Types {

bool BinaryProperty::LoadFrom(const Preferences& preferences, const String& key) {
    uint32_t stored;
    if (!preferences.GetBinaryInto(key, &stored, sizeof stored))
        return false;
    SetStored(stored);
    return true;
}

bool BinaryProperty::SaveTo(Preferences& preferences, const String& key) const {
    const uint32_t stored = GetStored();
    return preferences.SetBinary(key, &stored, sizeof stored);
}

bool BinaryProperty::Unstream(IO::StreamingContext&, const IO::BlockTree& node) {
    uint32_t stored;
    // The copy below reads exactly four bytes, so data of another size is refused first.
    if (node.GetData().size() != sizeof stored)
        return false;
    std::memcpy(&stored, node.GetData().data(), sizeof stored);
    SetStored(stored);
    return true;
}

}  // namespace Core::Types
