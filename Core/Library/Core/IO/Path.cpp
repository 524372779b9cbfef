/*
 * Takes paths apart, joins them and finds files whose names differ in case or separators. Split
 * does the cutting, and its views point into the path it was given, so results are copied into new
 * strings. FindFile tries the path as it is before FindEntry searches folder listings for it.
 */
#include "Core/IO/Path.h"

#include <algorithm>
#include <string>
#include <string_view>

#include "Core/IO/File.h"

namespace Core::IO::Path {

using Types::String;

namespace {

constexpr std::u32string_view separators = U"/\\";

// directory, separators, name, separators
struct Parts {
    std::u32string_view directory;
    std::u32string_view name;
};

// Trailing separators are skipped: "a\b/" gives "a" and "b", "/b" gives "/" and "b", and "/" gives
// two empty parts. A search without a match returns npos, which + 1 turns into 0.
Parts Split(std::u32string_view path) {
    const size_t end = path.find_last_not_of(separators) + 1;  // 0 when there is no name
    const size_t start = end == 0 ? 0 : path.find_last_of(separators, end - 1) + 1;
    const std::u32string_view name = path.substr(start, end - start);
    const size_t directoryEnd = path.substr(0, start).find_last_not_of(separators) + 1;
    // Only the root consists of a separator alone.
    return {path.substr(0, directoryEnd == 0 && start > 0 ? 1 : directoryEnd), name};
}

// Where the dot of the extension is; npos without one. A leading dot starts a name.
size_t FindExtension(std::u32string_view name) {
    const size_t dot = name.rfind(U'.');
    const bool found = dot != name.npos && name.find_first_not_of(U'.') < dot;
    return found ? dot : name.npos;
}

// The file or folder that the path means when case is ignored; null when there is none.
String FindEntry(const String& path) {
    const auto [directory, name] = Split(path.View());
    String folder = directory.empty() ? String() : String::FromUtf32(directory);
    if (!folder.IsNull() && !Platform::System::IsFolder(folder.View())) {
        folder = FindEntry(folder);
        if (folder.IsNull())
            return {};
    }
    const String wanted = String::FromUtf32(name);
    if (name == U"." || name == U"..")
        return Join(folder, wanted);
    String found;
    for (const auto& text : Platform::System::ListFolder(folder.IsNull() ? U"." : folder.View())) {
        const String entry = String::FromUtf32(text);
        if (entry == wanted)
            return Join(folder, entry);
        // Only a second choice, since an exact match may still follow; among several the last one
        // listed wins.
        if (entry.Compare(wanted, false) == 0)
            found = entry;
    }
    return found.IsNull() ? found : Join(folder, found);
}

}  // namespace

String Decode(std::string_view path) {
    return String::FromUtf32(Platform::System::DecodePath(path));
}

String GetFileName(const String& path) {
    const auto name = Split(path.View()).name;
    return name.empty() ? path : String::FromUtf32(name);
}

String GetDirectory(const String& path) {
    const auto directory = Split(path.View()).directory;
    return directory.empty() ? String() : String::FromUtf32(directory);
}

String GetExtension(const String& path) {
    const auto name = Split(path.View()).name;
    const size_t dot = FindExtension(name);
    return dot == name.npos || dot + 1 == name.size() ? String()
                                                      : String::FromUtf32(name.substr(dot + 1));
}

String ChangeExtension(const String& path, const String& extension) {
    const auto name = Split(path.View()).name;
    const size_t stem = std::min(FindExtension(name), name.size());
    // Also drops trailing separators. In "maps/a.b.txt" the name starts at 5 and its dot is at 3,
    // so 8 characters stay.
    std::u32string changed(path.View().substr(0, name.data() - path.GetText() + stem));
    return String::FromUtf32(changed.append(U".").append(extension.View()));
}

String Join(const String& directory, const String& name) {
    if (directory.IsEmpty())
        return name;
    std::u32string path(directory.View());
    if (path.back() != U'/')
        path += U'/';
    return String::FromUtf32(path.append(name.View()));
}

String FindFile(const String& path) {
    constexpr size_t longestPath = 4096;
    // The limit also bounds how deep FindEntry recurses.
    if (path.IsEmpty() || path.GetLength() > longestPath)
        return {};
    if (File::Exists(path))
        return path;
    const String found = FindEntry(path);
    // FindEntry matches folders too and joins "." and ".." without looking them up, so its result
    // is checked.
    return !found.IsNull() && File::Exists(found) ? found : String();
}

}  // namespace Core::IO::Path
