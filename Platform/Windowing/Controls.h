#pragma once

#include <functional>
#include <optional>
#include <string_view>
#include <vector>

#include "Platform/Windowing/Message.h"

namespace Platform::Windowing {

enum class ControlKind {
    Label,      // lets the mouse through
    Button,     // Command when clicked
    CheckBox,   // Command when clicked, after its mark has changed
    Edit,       // one line
    TextEdit,   // many lines
    Browser,    // a page of HTML, which is its text
    ComboBox,   // a list to choose from; Notice
    Slider,     // horizontal; Scroll
    TabBar,     // the tabs only, the pages are windows of the parent; Notice
    RowView,    // columns with a header, rows drawn by the parent; Notice, DrawRow
    RowList,    // the same with one column, no header and one selected row
    StatusBar,  // with a grip for sizing
};

struct ControlOptions {
    ControlKind kind{};
    std::u32string_view text;
    int32_t command = 0;  // of buttons and check boxes; in dialogs 1 is OK and 2 Cancel
    Alignment alignment = Alignment::Left;  // of labels
    bool sunken = false;                    // a border around fields and row views
    bool readOnly = false;
    bool tabStop = false;
    Font font;
};

// Creates a visible control of no size. The handler may be null; it is not told Create, Size or
// Paint, and HandleByDefault of what it is told is the control's own behaviour. Text in
// controls other than browsers is never taken for markup.
WindowId CreateControl(const ControlOptions& options, WindowId parent, MessageHandler* handler);

void SetFont(WindowId control, Font font);
// Of labels, check boxes and fields. Without a background the parent shows through labels.
void SetColours(WindowId control, Colour text, std::optional<Colour> background = std::nullopt);
// What a button, check box or status bar needs to show all of its text.
Size GetIdealSize(WindowId control);

void SetButtonImage(WindowId button, const uint8_t* pixels, Size size);  // as in SetIcon
bool IsChecked(WindowId checkBox);
void SetChecked(WindowId checkBox, bool checked);

// Of fields. The end -1 stands for the end of the text; the caret goes to the end.
void SelectText(WindowId field, int32_t start, int32_t end);

// Selecting by call sends no Notice. -1 is no item.
int32_t InsertItem(WindowId comboBox, int32_t index, std::u32string_view text);
int32_t GetSelectedItem(WindowId comboBox);
void SelectItem(WindowId comboBox, int32_t index);
void SetListWidth(WindowId comboBox, int32_t width);
void OpenList(WindowId comboBox);

void SetSliderRange(WindowId slider, int32_t maximum, bool ticks = false);
int32_t GetSliderRange(WindowId slider);
int32_t GetSliderTravel(WindowId slider);  // pixels that the thumb can move
void SetSliderPosition(WindowId slider, int32_t position);

bool AddTab(WindowId tabBar, std::u32string_view title);
int32_t GetSelectedTab(WindowId tabBar);
void SelectTab(WindowId tabBar, int32_t index);  // sends a Notice, as the user's choice does
int32_t GetTabHeight(WindowId tabBar);           // what the tabs take from the top of the page

// Row views and lists. Rows are told apart by what they stand for, which the parent owns.
struct Cell {
    int32_t row = -1;
    int32_t column = -1;
};
int32_t GetColumnCount(WindowId view);
void SetColumnCount(WindowId view, int32_t count);
void SetColumnTitle(WindowId view, int32_t column, std::u32string_view title);
int32_t GetColumnWidth(WindowId view, int32_t column);
void SetColumnWidth(WindowId view, int32_t column, int32_t width);
void SetSortArrow(WindowId view, int32_t column);  // -1 for none

void SetRowHeight(WindowId view, int32_t height);
int32_t AddRow(WindowId view, void* item);
void RemoveAllRows(WindowId view);  // sends no Notice
int32_t GetRowCount(WindowId view);
void* GetRowItem(WindowId view, int32_t row);
// Stable; selection and focus stay with their items.
void SortRows(WindowId view, const std::function<bool(void*, void*)>& isBefore);

// Every change sends a Notice, whoever made it.
bool IsRowSelected(WindowId view, int32_t row);
void SelectRow(WindowId view, int32_t row, bool selected);
void SelectOnly(WindowId view, std::vector<int32_t> rows);
int32_t GetSelectedRowCount(WindowId view);
int32_t GetFocusedRow(WindowId view);
void FocusRow(WindowId view, int32_t row);

// In the client area of the view, which holds editors placed over cells.
Rect GetRowArea(WindowId view, int32_t row);
Rect GetCellArea(WindowId view, Cell cell);
Cell FindCell(WindowId view, Point point);
void ScrollToRow(WindowId view, int32_t row);
void ScrollSideways(WindowId view, int32_t pixels);
int32_t GetSidewaysScroll(WindowId view);
void InvalidateRow(WindowId view, int32_t row);

}  // namespace Platform::Windowing
