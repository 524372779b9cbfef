/*
 * Writes mapping regions to a table and reads them back, with both directions driven by the same
 * list of columns. Export writes headers and values in the order of that list. Import first finds
 * the place of each header in the file and then fills the records through the same pointers to
 * members, so a column added to the list takes part in both.
 */
#include "Interoperability/CSV/MappingRegionTable.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <limits>
#include <optional>

#include "Core/IO/File.h"
#include "Core/IO/TextFileReader.h"
#include "Core/Types/StringFormatter.h"
#include "Interoperability/CSV/CSVReader.h"
#include "Interoperability/CSV/CSVWriter.h"

namespace Interoperability::CSV {

using Core::Types::String;

namespace {

struct Column {
    String header;
    int32_t MappingRegionRecord::*number;  // null for the name
};
const Column columns[] = {
    {U"Name", nullptr},
    {U"Resolution Width", &MappingRegionRecord::ResolutionWidth},
    {U"Resolution Height", &MappingRegionRecord::ResolutionHeight},
    {U"X Offset", &MappingRegionRecord::XOffset},
    {U"Y Offset", &MappingRegionRecord::YOffset},
    {U"Width", &MappingRegionRecord::Width},
    {U"Height", &MappingRegionRecord::Height},
};

// Negative numbers come with their sign from people, and as their 32 bits from the export.
int32_t ParseNumber(const String& field) {
    // The range reaches from the lowest signed to the highest unsigned number, and the cast wraps
    // the upper half: 4294967295 and -1 both give -1. Text without a leading number gives 0.
    const long long number = std::strtoll(field.ToAscii().get(), nullptr, 10);
    return int32_t(std::clamp<long long>(number, std::numeric_limits<int32_t>::min(),
                                         std::numeric_limits<uint32_t>::max()));
}

// Of two with one header the later counts.
std::optional<size_t> FindColumn(const CSVReader::Line& headers, const String& header) {
    // The index is compared before it is decremented, so the loop ends at 0 without using a
    // wrapped value, and an empty line of headers is no problem.
    for (size_t index = headers.size(); index-- > 0;) {
        if (headers[index] == header)
            return index;
    }
    return std::nullopt;
}

}  // namespace

bool ExportMappingRegions(std::span<const MappingRegionRecord> records, const String& path,
                          TableFormat format) {
    Core::IO::File file(path);
    if (!file.OpenForWriting())
        return false;
    CSVWriter writer(file, format == TableFormat::TabSeparated ? '\t' : ',');
    for (const Column& column : columns)
        writer.WriteField(column.header);
    writer.EndRow();
    for (const MappingRegionRecord& record : records) {
        for (const Column& column : columns) {
            // The cast writes -1 as 4294967295, which ParseNumber turns back into -1.
            if (column.number)
                writer.WriteField(
                    String::FormatWithUnsigned(U"{0}", uint32_t(record.*column.number)).ToString());
            else
                writer.WriteField(record.Name);
        }
        writer.EndRow();
    }
    writer.Finish();
    // Asked after Finish, so that a failure there counts too. Closing can still fail, and its
    // result decides then.
    if (!writer.HasFailed())
        return file.Close();
    file.Discard();
    return false;
}

ImportResult ImportMappingRegions(const String& path, std::vector<MappingRegionRecord>& records,
                                  String& missingColumn) {
    Core::IO::File file(path);
    if (!file.OpenForReading())
        return ImportResult::FileAccessError;
    Core::IO::TextFileReader text(file);
    CSVReader table;
    if (!table.Read(text))
        return ImportResult::TextEncodingError;

    // Runs parallel to the columns. All places are found before the first record is added, so a
    // missing column leaves the caller's records untouched.
    std::vector<size_t> places;
    for (const Column& column : columns) {
        const std::optional<size_t> place = FindColumn(table.Headers, column.header);
        if (!place) {
            missingColumn = column.header;
            return ImportResult::ColumnMissing;
        }
        places.push_back(*place);
    }
    for (const CSVReader::Line& line : table.Lines) {
        // Good for this row only, as the next emplace_back may move the records.
        MappingRegionRecord& record = records.emplace_back();
        for (size_t index = 0; index < places.size(); ++index) {
            // A row that ends early leaves the defaults in the remaining members.
            if (places[index] >= line.size())
                continue;
            const String& field = line[places[index]];
            if (columns[index].number)
                record.*columns[index].number = ParseNumber(field);
            else
                record.Name = field;
        }
    }
    return ImportResult::Imported;
}

}  // namespace Interoperability::CSV
