#pragma once

#include <string_view>

#include "Core/Types/String.h"

// Paths are joined with "/". Those that come out of files may hold "\" as well, so both separate
// components when a path is taken apart.
namespace Core::IO::Path {

// Of a path as the system hands it over. Any name survives the way back.
Types::String Decode(std::string_view path);

Types::String GetFileName(const Types::String& path);
// Without the last component: null for a bare file name, "/" for a file in the root.
Types::String GetDirectory(const Types::String& path);
// Of the last component, without the dot; null when there is none.
Types::String GetExtension(const Types::String& path);
Types::String ChangeExtension(const Types::String& path, const Types::String& extension);

// A null or empty directory gives the name alone.
Types::String Join(const Types::String& directory, const Types::String& name);

// The existing file that a path from another system means, where "\" separates and upper and lower
// case are the same; null when there is none. An exact match comes first.
Types::String FindFile(const Types::String& path);

}  // namespace Core::IO::Path
