#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <string>

#include "Core/Imaging/Image.h"
#include "Core/Types/Ref.h"
#include "Core/Types/String.h"
#include "Core/Types/Uuid.h"
#include "Library/FileReader.h"

namespace Model::Base {
class Object;
class PlotSymbol;
}  // namespace Model::Base

namespace Library {

// An item of the library, as its table describes it.
struct TableEntry {
    enum class Kinds : uint32_t { ModelObject = 2, PlotSymbol = 7 };

    Kinds Kind;
    Core::Types::String Path;
    Core::Types::Uuid Identifier;  // the same for all revisions of an item
    uint32_t Revision;             // higher is newer
    Core::Types::String Make;
    Core::Types::String Name;
    uint32_t SymbolNumber;  // by which old files know a plot symbol

private:
    friend class LibraryManager;

    std::mutex lock;  // guards the first use
    std::unique_ptr<Model::Base::Object> object;
    std::unique_ptr<Model::Base::PlotSymbol> symbol;
};

// The library of fixtures and models, in one archive:
//
//   entries       each a zlib stream
//   directory     a zlib stream: u32 count, then for each entry its path, u32 offset and u32 size
//   u32 offset of the directory | u32 0x4C39565A
//
// The entry "Index.v9t" holds the table: u32 count, then the fields of TableEntry in their order.
// What has been loaded does not change, so all may be called on any thread.
class LibraryManager {
public:
    // Files below the folder, if there is one, come before those of the archive.
    explicit LibraryManager(Core::Types::String archivePath, Core::Types::String folder = {});
    ~LibraryManager();

    static LibraryManager* GetInstance();  // the one made last, while it lives; else null

    // False without an archive or when it is damaged; the library is empty then.
    bool Load();

    // Null when there is no such entry.
    std::unique_ptr<FileReader> OpenEntry(const Core::Types::String& path);
    Core::Types::Ref<Core::Imaging::Image> LoadImage(const Core::Types::Uuid& identifier);
    // Made on first use; the library keeps it. Null for a damaged entry and for other kinds.
    const Model::Base::Object* LoadObject(TableEntry& entry);
    const Model::Base::PlotSymbol* LoadPlotSymbol(TableEntry& entry);

    TableEntry* FindModelEntry(const Core::Types::Uuid& identifier);  // the newest revision
    TableEntry* FindModelEntryByNames(const Core::Types::String& make,
                                      const Core::Types::String& name);
    TableEntry* FindTableEntryIf(const std::function<bool(const TableEntry&)>& condition);

private:
    struct Place {
        uint32_t offset;
        uint32_t size;  // inflated
    };

    // Behind the size and the version of its record; null when damaged.
    std::unique_ptr<FileReader> OpenRecord(const TableEntry& entry, uint32_t& version);
    bool ReadDirectory();
    bool ReadTable();
    bool IsInFolder(const Core::Types::String& path) const;

    const Core::Types::String archivePath;
    const Core::Types::String folder;
    std::map<std::u32string, Place> places;  // by path, with "/" between folders
    std::deque<TableEntry> table;
};

}  // namespace Library
