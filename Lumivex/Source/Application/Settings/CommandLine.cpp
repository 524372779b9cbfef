#include "Application/Settings/CommandLine.h"

#include <string_view>

#include "Core/IO/Path.h"

namespace Application {

CommandLine::CommandLine(int count, const char* const* arguments) {
    for (int i = 1; i < count && !EndAtOnce; ++i) {
        const std::string_view argument = arguments[i];
        if (argument == "-genDat")
            EndAtOnce = true;
        else if (argument == "-applicationDirectory") {
            if (i + 1 < count)
                ApplicationDirectory = Core::IO::Path::Decode(arguments[++i]);
        } else if (argument == "-session" || argument == "-name")
            ++i;                      // from a desktop that starts again what ran when it was left
        else if (argument != "-mru")  // no list of recent projects is kept
            ProjectPath = Core::IO::Path::Decode(argument);
    }
}

}  // namespace Application
