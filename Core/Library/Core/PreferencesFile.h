#pragma once

#include <map>

#include "Core/Preferences.h"
#include "Core/Types/Ref.h"

namespace Core::IO {
class StreamReader;
class StreamWriter;
}  // namespace Core::IO

namespace Core {

// Groups of settings in memory, read from and written to a text file:
//
//   1                            version
//
//   c Provider ArtNet            group; "c" alone starts the unnamed one
//   1 Enabled                    one byte, 0 or 1
//   s Name=Main hall             text
//   x Address=7F000001           any other bytes
//
//   #                            the file is complete
//
// Preferences reach one group through PreferencesFile::FilePreferences.
class PreferencesFile : public ReferenceCounted {
public:
    class FilePreferences;

    using Kind = Preferences::Kind;

    // Adds the settings of the file, or of its ".bak" copy when the file is missing or cut off.
    void Load(const Types::String& path);
    // Replaces the file in one step, so that it holds the old or the new settings whatever happens.
    // False when it still holds the old ones. A null path does nothing in either.
    bool Save(const Types::String& path);
    // Whether anything has changed since the last of these two.
    bool IsModified() const { return modified; }

    void Parse(IO::StreamReader& reader);
    void WriteText(IO::StreamWriter& writer) const;

    struct Entry {
        Kind kind = Kind::Text;
        Preferences::Bytes bytes;
    };
    const Entry* Find(const Types::String& group, const Types::String& name) const;
    void Store(const Types::String& group, const Types::String& name, Kind kind, const void* data,
               uint32_t size);
    bool Remove(const Types::String& group, const Types::String& name);

private:
    struct ByCharacters {  // null first
        bool operator()(const Types::String& a, const Types::String& b) const {
            return a.Compare(b) < 0;
        }
    };
    using Group = std::map<Types::String, Entry, ByCharacters>;

    std::map<Types::String, Group, ByCharacters> groups;
    bool modified = false;
};

// One group of a file. Any number of these may share the file; each keeps it alive.
class PreferencesFile::FilePreferences : public Preferences {
public:
    // A null group is the unnamed one.
    FilePreferences(Types::Ref<PreferencesFile> file, Types::String group)
        : file(std::move(file)), group(std::move(group)) {}

    bool GetBinary(const Types::String& name, Bytes& data) const override;
    bool Remove(const Types::String& name) override { return file->Remove(group, name); }

protected:
    bool Store(const Types::String& name, Kind kind, const void* data, uint32_t size) override {
        file->Store(group, name, kind, data, size);
        return true;
    }

private:
    Types::Ref<PreferencesFile> file;
    Types::String group;
};

}  // namespace Core
