#include "Core/Windows/Controls/PropertyTable.h"

#include <algorithm>
#include <set>
#include <typeindex>
#include <typeinfo>

#include "Platform/Windowing/Controls.h"

namespace Core::Windows::Controls {

using Native::Key;
using Native::MessageType;
using Native::Notice;
using Native::SystemColour;
using Types::Property;

class PropertyTable::ListView : public SubClassWindow {
public:
    explicit ListView(PropertyTable& table) : table(table) {}

    int64_t SubclassProc(const Native::Message& message) override {
        switch (message.type) {
            case MessageType::KeyDown:
                if (message.key == Key::Left || message.key == Key::Right) {
                    table.SetCurrentColumn(table.CurrentColumn +
                                           (message.key == Key::Left ? -1 : 1));
                    return 0;
                }
                if (message.key == Key::Enter) {
                    if (!message.repeated)
                        table.EditFocusedRow();
                    return 0;
                }
                break;
            case MessageType::ClaimKey:
                if (message.key == Key::Enter)
                    return 1;
                break;
            case MessageType::Mouse:
                if (message.mouse == MouseEvent::LeftDown) {
                    const Native::Cell cell = Native::FindCell(Handle, message.point);
                    if (cell.column >= 0)
                        table.SetCurrentColumn(cell.column);
                }
                break;
            case MessageType::Scroll:
                table.CloseEditor();
                break;
            case MessageType::ContextMenu:
                if (table.handler)
                    table.handler->ShowContextMenu(table, *this);
                return 0;
            default:
                break;
        }
        return SubClassWindow::SubclassProc(message);
    }

private:
    PropertyTable& table;
};

PropertyTable* PropertyTable::Create(WindowHandle parent, PropertyTableHandler* handler) {
    auto* table = new PropertyTable(handler);
    return table->Window::Create(parent, {}, WindowFlags::Child | WindowFlags::Borderless)
               ? table
               : nullptr;
}

bool PropertyTable::OnCreate(Message&) {
    auto* view = new ListView(*this);
    if (!view->Create(*this,
                      {.kind = Native::ControlKind::RowView, .sunken = true, .tabStop = true}))
        return false;
    list = *view;
    UpdateDensity();
    return true;
}

void PropertyTable::UpdateDensity() {
    const uint32_t dpi = GetDpi();
    Native::SetRowHeight(list.Handle, Native::GetTextHeight(DpiFont::Get(dpi, false)) + 4);
    for (int32_t column = 0; column < Native::GetColumnCount(list.Handle); ++column) {
        const int32_t width = Native::GetColumnWidth(list.Handle, column);
        Native::SetColumnWidth(list.Handle, column,
                               int32_t((width * dpi + columnDpi / 2) / columnDpi));
    }
    columnDpi = dpi;
}

void PropertyTable::SetColumns(std::span<const PropertyTableColumn> columns, bool isSortable) {
    sortable = isSortable;
    SortColumn = -1;
    SetSortArrow(-1);
    Native::SetColumnCount(list.Handle, int32_t(columns.size()));
    for (int32_t index = 0; const PropertyTableColumn& column : columns) {
        Native::SetColumnTitle(list.Handle, index, column.Title.View());
        Native::SetColumnWidth(list.Handle, index, (column.Width * int32_t(columnDpi) + 48) / 96);
        ++index;
    }
}

std::vector<int32_t> PropertyTable::GetColumnWidths() const {
    const auto dpi = int32_t(columnDpi);
    std::vector<int32_t> widths;
    for (int32_t column = 0; column < Native::GetColumnCount(list.Handle); ++column)
        widths.push_back((Native::GetColumnWidth(list.Handle, column) * 96 + dpi / 2) / dpi);
    return widths;
}

void PropertyTable::AddRow(std::unique_ptr<PropertyTableRow> row) {
    row->Table = this;
    row->Index = Native::AddRow(list.Handle, row.get());
    Rows.Add(std::move(row));
    if (deferSort)
        sortDeferred = true;
    else if (SortColumn != -1)
        SortByColumn(SortColumn);
}

void PropertyTable::RemoveAllRows() {
    CloseEditor();
    Native::RemoveAllRows(list.Handle);
    Rows.Clear();
}

void PropertyTable::BeginUpdate() {
    deferSort = true;
    sortDeferred = false;
}

void PropertyTable::EndUpdate() {
    deferSort = false;
    if (sortDeferred && SortColumn != -1)
        SortByColumn(SortColumn);
}

bool PropertyTable::IsSelected(const PropertyTableRow& row) const {
    return Native::IsRowSelected(list.Handle, row.Index);
}

PropertyTableRow* PropertyTable::GetFirstSelectedRow() const {
    const auto found = std::find_if(Rows.begin(), Rows.end(),
                                    [&](const PropertyTableRow* row) { return IsSelected(*row); });
    return found == Rows.end() ? nullptr : *found;
}

std::vector<PropertyTableRow*> PropertyTable::GetSelectedRows() const {
    std::vector<PropertyTableRow*> selected;
    for (PropertyTableRow* row : Rows) {
        if (IsSelected(*row))
            selected.push_back(row);
    }
    std::ranges::sort(selected, {}, &PropertyTableRow::Index);
    return selected;
}

void PropertyTable::SelectRow(const PropertyTableRow& row) {
    Native::SelectOnly(list.Handle, {row.Index});
    Native::FocusRow(list.Handle, row.Index);
    Native::ScrollToRow(list.Handle, row.Index);
}

void PropertyTable::SelectRowsById(std::span<const Types::Uuid> ids) {
    const std::set<Types::Uuid> wanted(ids.begin(), ids.end());
    std::vector<int32_t> indices;
    for (const PropertyTableRow* row : Rows) {
        const Types::Uuid id = row->GetId();
        if (!id.IsNil() && wanted.contains(id))
            indices.push_back(row->Index);
    }
    Native::SelectOnly(list.Handle, std::move(indices));
}

void PropertyTable::SortByColumn(int32_t column) {
    const int32_t focused = Native::GetFocusedRow(list.Handle);
    Native::SortRows(list.Handle, [column](void* a, void* b) {
        const Property* first = static_cast<PropertyTableRow*>(a)->GetProperty(column);
        const Property* second = static_cast<PropertyTableRow*>(b)->GetProperty(column);
        if (!first || !second)
            return !first && second;
        // Kinds do not know each other, so each keeps together.
        const std::type_index kind = typeid(*first);
        const std::type_index other = typeid(*second);
        return kind == other ? first->Compare(*second) < 0 : kind < other;
    });
    const int32_t count = Native::GetRowCount(list.Handle);
    for (int32_t index = 0; index < count; ++index)
        static_cast<PropertyTableRow*>(Native::GetRowItem(list.Handle, index))->Index = index;
    if (focused >= 0)
        Native::ScrollToRow(list.Handle, Native::GetFocusedRow(list.Handle));
    if (std::exchange(SortColumn, column) != column)
        SetSortArrow(column);
}

void PropertyTable::ResortSoon() {
    if (!std::exchange(resortPending, true))
        PostCall([this] { Resort(); });
}

void PropertyTable::Resort() {
    // An open editor lies over its row, which must stay there until it has closed.
    if (IsEditing() || !std::exchange(resortPending, false))
        return;
    if (SortColumn != -1)
        SortByColumn(SortColumn);
}

void PropertyTable::SetSortArrow(int32_t column) {
    Native::SetSortArrow(list.Handle, column);
}

void PropertyTable::SetCurrentColumn(int32_t column) {
    column = std::clamp(column, 0, std::max(Native::GetColumnCount(list.Handle) - 1, 0));
    if (column == CurrentColumn)
        return;
    CurrentColumn = column;
    EnsureColumnVisible();
    list.Invalidate();
}

void PropertyTable::ScrollToColumn(int32_t column) {
    const Native::Rect area = Native::GetCellArea(list.Handle, {0, column});
    const int32_t beyond = area.x + area.width - list.GetClientSize().width;
    if (area.x < 0)
        Native::ScrollSideways(list.Handle, area.x);
    else if (column != 0 && beyond > 0)
        Native::ScrollSideways(list.Handle, std::min(beyond, area.x));
}

void PropertyTable::FitColumn(int32_t column) {
    const DrawingContext context(GetDpi());
    int32_t width = 20;
    for (PropertyTableRow* row : Rows)
        width = std::max(width, row->MeasureCell(context, column) + 1);
    if (!Rows.IsEmpty())
        Native::SetColumnWidth(list.Handle, column, width);
}

void PropertyTable::EditFocusedRow() {
    const int32_t row = Native::GetFocusedRow(list.Handle);
    if (void* item = Native::GetRowItem(list.Handle, row))
        BeginEditCell(*static_cast<PropertyTableRow*>(item), CurrentColumn);
}

void PropertyTable::BeginEditCell(PropertyTableRow& row, int32_t column) {
    Property* property = row.GetProperty(column);
    if (!property || property->ReadOnly ||
        (GetSelectedRowCount() != 1 && !row.CanEditInSelection(column)))
        return;
    // The wheel may have taken the row out of sight.
    Native::ScrollToRow(list.Handle, row.Index);
    ScrollToColumn(column);
    Native::Rect area = Native::GetCellArea(list.Handle, {row.Index, column});
    if (area.width <= 0 || area.height <= 0)
        return;
    // Without the lines between the cells.
    --area.width;
    --area.height;
    editingRow = &row;
    editingColumn = column;
    BeginEdit(*property, Rect::FromNative(area));
}

void PropertyTable::OnEditEnded(bool committed) {
    if (resortPending)
        PostCall([this] { Resort(); });
    if (committed && handler && GetSelectedRowCount() > 1)
        handler->ApplyToSelectedRows(*this, *editingRow, editingColumn);
}

int64_t PropertyTable::DefaultProc(const Native::Message& message) {
    switch (message.type) {
        case MessageType::Notice:
            return HandleNotice(message);
        case MessageType::DrawRow: {
            DrawingContext context(GetDpi(), DrawingContext::Normal, *message.painter);
            static_cast<PropertyTableRow*>(message.item)
                ->Draw(context, message.area, message.selected, message.focused);
            return 0;
        }
        case MessageType::DpiChanging:
            UpdateDensity();
            return 0;
        default:
            return Window::DefaultProc(message);
    }
}

int64_t PropertyTable::HandleNotice(const Native::Message& message) {
    auto* row = static_cast<PropertyTableRow*>(message.item);
    switch (message.notice) {
        case Notice::RowSelected:
        case Notice::RowDeselected:
            message.notice == Notice::RowSelected ? row->OnSelected() : row->OnDeselected();
            if (!std::exchange(selectionChangePending, true)) {
                PostCall([this] {
                    selectionChangePending = false;
                    if (handler)
                        handler->SelectionChanged(*this);
                });
            }
            break;
        case Notice::RowDoubleClicked:
            BeginEditCell(*row, message.column);
            break;
        case Notice::RowDragged:
            if (std::shared_ptr<DragAndDrop> drag = row ? row->CreateDragAndDrop() : nullptr)
                // From the view, which keeps the keyboard.
                DragAndDrop::Begin(*DragAndDropWindow::FromHandle(list), std::move(drag));
            break;
        case Notice::HeaderClicked:
            if (sortable)
                SortByColumn(message.column);
            break;
        case Notice::DividerDoubleClicked:
            FitColumn(message.column);
            break;
        default:
            break;
    }
    return 0;
}

int32_t PropertyTableRow::MeasureCell(const DrawingContext& context, int32_t column) {
    const Property* property = GetProperty(column);
    return property ? PropertyCells::MeasureValue(context, *property) : 0;
}

void PropertyTableRow::OnPropertyChanged(Property&) {
    if (Table)
        Table->RepaintRow(*this);
}

void PropertyTableRow::OnPropertyEdited(Property& property) {
    if (Table && Table->SortColumn != -1 && GetProperty(Table->SortColumn) == &property)
        Table->ResortSoon();
    else
        OnPropertyChanged(property);
}

void PropertyTableRow::Draw(DrawingContext& context, const Native::Rect& area, bool selected,
                            bool focused) {
    const Native::WindowId view = Table->GetHostHandle().Handle;
    const Native::Colour highlight = Native::GetSystemColour(SystemColour::Highlight);
    const Native::Colour face = Native::GetSystemColour(SystemColour::ButtonFace);
    context.Painter.Fill(area, Native::GetSystemColour(SystemColour::Window));
    Native::Rect cell = area;
    const int32_t columns = Native::GetColumnCount(view);
    for (int32_t column = 0; column < columns; ++column, cell.x += cell.width) {
        cell.width = Native::GetColumnWidth(view, column);
        if (cell.width <= 0)
            continue;
        context.Painter.SetClip(cell);
        const bool current = focused && column == Table->CurrentColumn;
        const bool highlighted = current && selected;
        if (selected)
            context.Painter.Fill(cell, highlighted ? highlight : face);
        if (const Property* property = GetProperty(column)) {
            Native::Colour text =
                Native::GetSystemColour(property->ReadOnly ? SystemColour::GrayText
                                        : highlighted      ? SystemColour::HighlightText
                                                           : SystemColour::ButtonText);
            if (property->ReadOnly && highlighted)
                text ^= 0xFFFFFF;
            context.Painter.textColour = text;
            PropertyCells::DrawValue(
                context, *property,
                {cell.x + 1, cell.y + 1, cell.x + cell.width - 2, cell.y + cell.height - 2, true});
        }
        if (current)
            context.Painter.DrawFocusFrame(cell);
    }
    context.Painter.SetClip({});
}

void PropertyTableSectionRow::Draw(DrawingContext& context, const Native::Rect& area, bool,
                                   bool focused) {
    constexpr Native::Colour grey = 0xFF969696;
    context.Painter.Fill(area, Native::GetSystemColour(SystemColour::Window));
    context.Painter.Fill({area.x + 1, area.y + area.height - 1, area.width - 1, 1}, grey);
    context.Painter.textColour = grey;
    context.DrawText(
        Caption, {area.x + 12, area.y + 1, area.x + area.width - 2, area.y + area.height - 2, true},
        DrawingContext::Left, DrawingContext::OneLine);
    if (focused) {
        const Native::Rect cell =
            Native::GetCellArea(Table->GetHostHandle().Handle, {Index, Table->CurrentColumn});
        context.Painter.DrawFocusFrame(cell);
    }
}

}  // namespace Core::Windows::Controls
