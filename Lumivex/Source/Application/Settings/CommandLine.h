#pragma once

#include "Core/Types/String.h"

namespace Application {

// What the program was asked for when it was started:
//
//   lumivex [-applicationDirectory FOLDER] [PROJECT]
struct CommandLine {
    CommandLine(int count, const char* const* arguments);

    Core::Types::String ApplicationDirectory;  // null, or where media files are looked for last
    Core::Types::String ProjectPath;           // null, or the last one given
    bool EndAtOnce = false;                    // with exit code 1, before anything is started
};

}  // namespace Application
