/*
 * Edits the project's mapping regions in a table, on copies that reach the project after OK.
 * Editor reads each region into an Entry together with a pointer to its origin; a Row lays one
 * Entry out as table cells and copies edits back to it. Add, Delete and Import build a new list
 * and hand it to SetEntries, which renews entries and rows, while Export writes the list as it
 * stands. WriteBack then compares the pointers with the project to remove, change or create
 * regions. The array numberColumns ties record fields, region properties and table columns
 * together.
 */
#include "UI/Dialogs/MappingRegionsDialog.h"

#include <algorithm>
#include <array>
#include <iterator>
#include <memory>
#include <optional>
#include <vector>

#include "Application/Settings/Translator.h"
#include "Core/IO/Path.h"
#include "Core/Types/IntProperty.h"
#include "Core/Types/StringFormatter.h"
#include "Core/Types/StringProperty.h"
#include "Core/Windows/Controls/PropertyTable.h"
#include "Core/Windows/Dialogs/FileRequest.h"
#include "Interoperability/CSV/MappingRegionTable.h"
#include "Model/Base/Media/MappingRegion.h"
#include "Model/Base/Project/Project.h"
#include "UI/Dialogs/Form.h"
#include "UI/Support/Properties/TableState.h"

namespace UI::Dialogs::MappingRegionsDialog {

using namespace Core::Windows::Controls;
using namespace Interoperability::CSV;
using namespace Model::Base;
using Application::Translator;
using Core::Types::String;
using Core::Windows::WindowHandle;
namespace FileRequest = Core::Windows::Dialogs::FileRequest;

namespace {

constexpr String tableStateName = U"MappingRegionsDialogTableState";

// The columns behind that of the name.
struct NumberColumn {
    // Keys for the Translator, looked up when CreateTable makes the columns; the static array
    // holds no translated text.
    struct {
        String section, key;
    } title;
    // Used until widths from an earlier session of the dialog are loaded.
    int32_t width;
    int32_t MappingRegionRecord::*inRecord;
    DocumentProperty<int32_t> MappingRegion::*inRegion;
};
using Record = MappingRegionRecord;
// Table column i + 1 shows element i, as the name takes column 0. Read, Write, Row and CreateTable
// all walk this array, so they stay in step. Saved widths are kept by position, so another order
// here would give them to other columns.
const NumberColumn numberColumns[] = {
    {{U"MappingRegionsDialog", U"ResolutionWidth"},
     120,
     &Record::ResolutionWidth,
     &MappingRegion::ResolutionWidth},
    {{U"MappingRegionsDialog", U"ResolutionHeight"},
     120,
     &Record::ResolutionHeight,
     &MappingRegion::ResolutionHeight},
    {{U"MappingRegionsDialog", U"XOffset"}, 70, &Record::XOffset, &MappingRegion::XOffset},
    {{U"MappingRegionsDialog", U"YOffset"}, 70, &Record::YOffset, &MappingRegion::YOffset},
    {{U"Common", U"Width"}, 70, &Record::Width, &MappingRegion::Width},
    {{U"Common", U"Height"}, 70, &Record::Height, &MappingRegion::Height},
};

// A region as the user has edited it so far.
struct Entry {
    Record record;
    MappingRegion* region = nullptr;  // null for a new one
};

Record Read(const MappingRegion& region) {
    Record record{.Name = region.Name};
    for (const NumberColumn& column : numberColumns)
        record.*column.inRecord = region.*column.inRegion;
    return record;
}

// Sets just the values that differ, so a region that the user left alone gets no Set at all. Needs
// the write transaction that WriteBack holds.
void Write(MappingRegion& region, const Record& record) {
    if (region.Name.Get() != record.Name)
        region.Name.Set(record.Name, true);
    for (const NumberColumn& column : numberColumns) {
        if (region.*column.inRegion != record.*column.inRecord)
            (region.*column.inRegion).Set(record.*column.inRecord, true);
    }
}

// Holds its own properties for the cells and a reference to the entry, so the entry must stay at
// its address for as long as the row exists.
class Row final : public PropertyTableRow {
public:
    explicit Row(Entry& entry) : entry(entry), name({}, entry.record.Name, this) {
        for (size_t i = 0; i < numbers.size(); ++i)
            numbers[i].emplace(String(), entry.record.*numberColumns[i].inRecord, 0, 0, this);
    }

    Core::Types::Property* GetProperty(int32_t column) override {
        if (column == 0)
            return &name;
        // Column 3, for example, is numbers[2], the X offset.
        return &*numbers[column - 1];
    }

    // Copies all cells back, whichever was edited, as this is simpler than finding the one. The
    // base class comes last, when the entry already holds the new value.
    void OnPropertyEdited(Core::Types::Property& property) override {
        entry.record.Name = name.GetValue();
        for (size_t i = 0; i < numbers.size(); ++i)
            entry.record.*numberColumns[i].inRecord = numbers[i]->GetValue();
        PropertyTableRow::OnPropertyEdited(property);
    }

private:
    Entry& entry;
    Core::Types::StringProperty name;
    std::array<std::optional<Core::Types::IntProperty>, std::size(numberColumns)> numbers;
};

// The callbacks given to the form hold this, so an Editor must stay where it was made until the
// form has closed.
class Editor final : public PropertyTableHandler {
public:
    explicit Editor(Project& project) : project(project) {
        for (MappingRegion* region : project.MappingRegions)
            entries.push_back({Read(*region), region});
        form.AddArea({700, 260}, [this](WindowHandle parent) { return CreateTable(parent); });
        form.AddButton(Translator::Translate(U"Common", U"Add"), [this] { Add(); });
        form.AddButton(Translator::Translate(U"Common", U"Delete"), [this] { Delete(); })
            .isEnabled = [this] { return table->GetSelectedRowCount() > 0; };
        form.AddButton(Translator::Translate(U"MappingRegionsDialog", U"Import"),
                       [this] { Import(); });
        form.AddButton(Translator::Translate(U"MappingRegionsDialog", U"Export"),
                       [this] { Export(); });
        // The widths are taken while the table still exists. They are saved at OK, so Cancel
        // leaves the earlier ones in place.
        form.onAccept = [this] {
            Support::TableState{.Widths = table->GetColumnWidths()}.Save(
                this->project.WindowSettings, tableStateName);
            return true;
        };
    }

    void Show(WindowHandle owner) {
        if (form.Show(owner))
            WriteBack();
    }

private:
    // Delete is enabled by the selection, which is no field of the form, so the form has to be
    // told to ask again.
    void SelectionChanged(PropertyTable&) override { form.Update(); }

    WindowHandle CreateTable(WindowHandle parent) {
        table = PropertyTable::Create(parent, this);
        if (!table)
            return {};
        std::vector<PropertyTableColumn> columns{{Translator::Translate(U"Common", U"Name"), 150}};
        for (const NumberColumn& column : numberColumns)
            columns.push_back(
                {Translator::Translate(column.title.section, column.title.key), column.width});
        // One width for each column, the name included, so seven at present. When Load fails, the
        // columns keep the widths they were given above.
        Support::TableState state{.Widths = std::vector<int32_t>(columns.size())};
        if (state.Load(project.WindowSettings, tableStateName)) {
            for (size_t i = 0; i < columns.size(); ++i)
                columns[i].Width = state.Widths[i];
        }
        table->SetColumns(columns, false);
        // The parameter is taken by value, so this passes a copy and SetEntries may replace the
        // member without harm.
        SetEntries(entries, 0);
        return *table;
    }

    // The rows refer to the entries, so both are renewed together.
    void SetEntries(std::vector<Entry> newEntries, size_t selected) {
        // The old rows go while their entries still exist. New rows are made once the member has
        // its final storage, as a vector that grew later would move the entries away from them.
        table->RemoveAllRows();
        entries = std::move(newEntries);
        table->BeginUpdate();
        for (Entry& entry : entries)
            table->AddRow(std::make_unique<Row>(entry));
        table->EndUpdate();
        // Keeps the selection near its place: after the last of three rows is deleted, index 2
        // becomes 1. The test for an empty list comes first, as size() - 1 would wrap around
        // there.
        if (!entries.empty())
            table->SelectRow(*table->Rows[std::min(selected, entries.size() - 1)]);
    }

    void Append(const std::vector<Record>& records) {
        std::vector<Entry> all = entries;
        for (const Record& record : records)
            all.push_back({record});
        // The old count is the index of the first new row: with three entries present, row 3 is
        // selected. When no records came, SetEntries falls back to the last row.
        SetEntries(std::move(all), entries.size());
        table->SetFocus();
    }

    void Add() {
        // A temporary region without a project supplies the default values; the real one is made
        // in WriteBack.
        Append({Read(MappingRegion(nullptr))});
        // Append has just selected the new row, so the first selected row is the one to name.
        table->BeginEditCell(*table->GetFirstSelectedRow(), 0);
    }

    // Relies on row i showing entry i, the order in which SetEntries adds them. The regions
    // themselves stay in the project until WriteBack.
    void Delete() {
        std::vector<Entry> kept;
        for (size_t i = 0; i < entries.size(); ++i) {
            if (!table->IsSelected(*table->Rows[i]))
                kept.push_back(entries[i]);
        }
        // The next row moves up into the place of the first deleted one: without rows 1 and 2 of
        // five, the former row 3 is selected at index 1. With no selection, the list is left
        // alone.
        if (const PropertyTableRow* first = table->GetFirstSelectedRow())
            SetEntries(std::move(kept), first->Index);
        table->SetFocus();
    }

    void Import() {
        const String caption = Translator::Translate(U"MappingRegionsDialog", U"ImportTitle");
        FileRequest::FileFormats formats;
        AddFormat(formats, Translator::Translate(U"FileTypes", U"TableFiles"),
                  U"*.csv;*.tsv;*.txt");
        String path, column;
        if (!FileRequest::ShowOpenDialog(form.GetWindow(), caption,
                                         FileRequest::BuildFilter(formats), path))
            return;
        std::vector<Record> records;
        switch (ImportMappingRegions(path, records, column)) {
            // Imported records follow the present entries and replace none, so a name that occurs
            // already gives a second entry.
            case ImportResult::Imported:
                return Append(records);
            case ImportResult::FileAccessError:
                return Report(caption,
                              Translator::Translate(U"MappingRegionsDialog", U"FileAccessError"));
            case ImportResult::TextEncodingError:
                return Report(caption, Translator::Translate(U"MappingRegionsDialog",
                                                             U"ImportTextEncodingError"));
            case ImportResult::ColumnMissing:
                return Report(caption, String::FormatWithString(
                                           Translator::Translate(U"MappingRegionsDialog",
                                                                 U"ImportColumnMissingError"),
                                           column)
                                           .ToString());
        }
    }

    void Export() {
        const String caption = Translator::Translate(U"MappingRegionsDialog", U"ExportTitle");
        FileRequest::FileFormats formats;
        AddFormat(formats, Translator::Translate(U"FileTypes", U"CSVFiles"), U"*.csv");
        AddFormat(formats, Translator::Translate(U"FileTypes", U"TSVFiles"), U"*.tsv");
        String path;
        // Counts the formats in the order in which they were added above, so 1 stands for TSV.
        uint32_t format = 0;
        if (!FileRequest::ShowSaveDialog(form.GetWindow(), caption,
                                         Translator::Translate(U"FileTypes", U"Format"), formats,
                                         path, &format))
            return;
        std::vector<Record> records;
        std::ranges::transform(entries, std::back_inserter(records), &Entry::record);
        // A typed ending counts too, though the first format is still chosen.
        const bool hasTabs = format == 1 || Core::IO::Path::GetExtension(path).ToLower() == U"tsv";
        if (!ExportMappingRegions(
                records, path, hasTabs ? TableFormat::TabSeparated : TableFormat::CommaSeparated))
            Report(caption, Translator::Translate(U"MappingRegionsDialog", U"FileAccessError"));
    }

    static void AddFormat(FileRequest::FileFormats& formats, String description, String patterns) {
        formats.Add(
            std::make_unique<FileRequest::FileFormat>(std::move(description), std::move(patterns)));
    }

    void Report(const String& caption, const String& failure) const {
        using namespace Core::Windows::MessageBox;
        form.GetWindow().ShowMessageBox(failure, caption, Ok, Error);
    }

    void WriteBack() {
        const DocumentWriteTransactionLock lock(&project);
        DocumentNodeList<MappingRegion>& regions = project.MappingRegions;
        // Runs from the end, so that a removal leaves the indexes still to come unchanged. The
        // test comes before the decrement, so an empty list ends the loop at once.
        for (uint32_t index = regions.GetCount(); index-- > 0;) {
            if (std::ranges::find(entries, regions[index], &Entry::region) == entries.end())
                regions.RemoveAt(index);
        }
        // New regions are added after the removal: their entries still hold a null region, so the
        // loop above would find no match and take them out again.
        for (const auto& [record, region] : entries)
            Write(region ? *region : *regions.Add(std::make_unique<MappingRegion>(&project)),
                  record);
    }

    Project& project;
    std::vector<Entry> entries;
    Form form{Translator::Translate(U"MappingRegionsDialog", U"Title")};
    PropertyTable* table = nullptr;  // while the form shows
};

}  // namespace

void Show(WindowHandle owner, Project& project) {
    Editor(project).Show(owner);
}

}  // namespace UI::Dialogs::MappingRegionsDialog
