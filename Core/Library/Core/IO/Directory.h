#pragma once

#include "Core/Types/String.h"

namespace Core::IO::Directory {

bool Exists(const Types::String& path);
bool IsWritable(const Types::String& path);  // whether this user may add files
// With the folders above it that are missing, all for this user alone. True when it exists already.
bool Create(const Types::String& path);

}  // namespace Core::IO::Directory
