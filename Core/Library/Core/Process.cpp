/*
 * Holds the pointer to the application object and answers questions about the program's
 * surroundings: its folders and a number for the machine. The paths come from the platform layer,
 * where an empty path means unknown, and leave here as null strings. The first Process made
 * becomes the instance, and only its own destruction clears the pointer.
 */
#include "Core/Process.h"

#include <cstring>
#include <random>
#include <string>
#include <string_view>

#include "Core/IO/Directory.h"
#include "Core/IO/Path.h"
#include "Core/Types/Sha1.h"
#include "Platform/System/Process.h"

namespace Core {

using Types::String;

namespace {

Process* instance = nullptr;

String FromPath(const std::u32string& path) {
    return path.empty() ? String() : String::FromUtf32(path);
}

// HMAC-SHA-1, for a key of at most 64 bytes.
Types::Sha1::Digest HashWithKey(std::string_view key, std::string_view message) {
    // The key is filled up with zeros to the 64 bytes of a SHA-1 block. The inner hash with 0x36
    // is the argument of the outer one with 0x5C, so this takes first the message and then a
    // digest.
    const auto hash = [key](uint8_t padding, auto&& content) {
        Types::Sha1 sha1;
        for (size_t i = 0; i < 64; ++i)
            sha1.Add(static_cast<uint8_t>(i < key.size() ? key[i] : 0) ^ padding);
        for (const uint8_t byte : content)
            sha1.Add(byte);
        return sha1.Finish();
    };
    return hash(0x5C, hash(0x36, message));
}

}  // namespace

Process::Process() : programDirectory(IO::Path::GetDirectory(GetProgramPath())) {
    Platform::System::IgnoreBrokenPipes();
    Platform::System::PreferLargePages();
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

String Process::GetProgramPath() {
    return FromPath(Platform::System::GetProgramPath());
}

String Process::GetUserProfileDirectory() {
    return FromPath(Platform::System::GetHomeFolder());
}

String Process::GetLocalAppDataDirectory(const String& subFolder, bool create) {
    const String folder = FromPath(Platform::System::GetDataFolder());
    if (folder.IsNull())
        return {};
    String result = IO::Path::Join(folder, subFolder);
    // Without `create` the path is returned whether or not the folder exists.
    return create && !IO::Directory::Create(result) ? String() : result;
}

uint32_t Process::GetSystemVolumeSerialNumber() {
    // Worked out once and then kept, so that the random number of a machine without an identifier
    // stays the same for the whole run.
    static const uint32_t number = [] {
        uint32_t result = std::random_device()();
        if (const std::string identifier = Platform::System::GetMachineIdentifier();
            !identifier.empty()) {
            // Changing the key would change the number of each machine that has an identifier, and
            // settings kept under the old number would no longer match.
            const auto digest = HashWithKey("Lumivex machine", identifier);
            std::memcpy(&result, digest.data(), sizeof result);
        }
        return result ? result : 1;
    }();
    return number;
}

}  // namespace Core
