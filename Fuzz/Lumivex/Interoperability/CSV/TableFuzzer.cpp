// The input is a table of mapping regions, with or without its headers. What has been read must
// come back from an export unchanged.

#include <cstdlib>
#include <string>

#include "Interoperability/CSV/MappingRegionTable.h"
#include "Support/TemporaryFolder.h"

using namespace Interoperability::CSV;

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static const TemporaryFolder folder;
    const std::string headers =
        "Name,Resolution Width,Resolution Height,X Offset,Y Offset,Width,Height\n";
    folder.Put("In", (size % 2 ? headers : "") + std::string(data, data + size));
    std::vector<MappingRegionRecord> records, again;
    Core::Types::String missingColumn;
    if (ImportMappingRegions(folder.Get("In"), records, missingColumn) != ImportResult::Imported)
        return 0;
    ExportMappingRegions(records, folder.Get("Out"), TableFormat::TabSeparated);
    ImportMappingRegions(folder.Get("Out"), again, missingColumn);
    if (again != records)
        std::abort();
    return 0;
}
