#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "Core/Types/Collections/PtrArrayList.h"
#include "Core/Types/Uuid.h"
#include "Core/Windows/Controls/PropertyCells.h"

namespace Core::Windows::Controls {

class PropertyTable;

// A row shows a property in each column. Owners derive what it stands for; the properties are
// members, with the row as their handler.
class PropertyTableRow : public Destructable, public Types::PropertyHandler {
public:
    virtual Types::Uuid GetId() const { return {}; }
    virtual Types::Property* GetProperty(int32_t column) = 0;  // null for an empty cell
    // Whether the cells of this column may be edited for several selected rows at once.
    virtual bool CanEditInSelection(int32_t /*column*/) const { return false; }
    virtual void OnSelected() {}
    virtual void OnDeselected() {}
    virtual std::shared_ptr<DragAndDrop> CreateDragAndDrop() { return nullptr; }
    virtual int32_t MeasureCell(const DrawingContext& context, int32_t column);
    virtual void Draw(DrawingContext& context, const Native::Rect& area, bool selected,
                      bool focused);

    void OnPropertyChanged(Types::Property& property) override;
    void OnPropertyEdited(Types::Property& property) override;

    PropertyTable* Table = nullptr;  // once added
    int32_t Index = -1;              // its place from the top
};

// A caption between groups of rows.
class PropertyTableSectionRow : public PropertyTableRow {
public:
    explicit PropertyTableSectionRow(Types::String caption) : Caption(std::move(caption)) {}

    Types::Property* GetProperty(int32_t) override { return nullptr; }
    void Draw(DrawingContext& context, const Native::Rect& area, bool selected,
              bool focused) override;

    const Types::String Caption;
};

struct PropertyTableColumn {
    Types::String Title;
    int32_t Width;  // in pixels at 96 dpi
};

class PropertyTableHandler {
public:
    virtual void SelectionChanged(PropertyTable&) {}  // once after any number of changes
    // The user has edited a cell while several rows are selected: the owner copies its value to the
    // same column of the others.
    virtual void ApplyToSelectedRows(PropertyTable&, PropertyTableRow&, int32_t /*column*/) {}
    virtual void ShowContextMenu(PropertyTable&, WindowHandle /*list*/) {}

protected:
    ~PropertyTableHandler() = default;
};

// A grid of properties that are edited in place and sort the rows.
class PropertyTable : public PropertyCells {
public:
    // The handler may be null and must outlive the table. Null when it cannot be created.
    static PropertyTable* Create(WindowHandle parent, PropertyTableHandler* handler);

    // In sortable tables a click on a title sorts by that column.
    void SetColumns(std::span<const PropertyTableColumn> columns, bool sortable);
    std::vector<int32_t> GetColumnWidths() const;  // in pixels at 96 dpi
    void AddRow(std::unique_ptr<PropertyTableRow> row);
    void RemoveAllRows();  // closes an editor, and tells no handler
    // Around the addition of many rows, which are then sorted once.
    void BeginUpdate();
    void EndUpdate();

    bool IsSelected(const PropertyTableRow& row) const;
    int32_t GetSelectedRowCount() const { return Native::GetSelectedRowCount(list.Handle); }
    PropertyTableRow* GetFirstSelectedRow() const;  // in the order of addition; null for none
    std::vector<PropertyTableRow*> GetSelectedRows() const;  // from the top
    void SelectRow(const PropertyTableRow& row);             // and no other
    void SelectRowsById(std::span<const Types::Uuid> ids);

    void SortByColumn(int32_t column);
    void SetSortArrow(int32_t column);  // -1 for none; sorts nothing
    void EnsureColumnVisible() { ScrollToColumn(CurrentColumn); }

    void EditFocusedRow();  // in the current column
    void BeginEditCell(PropertyTableRow& row, int32_t column);
    using PropertyCells::CloseEditor;

    void RepaintRow(const PropertyTableRow& row) { Native::InvalidateRow(list.Handle, row.Index); }
    void ResortSoon();

    int32_t SortColumn = -1;                                  // -1 for none
    int32_t CurrentColumn = 0;                                // where the keyboard edits
    Types::Collections::PtrArrayList<PropertyTableRow> Rows;  // in the order of addition

    bool OnCreate(Message& message) override;
    int64_t DefaultProc(const Native::Message& message) override;

private:
    class ListView;

    explicit PropertyTable(PropertyTableHandler* handler) : handler(handler) {}
    void OnEditEnded(bool committed) override;
    int64_t HandleNotice(const Native::Message& message);
    void FitColumn(int32_t column);
    void SetCurrentColumn(int32_t column);
    void ScrollToColumn(int32_t column);
    void UpdateDensity();
    void Resort();

    PropertyTableHandler* handler;
    uint32_t columnDpi = 96;  // that the widths were last set for
    bool sortable = false;
    bool resortPending = false;
    bool deferSort = false;
    bool sortDeferred = false;
    bool selectionChangePending = false;
    PropertyTableRow* editingRow = nullptr;
    int32_t editingColumn = 0;
};

}  // namespace Core::Windows::Controls
