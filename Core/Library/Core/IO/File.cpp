#include "Core/IO/File.h"

#include <utility>

#include "Core/Assert.h"

namespace Core::IO {

using Types::String;

namespace {

std::u32string_view GetName(const String& path) {
    CORE_ASSERT("Core/Library/Core/IO/File", !path.IsNull());
    return path.View();
}

}  // namespace

bool File::OpenForReading() {
    return input.IsOpen() || (!output.IsOpen() && input.Open(GetName(path)));
}

bool File::OpenForWriting(std::optional<bool> skipFlush) {
    this->skipFlush = skipFlush.value_or(this->skipFlush);
    openFailed = !output.IsOpen() && !output.Open(GetName(path));
    return !openFailed;
}

bool File::Close() {
    input.Close();
    if (output.IsOpen())
        return output.Commit(!skipFlush);
    return !std::exchange(openFailed, false);
}

bool File::CloseOver(const String& destination) {
    return output.CommitOver(GetName(destination));
}

void File::Discard() {
    output.Discard();
}

uint32_t File::Read(void* data, uint32_t length) {
    return static_cast<uint32_t>(input.Read(data, length));
}

bool File::Write(const void* data, uint64_t length) {
    return output.Write(data, length);
}

bool File::Rewrite(uint64_t position, const void* data, uint32_t length) {
    return output.Rewrite(position, data, length);
}

bool File::SeekRead(uint64_t position) {
    return input.Seek(position);
}

bool File::Exists(const String& path) {
    return Platform::System::IsRegularFile(GetName(path));
}

bool File::Copy(const String& source, const String& destination) {
    return Platform::System::CopyFile(GetName(source), GetName(destination));
}

bool File::Move(const String& source, const String& destination) {
    return Platform::System::MoveFile(GetName(source), GetName(destination));
}

bool File::Replace(const String& source, const String& destination) {
    return Platform::System::ReplaceFile(GetName(source), GetName(destination));
}

bool File::Delete(const String& path) {
    return Platform::System::DeleteFile(GetName(path));
}

bool File::DeleteUnused(const String& path) {
    return Platform::System::DeleteUnusedFile(GetName(path));
}

uint64_t File::GetSize(const String& path) {
    return Platform::System::GetFileSize(GetName(path));
}

}  // namespace Core::IO
