/*
 * Finds entries of the archive by path and makes images, objects and plot symbols from them. Load
 * must be finished before other threads use the library: ReadDirectory fills places from the end
 * of the archive, and ReadTable then opens the index through them. From there on requests for
 * content go through OpenEntry, which gives each caller a reader of its own. What still changes
 * later is the object or symbol kept in a table entry, made under the lock of that entry.
 */
#include "Library/LibraryManager.h"

#include <algorithm>

#include "Core/IO/StreamingContext.h"
#include "Core/Imaging/ImageData.h"
#include "Core/Log.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Drafting/PlotSymbol.h"
#include "Model/Base/Objects/Object.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"

namespace Library {

using Core::Imaging::Image;
using Core::IO::File;
using Core::Types::Ref;
using Core::Types::String;
using Core::Types::Uuid;

namespace {

LibraryManager* instance = nullptr;

constexpr uint32_t archiveMark = 0x4C39565A;
constexpr uint32_t trailerSize = 8;

// Separators come from several systems.
std::u32string GetKey(const String& path) {
    // Both "\Images\ab.img" and "Images/ab.img" give the key "Images/ab.img". Upper and lower case
    // still differ.
    std::u32string key(path.View());
    std::ranges::replace(key, U'\\', U'/');
    key.erase(0, std::min(key.find_first_not_of(U'/'), key.size()));
    return key;
}

}  // namespace

LibraryManager::LibraryManager(String archivePath, String folder)
    : archivePath(std::move(archivePath)), folder(std::move(folder)) {
    instance = this;
}

LibraryManager::~LibraryManager() {
    // A manager made later may have taken the place; it stays.
    if (instance == this)
        instance = nullptr;
}

LibraryManager* LibraryManager::GetInstance() {
    return instance;
}

bool LibraryManager::Load() {
    const bool loaded = ReadDirectory() && ReadTable();
    if (!loaded) {
        // A failure may come halfway, so what was read until then goes too.
        places.clear();
        table.clear();
    }
    String message = U"No library loaded";
    if (const auto version = loaded ? OpenEntry(U"VersionInfo.v9m") : nullptr)
        message = String::FormatWithString(U"Loaded library of version {0}",
                                           version->GetStream().ReadString())
                      .ToString();
    Core::Log::Write(Core::Log::information, U"Library::LibraryManager::Load", message);
    return loaded;
}

bool LibraryManager::ReadDirectory() {
    const uint64_t size = File::GetSize(archivePath);
    // Seek takes a signed 32-bit offset, which limits the archive to INT32_MAX bytes. A file no
    // longer than the trailer has no room for a directory.
    if (size <= trailerSize || size > INT32_MAX)
        return false;
    uint32_t offset;
    {
        FileReader trailer(archivePath, 0, 0, FileReader::Stackings::Raw);
        // In an archive of 1000 bytes the offset stands at 992 and the mark at 996.
        trailer.GetStream().Seek(int32_t(size - trailerSize), true);
        offset = trailer.GetStream().ReadUInt32();
        if (trailer.GetStream().ReadUInt32() != archiveMark || offset >= size)
            return false;
    }
    FileReader directory(archivePath, offset, 0, FileReader::Stackings::Inflated);
    Core::IO::StreamReader& reader = directory.GetStream();
    // The count comes from the archive. Without the look at HasFailed, a wrong one could run on
    // for billions of rounds behind the end of the data.
    for (uint32_t left = reader.ReadUInt32(); left > 0 && !reader.HasFailed(); --left) {
        const String path = reader.ReadString();
        const uint32_t start = reader.ReadUInt32();
        const uint32_t length = reader.ReadUInt32();
        if (start >= size)
            return false;
        // Of two entries with the same key the first stays, since emplace does not replace.
        places.emplace(GetKey(path), Place{start, length});
    }
    return !reader.HasFailed();
}

bool LibraryManager::ReadTable() {
    const auto index = OpenEntry(U"Index.v9t");
    if (!index)
        return false;
    Core::IO::StreamReader& reader = index->GetStream();
    for (uint32_t left = reader.ReadUInt32(); left > 0 && !reader.HasFailed(); --left) {
        // Made in place, because the mutex in an entry cannot be moved. The deque leaves its
        // entries where they are as it grows, so pointers to them hold.
        TableEntry& entry = table.emplace_back();
        entry.Kind = TableEntry::Kinds(reader.ReadUInt32());
        entry.Path = reader.ReadString();
        entry.Identifier = reader.ReadUuid();
        entry.Revision = reader.ReadUInt32();
        entry.Make = reader.ReadString();
        entry.Name = reader.ReadString();
        entry.SymbolNumber = reader.ReadUInt32();
    }
    return !reader.HasFailed();
}

// A path from a file must not lead out of the folder.
bool LibraryManager::IsInFolder(const String& path) const {
    if (folder.IsEmpty() || !path.StartsWith(folder))
        return false;
    const std::u32string rest = GetKey(path.SubstringFrom(folder.GetLength()));
    // The next character must be a separator, or "C:/library/x" would pass for a file in "C:/lib".
    const char32_t next = path[folder.GetLength()];
    // The added slashes make ".." show up at either end too, while a name such as "a..b" passes.
    return (next == U'/' || next == U'\\') && (U"/" + rest + U"/").find(U"/../") == rest.npos;
}

std::unique_ptr<FileReader> LibraryManager::OpenEntry(const String& path) {
    if (IsInFolder(path) && File::Exists(path)) {
        const uint64_t size = File::GetSize(path);
        // ExpectedSize has 32 bits. An empty or larger file counts as absent, and the archive is
        // asked.
        if (size > 0 && size <= UINT32_MAX)
            return std::make_unique<FileReader>(path, 0, uint32_t(size),
                                                FileReader::Stackings::Raw);
    }
    const auto found = places.find(GetKey(path));
    if (found == places.end())
        return nullptr;
    return std::make_unique<FileReader>(archivePath, found->second.offset, found->second.size,
                                        FileReader::Stackings::Inflated);
}

// The folder is named by the first two characters of the identifier. The library keeps no image:
// each call reads it anew.
Ref<Image> LibraryManager::LoadImage(const Uuid& identifier) {
    const String name = identifier.ToString();
    const auto entry =
        OpenEntry(String::FormatWithString(U"Images/{0}/{1}.img", name.Substring(0, 2))
                      .AddArgument(name)
                      .ToString());
    if (!entry)
        return {};
    Core::IO::StreamingContext context;
    const auto data = Core::Imaging::ImageData::Deserialise(context, entry->GetStream());
    return data ? Image::CreateFromImageData(data, true) : nullptr;
}

std::unique_ptr<FileReader> LibraryManager::OpenRecord(const TableEntry& entry, uint32_t& version) {
    auto file = OpenEntry(entry.Path);
    // The record begins with its own size, these four bytes included, and the version follows, so
    // the order of the two reads matters.
    if (!file || file->GetStream().ReadUInt32() != file->ExpectedSize)
        return nullptr;
    version = file->GetStream().ReadUInt32();
    return file;
}

const Model::Base::Object* LibraryManager::LoadObject(TableEntry& entry) {
    // Held during loading, so a second thread waits and gets the same object. A failed load leaves
    // it null, and the next call tries again.
    const std::scoped_lock guard(entry.lock);
    if (entry.Kind == TableEntry::Kinds::ModelObject && !entry.object) {
        Model::Base::ProjectDeserializationContext context;
        context.ImageLookup = [this](const Uuid& image) { return LoadImage(image); };
        if (const auto file = OpenRecord(entry, context.Version))
            entry.object = context.DeserializeObject(file->GetStream(), nullptr);
    }
    return entry.object.get();
}

const Model::Base::PlotSymbol* LibraryManager::LoadPlotSymbol(TableEntry& entry) {
    const std::scoped_lock guard(entry.lock);
    if (entry.Kind == TableEntry::Kinds::PlotSymbol && !entry.symbol) {
        Model::Base::ProjectDeserializationContext context;
        if (const auto file = OpenRecord(entry, context.Version))
            entry.symbol =
                Model::Base::PlotSymbol::Deserialize(context, file->GetStream(), nullptr);
    }
    return entry.symbol.get();
}

TableEntry* LibraryManager::FindModelEntry(const Uuid& identifier) {
    TableEntry* newest = nullptr;
    for (TableEntry& entry : table) {
        // Of equal revisions the first stays: 3, 5, 5 gives the first 5.
        if (entry.Kind == TableEntry::Kinds::ModelObject && entry.Identifier == identifier &&
            (!newest || entry.Revision > newest->Revision))
            newest = &entry;
    }
    return newest;
}

TableEntry* LibraryManager::FindModelEntryByNames(const String& make, const String& name) {
    return FindTableEntryIf([&](const TableEntry& entry) {
        return entry.Kind == TableEntry::Kinds::ModelObject && entry.Make == make &&
               entry.Name == name;
    });
}

// Gives the first match in the order of the table. The pointer belongs to the table and must not
// outlive it.
TableEntry* LibraryManager::FindTableEntryIf(
    const std::function<bool(const TableEntry&)>& condition) {
    const auto found = std::ranges::find_if(table, condition);
    return found == table.end() ? nullptr : &*found;
}

}  // namespace Library
