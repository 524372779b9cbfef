#include "Core/NativePreferences.h"

#include "Core/IO/Path.h"
#include "Core/Process.h"
#include "Core/Types/StringFormatter.h"

namespace Core {

using Types::String;

NativePreferences::NativePreferences(const String& company, const String& product,
                                     const String& group)
    : group(group.IsNull()
                ? company
                : String::FormatWithString(U"{0}/{1}", company).AddArgument(group).ToString()) {
    const String folder = Process::GetLocalAppDataDirectory(product, true);
    if (!folder.IsNull())
        path = IO::Path::Join(folder, U"User.cfg");
}

Types::Ref<PreferencesFile> NativePreferences::Load() const {
    Types::Ref<PreferencesFile> file(new PreferencesFile);
    file->Load(path);
    return file;
}

bool NativePreferences::GetBinary(const String& name, Bytes& data) const {
    return PreferencesFile::FilePreferences(Load(), group).GetBinary(name, data);
}

bool NativePreferences::SetString(const String& name, const String& text) {
    return Preferences::SetString(name, text.IsNull() ? U"" : text);
}

bool NativePreferences::Remove(const String& name) {
    const auto file = Load();
    return file->Remove(group, name) && file->Save(path);
}

bool NativePreferences::Store(const String& name, Kind kind, const void* data, uint32_t size) {
    const auto file = Load();
    file->Store(group, name, kind, data, size);
    return !file->IsModified() || file->Save(path);
}

}  // namespace Core
