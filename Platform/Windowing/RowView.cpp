/*
 * Shows rows of opaque pointers in one of Qt's tree views and lets the parent window draw them.
 * The model holds just the pointers and the column titles, and its changes are announced to Qt
 * before and after they are made. What the user does arrives as Qt's signals and goes through Tell
 * to the parent as a notice, while painting goes there from drawRow. The free functions at the end
 * find the view by its id, then work on its model or selection; with another id they do nothing or
 * answer empty. Handlers run inside these calls and may destroy the view.
 */
#include "Platform/Windowing/RowView.h"

#include <algorithm>
#include <numeric>

#include "Platform/Windowing/Painter.h"

namespace Platform::Windowing {

// Only the height is answered, as the widths belong to the header. With uniform row heights Qt
// applies one row's hint to all of them.
QVariant RowModel::data(const QModelIndex&, int role) const {
    return role == Qt::SizeHintRole ? QSize(0, rowHeight) : QVariant();
}

QVariant RowModel::headerData(int section, Qt::Orientation, int role) const {
    if (role == Qt::DisplayRole)
        return titles[section];
    if (role == Qt::TextAlignmentRole)
        return int(Qt::AlignLeft | Qt::AlignVCenter);
    return {};
}

// The titles are the only store of columns, so new ones start with an empty title. From 2 to 5
// columns the range told to Qt is 2 to 4, and from 5 to 2 it is 2 to 4 again, this time as
// removed. Qt must hear of it before the vector changes.
void RowModel::SetColumnCount(int count) {
    int now = columnCount();
    if (count > now)
        beginInsertColumns({}, now, count - 1);
    else if (count < now)
        beginRemoveColumns({}, count, now - 1);
    else
        return;
    titles.resize(count);
    // `now` still holds the count from before the resize, so this ends the same kind of change
    // that was begun.
    count > now ? endInsertColumns() : endRemoveColumns();
}

void RowModel::Append(void* item) {
    beginInsertRows({}, rowCount(), rowCount());
    items.push_back(item);
    endInsertRows();
}

// A reset makes Qt drop the selection and the current row without signals, so the parent gets no
// RowDeselected for them. The items are only forgotten here, not deleted.
void RowModel::Clear() {
    beginResetModel();
    items.clear();
    endResetModel();
}

// Sorts row numbers instead of the items, so that Qt's persistent indexes, the selection among
// them, can follow their rows. Items C, A, B give the order 1, 2, 0 and the places 2, 0, 1: old
// row 0, which is C, is now row 2. Equal rows keep their order. `isBefore` must be a strict
// ordering, false for equal items.
void RowModel::Sort(const std::function<bool(void*, void*)>& isBefore) {
    emit layoutAboutToBeChanged({}, VerticalSortHint);
    std::vector<int> order(items.size());
    std::iota(order.begin(), order.end(), 0);
    std::stable_sort(order.begin(), order.end(),
                     [&](int a, int b) { return isBefore(items[a], items[b]); });
    std::vector<void*> sorted(items.size());
    std::vector<int> places(items.size());
    for (size_t place = 0; place < order.size(); ++place) {
        sorted[place] = items[order[place]];
        places[order[place]] = int(place);
    }
    items = std::move(sorted);
    // The list is a copy, so changing the indexes does not disturb the loop.
    for (const QModelIndex& old : persistentIndexList())
        changePersistentIndex(old, index(places[old.row()], old.column()));
    emit layoutChanged({}, VerticalSortHint);
}

RowView::RowView(QWidget* parent, bool isList) : ScrollingControl(parent), isList(isList) {
    // A list has no columns set by the program, and without one it would have no cells to show or
    // hit.
    if (isList)
        model.SetColumnCount(1);
    setModel(&model);
    setRootIsDecorated(false);
    setItemsExpandable(false);
    setIndentation(0);
    setUniformRowHeights(true);
    setAllColumnsShowFocus(true);
    setEditTriggers(NoEditTriggers);
    setSelectionMode(isList ? SingleSelection : ExtendedSelection);
    setHorizontalScrollMode(ScrollPerPixel);
    // The vertical bar thus counts rows, on which scrollTo relies; the horizontal one counts
    // pixels, as ScrollSideways expects.
    setVerticalScrollMode(ScrollPerItem);
    setDragEnabled(!isList);
    setHeaderHidden(isList);
    header()->setStretchLastSection(false);
    header()->setSectionsMovable(false);
    header()->setSectionsClickable(true);
    header()->setHighlightSections(false);
    header()->setMinimumSectionSize(0);

    // The selection model exists only since setModel, so these connections cannot come earlier.
    connect(selectionModel(), &QItemSelectionModel::selectionChanged, this,
            [this](const QItemSelection& selected, const QItemSelection& deselected) {
                // A row is drawn past its last column, further than the cells that Qt would
                // repaint by itself.
                viewport()->update();
                // Deselected rows are told first: when a single selection goes from row 3 to row
                // 5, the parent hears RowDeselected 3, then RowSelected 5.
                for (auto [rows, notice] : {std::pair(&deselected, Notice::RowDeselected),
                                            {&selected, Notice::RowSelected}}) {
                    for (const QItemSelectionRange& range : *rows) {
                        for (int row = range.top(); row <= range.bottom(); ++row)
                            Tell(notice, row);
                    }
                }
            });
    connect(selectionModel(), &QItemSelectionModel::currentChanged, this,
            [this] { viewport()->update(); });
    connect(this, &QTreeView::doubleClicked, this, [this](const QModelIndex& index) {
        Tell(Notice::RowDoubleClicked, index.row(), index.column());
    });
    connect(header(), &QHeaderView::sectionClicked, this, [this](int column) {
        // The old arrow is put back before the program is told, so it changes only if the handler
        // calls SetSortArrow.
        SetSortArrow(arrow);  // Qt has turned it round
        Tell(Notice::HeaderClicked, -1, column);
    });
    connect(header(), &QHeaderView::sectionHandleDoubleClicked, this,
            [this](int column) { Tell(Notice::DividerDoubleClicked, -1, column); });
    for (QScrollBar* bar : {horizontalScrollBar(), verticalScrollBar()}) {
        // Goes to the handler of the view itself, not to the parent like the notices, and does not
        // tell which of the two bars has moved.
        connect(bar, &QScrollBar::valueChanged, this, [this](int value) {
            if (Entry* entry = Find(id))
                Send(*entry, {.type = MessageType::Scroll, .value = value});
        });
    }
}

// Looks up both entries at each call. When a handler destroys the view in the middle of several
// notices, the rest find no entry and are dropped. The same holds for signals during construction,
// when `id` is still 0.
void RowView::Tell(Notice notice, int row, int column) const {
    Entry* entry = Find(id);
    Entry* parent = entry ? Find(entry->parent) : nullptr;
    if (!parent)
        return;
    Message message{
        .type = MessageType::Notice, .source = id, .notice = notice, .row = row, .column = column};
    // Notices of the header come with row -1 and carry no item.
    if (row >= 0 && row < model.rowCount())
        message.item = model.items[row];
    Send(*parent, message);
}

// In coordinates of the viewport, over the full width that drawRow uses. With columns of 400
// pixels in a viewport of 300, scrolled by 30, the area starts at -30 and is 400 wide; with
// columns of 200 it is 300 wide. Empty for a row that does not exist.
QRect RowView::GetRowArea(int row) const {
    QRect cell = visualRect(model.index(row, 0));
    if (!cell.isValid())
        return {};
    return {-header()->offset(), cell.y(), std::max(header()->length(), viewport()->width()),
            cell.height()};
}

// A negative column hides the arrow. The column is kept for the click on a header, which has to
// restore it.
void RowView::SetSortArrow(int column) {
    arrow = column;
    header()->setSortIndicatorShown(column >= 0);
    header()->setSortIndicator(column, Qt::AscendingOrder);
}

// A line of a list is hit at its whole width, as it is drawn.
QModelIndex RowView::indexAt(const QPoint& point) const {
    return QTreeView::indexAt(isList ? QPoint(-header()->offset(), point.y()) : point);
}

// Moves the bar no further than needed. A viewport of 100 pixels holds 5 whole rows of 18: from
// position 10, row 20 leads to 16, row 7 to 7, and row 12 changes nothing.
void RowView::scrollTo(const QModelIndex& index, ScrollHint) {
    // Rows just added are laid out late by Qt, and until then the bar's range is too short for
    // them.
    executeDelayedItemsLayout();
    // With a page of 0 the lower bound of the clamp would lie above the upper one, which
    // std::clamp does not allow.
    const int page = std::max(viewport()->height() / model.rowHeight, 1);
    QScrollBar* bar = verticalScrollBar();  // counts rows
    if (index.isValid())
        bar->setValue(std::clamp(bar->value(), index.row() - page + 1, index.row()));
}

// Qt's own drawing is not called, so a row looks as the parent's handler paints it. The painter
// lives only for this message, and its state is restored afterwards for the next row.
void RowView::drawRow(QPainter* target, const QStyleOptionViewItem& option,
                      const QModelIndex& index) const {
    Entry* entry = Find(id);
    Entry* parent = entry ? Find(entry->parent) : nullptr;
    if (!parent)
        return;
    target->save();
    Painter painter(target);
    QRect area(-header()->offset(), option.rect.y(),
               std::max(header()->length(), viewport()->width()), option.rect.height());
    Send(*parent, {.type = MessageType::DrawRow,
                   .source = id,
                   .area = FromQt(area),
                   .painter = &painter,
                   .row = index.row(),
                   .item = model.items[index.row()],
                   .selected = selectionModel()->isRowSelected(index.row()),
                   .focused = hasFocus() && currentIndex().row() == index.row()});
    target->restore();
}

// Replaces Qt's drag and drop: no drag object is made, and the parent just learns from which cell
// the user began.
void RowView::startDrag(Qt::DropActions) {
    Tell(Notice::RowDragged, currentIndex().row(), currentIndex().column());
}

void RowView::resizeEvent(QResizeEvent* event) {
    ScrollingControl::resizeEvent(event);
    // Rows are as wide as the viewport at least, so a new width changes whole rows and not only
    // the uncovered strip.
    viewport()->update();
}

namespace {

RowView* GetView(WindowId view) {
    Entry* entry = Find(view);
    return entry ? dynamic_cast<RowView*>(entry->outer) : nullptr;
}

// For lists of a single selection and for rows alike.
void Select(RowView& view, int32_t row, bool selected) {
    // Adds or removes this row and leaves the others as they are. It causes selectionChanged like
    // a click, so the parent gets notices for the program's own changes too.
    view.selectionModel()->select(
        view.model.index(row, 0),
        QItemSelectionModel::Rows |
            (selected ? QItemSelectionModel::Select : QItemSelectionModel::Deselect));
}

}  // namespace

int32_t GetColumnCount(WindowId view) {
    RowView* rows = GetView(view);
    return rows ? rows->model.columnCount() : 0;
}

void SetColumnCount(WindowId view, int32_t count) {
    if (RowView* rows = GetView(view))
        rows->model.SetColumnCount(std::max(count, 0));
}

void SetColumnTitle(WindowId view, int32_t column, std::u32string_view title) {
    RowView* rows = GetView(view);
    if (!rows || column < 0 || column >= rows->model.columnCount())
        return;
    // The title is written past the model's methods, so the signal must follow for the header to
    // show it.
    rows->model.titles[column] = ToQt(title);
    emit rows->model.headerDataChanged(Qt::Horizontal, column, column);
}

int32_t GetColumnWidth(WindowId view, int32_t column) {
    RowView* rows = GetView(view);
    return rows ? rows->columnWidth(column) : 0;
}

void SetColumnWidth(WindowId view, int32_t column, int32_t width) {
    if (RowView* rows = GetView(view))
        rows->setColumnWidth(column, std::max(width, 0));
}

void SetSortArrow(WindowId view, int32_t column) {
    if (RowView* rows = GetView(view))
        rows->SetSortArrow(column);
}

void SetRowHeight(WindowId view, int32_t height) {
    if (RowView* rows = GetView(view)) {
        // At least 1, as scrollTo divides by it. Changing the field tells Qt nothing, hence the
        // new layout.
        rows->model.rowHeight = std::max(height, 1);
        rows->doItemsLayout();
    }
}

// Answers the number of the new last row, which holds until the rows are sorted or removed.
int32_t AddRow(WindowId view, void* item) {
    RowView* rows = GetView(view);
    if (!rows)
        return -1;
    rows->model.Append(item);
    return rows->model.rowCount() - 1;
}

void RemoveAllRows(WindowId view) {
    if (RowView* rows = GetView(view))
        rows->model.Clear();
}

int32_t GetRowCount(WindowId view) {
    RowView* rows = GetView(view);
    return rows ? rows->model.rowCount() : 0;
}

void* GetRowItem(WindowId view, int32_t row) {
    RowView* rows = GetView(view);
    return rows && row >= 0 && row < rows->model.rowCount() ? rows->model.items[row] : nullptr;
}

void SortRows(WindowId view, const std::function<bool(void*, void*)>& isBefore) {
    if (RowView* rows = GetView(view))
        rows->model.Sort(isBefore);
}

bool IsRowSelected(WindowId view, int32_t row) {
    RowView* rows = GetView(view);
    return rows && rows->selectionModel()->isRowSelected(row);
}

void SelectRow(WindowId view, int32_t row, bool selected) {
    if (RowView* rows = GetView(view))
        Select(*rows, row, selected);
}

// Makes the given rows the whole selection in one step, so rows selected before and after cause no
// notice. An empty list clears it. The rows 5, 2, 3, 3, 9 are sorted and become the ranges 2 to 3,
// 5 and 9.
void SelectOnly(WindowId view, std::vector<int32_t> wanted) {
    RowView* rows = GetView(view);
    if (!rows)
        return;
    // As few ranges as possible, for Qt compares each with each.
    std::sort(wanted.begin(), wanted.end());
    QItemSelection selection;
    for (size_t first = 0, next; first < wanted.size(); first = next) {
        // Smaller or equal, so that a number given twice does not end the range.
        for (next = first + 1; next < wanted.size() && wanted[next] <= wanted[next - 1] + 1;)
            ++next;
        // Ranges must reach the last column, as Qt counts a row as selected only when all its
        // cells are.
        selection.append({rows->model.index(wanted[first], 0),
                          rows->model.index(wanted[next - 1], rows->model.columnCount() - 1)});
    }
    rows->selectionModel()->select(selection, QItemSelectionModel::ClearAndSelect);
}

int32_t GetSelectedRowCount(WindowId view) {
    RowView* rows = GetView(view);
    return rows ? int32_t(rows->selectionModel()->selectedRows().size()) : 0;
}

int32_t GetFocusedRow(WindowId view) {
    RowView* rows = GetView(view);
    return rows ? rows->currentIndex().row() : -1;
}

void FocusRow(WindowId view, int32_t row) {
    if (RowView* rows = GetView(view)) {
        // Moves the focus alone; without NoUpdate the selection would go along.
        rows->selectionModel()->setCurrentIndex(rows->model.index(row, 0),
                                                QItemSelectionModel::NoUpdate);
    }
}

Rect GetRowArea(WindowId view, int32_t row) {
    RowView* rows = GetView(view);
    return rows ? FromQt(rows->GetRowArea(row)) : Rect();
}

Rect GetCellArea(WindowId view, Cell cell) {
    RowView* rows = GetView(view);
    QRect area = rows ? rows->visualRect(rows->model.index(cell.row, cell.column)) : QRect();
    return area.isValid() ? FromQt(area) : Rect();
}

// A point beside all rows gives -1 for row and column, from Qt's invalid index. In a list the
// column is 0 at any place along a line.
Cell FindCell(WindowId view, Point point) {
    RowView* rows = GetView(view);
    if (!rows)
        return {};
    QModelIndex index = rows->indexAt({point.x, point.y});
    return {index.row(), index.column()};
}

void ScrollToRow(WindowId view, int32_t row) {
    if (RowView* rows = GetView(view))
        rows->scrollTo(rows->model.index(row, 0));
}

void ScrollSideways(WindowId view, int32_t pixels) {
    // The bar keeps the sum within its range, so scrolling too far stops at the end.
    if (RowView* rows = GetView(view))
        rows->horizontalScrollBar()->setValue(rows->horizontalScrollBar()->value() + pixels);
}

int32_t GetSidewaysScroll(WindowId view) {
    RowView* rows = GetView(view);
    return rows ? rows->horizontalScrollBar()->value() : 0;
}

void InvalidateRow(WindowId view, int32_t row) {
    if (RowView* rows = GetView(view))
        rows->viewport()->update(rows->GetRowArea(row));
}

}  // namespace Platform::Windowing
