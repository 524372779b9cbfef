/*
 * Keeps settings in two nested maps, by group and then by name, and moves them between memory and
 * disk. Load chooses between the file and its backup and hands the complete one to Parse, which
 * puts what it reads into the maps through Store. WriteText walks the maps in their sorted order,
 * so the order of storing does not show in the file. Save writes to the backup path first and then
 * puts the result in place of the file. Store and Remove set the modified flag; Load and Save
 * clear it.
 */
#include "Core/PreferencesFile.h"

#include <algorithm>
#include <string_view>

#include "Core/IO/File.h"
#include "Core/IO/FileStreamReader.h"
#include "Core/IO/FileStreamWriter.h"
#include "Core/Types/StringFormatter.h"

namespace Core {

using Types::String;

namespace {

// Whether the file ends with its "#" line, which is written last.
bool IsComplete(const String& path) {
    // Enough for either ending, with or without a carriage return. A file shorter than this counts
    // as cut off.
    char end[5];
    IO::File file(path);
    if (!file.OpenForReading() || file.GetSize() < sizeof end ||
        !file.SeekRead(file.GetSize() - sizeof end) || file.Read(end, sizeof end) != sizeof end)
        return false;
    const std::string_view text(end, sizeof end);
    return text.ends_with("\n#\n") || text.ends_with("\n#\r\n");
}

String GetBackupPath(const String& path) {
    return String::FormatWithString(U"{0}.bak", path).ToString();
}

// Drops white space in front of the name only; what stands behind it belongs to the name. A text
// of nothing but white space gives an empty name.
String TakeName(std::u32string_view text) {
    return String::FromUtf32(
        text.substr(std::min(text.find_first_not_of(U" \t\r\n"), text.size())));
}

// Splits "name=value" behind the first character. Without a "=" the whole line is the value of a
// setting without a name.
std::pair<String, String> SplitSetting(const String& line) {
    // For "s Name=Main hall" the sign is found at 6, the name is cut from " Name" and the value is
    // "Main hall". The value is not trimmed, and further "=" signs stay in it.
    const std::u32string_view text = line.View();
    const size_t equals = text.find(U'=', 1);
    if (equals == text.npos)
        return {String(), line};
    return {TakeName(text.substr(1, equals - 1)), String::FromUtf32(text.substr(equals + 1))};
}

}  // namespace

void PreferencesFile::Load(const String& path) {
    if (path.IsNull())
        return;
    const String backup = GetBackupPath(path);
    const bool complete = IsComplete(path);
    if (complete || IsComplete(backup)) {
        IO::File file(complete ? path : backup);
        IO::FileStreamReader reader(file);
        Parse(reader);
    }
    // With a complete file the backup is a leftover of a Save that did not get as far as
    // replacing. Otherwise it stays, as it may be the one complete copy.
    if (complete)
        IO::File::Delete(backup);
    // Parse goes through Store, which marks each new value as a change, though these came from the
    // disk.
    modified = false;
}

bool PreferencesFile::Save(const String& path) {
    if (path.IsNull())
        return false;
    const String backup = GetBackupPath(path);
    IO::File file(backup);
    IO::FileStreamWriter writer(file);
    WriteText(writer);
    writer.Finish();
    // The order matters: until the backup is written without a failure and closed, the file at the
    // path is not touched.
    if (writer.HasFailed() || !file.Close() || !IO::File::Replace(backup, path))
        return false;
    modified = false;
    return true;
}

// Stores nothing unless the first line is the known version. Settings in front of the first "c"
// line go to the unnamed group, since the group starts out null.
void PreferencesFile::Parse(IO::StreamReader& reader) {
    if (!(reader.ReadUtf8Line() == U"1"))
        return;
    String group;
    for (;;) {
        const String line = reader.ReadUtf8Line();
        if (line.IsNull() && reader.HasFailed())
            return;
        // Null is a line that is no UTF-8. Like all lines of other kinds it is passed over.
        switch (line.IsNull() ? 0 : line[0]) {
            case U'#':
                return;
            case U'c':
                group = TakeName(line.View().substr(1));
                // A "c" alone gives an empty name, but the key of the unnamed group is null, as in
                // FilePreferences.
                if (group.IsEmpty())
                    group = nullptr;
                break;
            case U'0':
            case U'1': {
                const uint8_t value = line[0] == U'1';
                Store(group, TakeName(line.View().substr(1)), Kind::Raw, &value, 1);
                break;
            }
            case U's': {
                const auto [name, value] = SplitSetting(line);
                uint32_t sizeWithZero;
                const auto bytes = value.ToUtf8(&sizeWithZero);
                Store(group, name, Kind::Text, bytes.get(), sizeWithZero - 1);
                break;
            }
            case U'x': {
                const auto [name, value] = SplitSetting(line);
                int size = 0;
                const auto bytes = value.HexToBytes(&size);
                Store(group, name, Kind::Raw, bytes.get(), size);
                break;
            }
        }
    }
}

void PreferencesFile::WriteText(IO::StreamWriter& writer) const {
    const auto write = [&](std::string_view text) {
        writer.Write(text.data(), static_cast<uint32_t>(text.size()));
    };
    write("1\n\n! Don't manually edit this file\n\n");
    for (const auto& [groupName, group] : groups) {
        write(groupName.IsEmpty() ? "\nc" : "\nc ");
        writer.WriteUtf8Text(groupName);
        write("\n");
        for (const auto& [name, entry] : group) {
            const auto& bytes = entry.bytes;
            // The bytes decide here and not the kind, so a single byte 0 or 1 comes back as Raw.
            // The text "1" is the byte 0x31 and remains text.
            const bool flag = bytes.GetCount() == 1 && bytes[0] <= 1;
            // Without escapes, text with a line break in it has to be written as bytes.
            const bool text = entry.kind == Kind::Text &&
                              std::ranges::all_of(bytes, [](uint8_t byte) { return byte >= ' '; });
            // Text with a tab or another control character comes out as "x" and is Raw after
            // loading. GetString still reads it, because it asks for the bytes alone.
            write(flag ? bytes[0] ? "1 " : "0 " : text ? "s " : "x ");
            writer.WriteUtf8Text(name);
            if (!flag) {
                write("=");
                if (text) {
                    writer.Write(bytes.GetData(), bytes.GetCount());
                } else {
                    constexpr char digits[] = "0123456789ABCDEF";
                    for (const uint8_t byte : bytes) {
                        writer.WriteUInt8(digits[byte >> 4]);
                        writer.WriteUInt8(digits[byte & 15]);
                    }
                }
            }
            write("\n");
        }
    }
    // The line break in front belongs to the mark that IsComplete looks for, and makes it hold
    // even without groups.
    write("\n#\n");
}

// The entry stays at its address until it is removed, as map nodes do not move, but a later Store
// changes its content in place.
const PreferencesFile::Entry* PreferencesFile::Find(const String& group, const String& name) const {
    const auto foundGroup = groups.find(group);
    if (foundGroup == groups.end())
        return nullptr;
    const auto found = foundGroup->second.find(name);
    return found == foundGroup->second.end() ? nullptr : &found->second;
}

void PreferencesFile::Store(const String& group, const String& name, Kind kind, const void* data,
                            uint32_t size) {
    const auto [place, added] = groups[group].try_emplace(name);
    Entry& entry = place->second;
    const auto* bytes = static_cast<const uint8_t*>(data);
    // Equal bytes are no change and leave the entry's kind as it was. A new entry must not stop
    // here: its bytes are still empty, so storing an empty value would not mark the file as
    // modified.
    if (!added && std::equal(bytes, bytes + size, entry.bytes.begin(), entry.bytes.end()))
        return;
    entry.kind = kind;
    entry.bytes.SetCount(0);
    entry.bytes.AppendRange(bytes, size);
    modified = true;
}

bool PreferencesFile::Remove(const String& group, const String& name) {
    const auto found = groups.find(group);
    if (found == groups.end() || found->second.erase(name) == 0)
        return false;
    // Else the group would still be written, as a "c" line with nothing under it.
    if (found->second.empty())
        groups.erase(found);
    modified = true;
    return true;
}

bool PreferencesFile::FilePreferences::GetBinary(const String& name, Bytes& data) const {
    const Entry* entry = file->Find(group, name);
    if (entry)
        data = entry->bytes;
    return entry;
}

}  // namespace Core
