#include "Core/Process.h"

#include "Core/IO/Directory.h"
#include "Core/IO/Path.h"
#include "Platform/System/Process.h"

namespace Core {

using Types::String;

namespace {

Process* instance = nullptr;

String FromPath(const std::u32string& path) {
    return path.empty() ? String() : String::FromUtf32(path);
}

}  // namespace

Process::Process()
    : programDirectory(IO::Path::GetDirectory(FromPath(Platform::System::GetProgramPath()))) {
    Platform::System::IgnoreBrokenPipes();
    if (!instance)
        instance = this;
}

Process::~Process() {
    if (instance == this)
        instance = nullptr;
}

Process* Process::GetInstance() {
    return instance;
}

void Process::CallIdleHandler() {
    // A copy, since the main window clears the handler when it closes inside a pass.
    if (const auto handler = idleHandler)
        handler();
}

String Process::GetUserProfileDirectory() {
    return FromPath(Platform::System::GetHomeFolder());
}

String Process::GetLocalAppDataDirectory(const String& subFolder, bool create) {
    const String folder = FromPath(Platform::System::GetDataFolder());
    if (folder.IsNull())
        return {};
    String result = IO::Path::Join(folder, subFolder);
    return create && !IO::Directory::Create(result) ? String() : result;
}

}  // namespace Core
