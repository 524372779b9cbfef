#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "Core/Types/String.h"

// Mapping regions as a table for spreadsheets: a row of headers, then a row for each region.
namespace Interoperability::CSV {

struct MappingRegionRecord {
    Core::Types::String Name = U"";
    int32_t ResolutionWidth = 0, ResolutionHeight = 0;
    int32_t XOffset = 0, YOffset = 0;
    int32_t Width = 0, Height = 0;

    bool operator==(const MappingRegionRecord&) const = default;
};

enum class TableFormat { CommaSeparated, TabSeparated };

// In UTF-8. After a failure a file that was there is as it was.
bool ExportMappingRegions(std::span<const MappingRegionRecord> records,
                          const Core::Types::String& path, TableFormat format);

enum class ImportResult { Imported, FileAccessError, TextEncodingError, ColumnMissing };

// Appends all rows of the file or none. The columns may stand in any order, among others.
ImportResult ImportMappingRegions(const Core::Types::String& path,
                                  std::vector<MappingRegionRecord>& records,
                                  Core::Types::String& missingColumn);

}  // namespace Interoperability::CSV
