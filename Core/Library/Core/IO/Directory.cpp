#include "Core/IO/Directory.h"

#include "Platform/System/Files.h"

namespace Core::IO::Directory {

bool Exists(const Types::String& path) {
    return Platform::System::IsFolder(path.View());
}

bool IsWritable(const Types::String& path) {
    return Platform::System::IsWritable(path.View());
}

bool Create(const Types::String& path) {
    return Platform::System::CreateFolder(path.View());
}

}  // namespace Core::IO::Directory
