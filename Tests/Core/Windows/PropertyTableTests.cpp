/*
 * Fills a table with fixture rows and edits, sorts and selects them with real keys and clicks. The
 * table owns the rows, and the tests keep plain pointers to them in the order of creation, so
 * rows[i] is fixture number i + 1 wherever sorting has put it. The fixture is the handler of the
 * table: it copies an edit to the other selected rows and counts the calls. The tests wait for an
 * editor to open or close between keys, since a key sent too early would go to the wrong window.
 */
#include "Core/Windows/Controls/PropertyTable.h"

#include <array>
#include <memory>
#include <string>
#include <thread>
#include <vector>

#include "Core/Types/AlternativesProperty.h"
#include "Core/Types/ColorProperty.h"
#include "Core/Types/ExpressionProperty.h"
#include "Core/Types/IPAddressProperty.h"
#include "Core/Types/IntProperty.h"
#include "Core/Types/StringFormatter.h"
#include "Core/Types/StringProperty.h"
#include "Support/Desktop.h"
#include "Support/PrintString.h"

namespace {

using namespace Core::Types;
using namespace Core::Windows;
using namespace Core::Windows::Controls;

// The order must match the cells in GetProperty and the columns set in SetUp, as these values are
// used as indices into both.
enum Columns { Name, Universe, Address, Height, Mode, Tint };

struct FixtureRow : PropertyTableRow {
    explicit FixtureRow(int32_t number)
        : name(U"Name", String::FormatWithInt(U"Fixture {0}", number).ToString(), this),
          universe(U"Universe", 10000 - number, 1, 10000, this),
          address(U"Address", 0x0A000000 + uint32_t(number), this),
          height(U"Height", Units::Kind::Length, 4.123456f + float(number % 7), 0, 100),
          mode(U"Mode", number % 3, this),
          tint(U"Tint", uint32_t(number) * 2654435761u) {
        // The alternatives get the values 0, 1 and 2, the same range as number % 3, so each row
        // starts with a valid choice.
        for (int32_t value = 0;
             const String& text : std::array<String, 3>{U"Basic", U"Standard", U"Extended"})
            mode.AddAlternative(text, value++);
        // These two do not take the row in their constructors, so it is added to their handlers
        // here.
        height.Handlers.Append(this);
        tint.Handlers.Append(this);
    }
    // The column is not checked and must lie between 0 and 5.
    Property* GetProperty(int32_t column) override {
        const std::array<Property*, 6> cells{&name, &universe, &address, &height, &mode, &tint};
        return cells[column];
    }
    bool CanEditInSelection(int32_t column) const override { return column != Name; }

    StringProperty name;
    IntProperty universe;
    IPAddressProperty address;
    ExpressionProperty height;
    AlternativesProperty mode;
    ColorProperty tint;
};

class PropertyTableTests : public DesktopTest, protected PropertyTableHandler {
protected:
    struct Frame : Window {
        explicit Frame(PropertyTableHandler* handler) : handler(handler) {}
        // A null table turns into false and so refuses the window. The handler is already set by
        // then, as it comes in through the constructor.
        bool OnCreate(Message&) override {
            table = PropertyTable::Create(*this, handler);
            return table;
        }
        void OnSize(Message&, uint16_t width, uint16_t height) override {
            table->Move(12, 12, width - 24, height - 24);
        }
        PropertyTableHandler* handler;
        PropertyTable* table = nullptr;
    };

    void SetUp() override {
        ASSERT_TRUE(frame->Create({}, U"Patch", 0, 100, 100, 760, 460));
        table = frame->table;
        const PropertyTableColumn columns[] = {{U"Name", 160},    {U"Universe", 80},
                                               {U"Address", 110}, {U"Height", 110},
                                               {U"Mode", 110},    {U"Tint", 90}};
        table->SetColumns(columns, true);
        frame->SetVisible(true);
        ASSERT_TRUE(PumpUntil([&] { return frame->HasFocus(); }));
        table->SetFocus();
    }
    void TearDown() override { frame->DestroyHandle(); }

    // The plain pointers in rows stay valid only as long as the table keeps its rows, so they must
    // not be used once the frame is destroyed.
    void AddRows(int32_t count) {
        table->BeginUpdate();
        for (int32_t number = 1; number <= count; ++number) {
            rows.push_back(new FixtureRow(number));
            table->AddRow(std::unique_ptr<PropertyTableRow>(rows.back()));
        }
        table->EndUpdate();
    }
    // Takes the row as it is shown, not the index in rows; after sorting the two differ. The
    // position is read at once, so the text is out of date when the table scrolls or moves.
    std::string To(int32_t row, int32_t column) {
        const Native::Rect cell = Native::GetCellArea(table->GetHostHandle().Handle, {row, column});
        const Point at =
            table->GetHostHandle().ToScreen({cell.x + cell.width / 2, cell.y + cell.height / 2});
        return "mousemove " + std::to_string(at.x) + " " + std::to_string(at.y) + " ";
    }
    // An editor has the focus, which lies in the view and is not the view itself.
    bool WaitForEditor(bool open) {
        return PumpUntil([&] {
            const Native::WindowId list = table->GetHostHandle().Handle;
            return table->HasFocus() && (Native::GetFocus() != list) == open;
        });
    }

    // The edited row already has its value and is skipped. The counter goes up once for each edit,
    // however many rows it reaches. Only the three columns that the tests edit this way are
    // copied.
    void ApplyToSelectedRows(PropertyTable&, PropertyTableRow& edited, int32_t column) override {
        ++applied;
        for (FixtureRow* row : rows) {
            if (!table->IsSelected(*row) || row == &edited)
                continue;
            const auto& from = static_cast<FixtureRow&>(edited);
            if (column == Universe)
                row->universe.SetValue(from.universe.GetValue());
            else if (column == Height)
                row->height.SetValue(from.height.GetValue());
            else if (column == Mode)
                row->mode.SetValue(from.mode.GetValue());
        }
    }
    void SelectionChanged(PropertyTable&) override { ++selectionChanges; }

    Frame* frame = new Frame(this);
    PropertyTable* table = nullptr;
    std::vector<FixtureRow*> rows;
    int applied = 0;
    int selectionChanges = 0;
};

TEST_F(PropertyTableTests, EditsEveryKindWithTheKeyboardAlone) {
    AddRows(30);
    table->SelectRow(*rows[0]);
    ASSERT_TRUE(WaitForEditor(false));
    Do("key Return");
    ASSERT_TRUE(WaitForEditor(true));
    Photograph("table-text");
    Do("type Spot");
    Do("key Return");
    ASSERT_TRUE(PumpUntil([&] { return rows[0]->name.GetValue() == U"Spot"; }));
    ASSERT_TRUE(WaitForEditor(false));

    Do("key Right Return");
    ASSERT_TRUE(WaitForEditor(true));
    // Above the limit of 10000, so the limit is stored.
    Do("type 70000");
    Do("key Return");
    ASSERT_TRUE(PumpUntil([&] { return rows[0]->universe.GetValue() == 10000; }));

    // A wrong address cannot be entered, and leaving it keeps the old one.
    Do("key Right Return");
    ASSERT_TRUE(WaitForEditor(true));
    Do("type 1.2.3");
    Do("key Return");
    Photograph("table-wrong");
    Do("type .4");
    Do("key Return");
    ASSERT_TRUE(PumpUntil([&] { return rows[0]->address.GetValue() == 0x01020304; }));

    Do("key Right Return");
    ASSERT_TRUE(WaitForEditor(true));
    // The field works out expressions with units: 2*3m gives 6.
    Do("type 2*3m");
    Do("key Return");
    ASSERT_TRUE(PumpUntil([&] { return rows[0]->height.GetValue() == 6; }));

    Do("key Right Return");
    ASSERT_TRUE(WaitForEditor(true));
    Photograph("table-choice");
    // Fixture 1 starts with 1 % 3 = 1, and one step down makes it 2.
    Do("key Down Return");
    ASSERT_TRUE(PumpUntil([&] { return rows[0]->mode.GetValue() == 2; }));
    ASSERT_TRUE(WaitForEditor(false));

    // The dialog runs a loop of its own, so the user is another thread.
    std::thread user([&] {
        Do("key Right Return");
        Run("xdotool search --sync --onlyvisible --name Color windowfocus --sync");
        Photograph("table-colour");
        Do("key alt+h");
        Do("type '#102030'");
        Do("key Return");
    });
    // The mask drops the top byte, since only the three colour bytes were typed.
    ASSERT_TRUE(PumpUntil([&] { return (rows[0]->tint.GetValue() & 0xFFFFFF) == 0x102030; }));
    user.join();
    ASSERT_TRUE(WaitForEditor(false));
    // Only one row was selected throughout, so no edit went through ApplyToSelectedRows.
    EXPECT_EQ(applied, 0);
}

TEST_F(PropertyTableTests, OpensListsWithTheMouse) {
    AddRows(30);
    // With no alternatives left, the double click below has no list to open.
    rows[6]->mode.Alternatives.clear();
    Do(To(6, Mode) + "click --repeat 2 --delay 30 1");
    Settle();
    EXPECT_EQ(Native::GetFocus(), table->GetHostHandle().Handle);  // nothing to choose from

    Do(To(4, Mode) + "click --repeat 2 --delay 30 1");
    ASSERT_TRUE(WaitForEditor(true));
    // The release of the second click chooses nothing.
    const Native::Rect cell = Native::GetCellArea(table->GetHostHandle().Handle, {4, Mode});
    // Fixture 5 starts with 5 % 3 = 2, and a click just over one cell higher must choose the entry
    // before it, 1. The two dashes keep the negative number from being read as an option.
    Do("mousemove_relative -- 0 -" + std::to_string(cell.height + 4) + " click 1");
    ASSERT_TRUE(WaitForEditor(false));
    EXPECT_EQ(rows[4]->mode.GetValue(), 1);
}

TEST_F(PropertyTableTests, ShowsTheCellThatTheKeyboardEdits) {
    AddRows(60);
    table->Move(12, 12, 300, 200);
    const Native::WindowId list = table->GetHostHandle().Handle;
    // Four steps right lead from Name to Mode, and Down from row 1 to row 2. The columns before
    // Mode add up to 460, more than the 300 of the table, so it has to scroll sideways.
    Do(To(1, Name) + "click 1 key Right key Right key Right key Right key Down");
    ASSERT_TRUE(PumpUntil([&] { return Native::GetFocusedRow(list) == 2; }));
    EXPECT_GT(Native::GetSidewaysScroll(list), 0);
    // The wheel moves the view but not the focused row, which now lies above the visible part. The
    // next keys must bring it back before the editor opens.
    Do("click --repeat 5 5");
    ASSERT_TRUE(PumpUntil([&] { return Native::GetRowArea(list, 2).y < 0; }));
    Do("key Left key Return");
    ASSERT_TRUE(WaitForEditor(true));
    EXPECT_EQ(table->CurrentColumn, Height);
    const Native::Rect editor = Native::GetWindowRect(Native::GetFocus());
    const Size client = table->GetHostHandle().GetClientSize();
    EXPECT_TRUE(editor.x >= 0 && editor.x + editor.width <= client.width);
    EXPECT_TRUE(editor.y >= 0 && editor.y + editor.height <= client.height);
}

TEST_F(PropertyTableTests, EditsAllSelectedRowsUnlessTheUserGivesUp) {
    AddRows(30);
    const auto universes = [&] {
        std::vector<int32_t> numbers;
        for (int row = 0; row < 5; ++row)
            numbers.push_back(rows[row]->universe.GetValue());
        return numbers;
    };
    // Selects the shown rows 1 to 3, which are fixtures 2 to 4 as nothing is sorted yet. Their
    // universes 9998, 9997 and 9996 become 7, while the rows on either side keep 9999 and 9995.
    Do(To(1, Universe) + "click 1 keydown shift " + To(3, Universe) + "click 1 keyup shift");
    ASSERT_TRUE(PumpUntil([&] { return table->GetSelectedRowCount() == 3; }));
    ASSERT_TRUE(WaitForEditor(false));
    Photograph("table-selection");
    Do("key Return");
    ASSERT_TRUE(WaitForEditor(true));
    Do("type 7");
    Do("key Return");
    ASSERT_TRUE(PumpUntil([&] { return applied == 1; }));
    EXPECT_EQ(universes(), (std::vector<int32_t>{9999, 7, 7, 7, 9995}));

    // Esc changes none, and neither does leaving a field or list as it was.
    ASSERT_TRUE(WaitForEditor(false));
    Do("key Return");
    ASSERT_TRUE(WaitForEditor(true));
    Do("type 9");
    Do("key Escape");
    ASSERT_TRUE(WaitForEditor(false));
    Do("key Right Right Return");
    ASSERT_TRUE(WaitForEditor(true));
    Do(To(3, Name) + "click 1");
    ASSERT_TRUE(PumpUntil([&] { return table->GetSelectedRowCount() == 1; }));
    // Fixture 4 starts with 4.123456 + 4 % 7. The comparison is exact, so it would fail if leaving
    // the field stored a rounded text.
    EXPECT_EQ(rows[3]->height.GetValue(), 4.123456f + 4);
    Do("keydown shift " + To(1, Mode) + "click 1 keyup shift");
    ASSERT_TRUE(PumpUntil([&] { return table->GetSelectedRowCount() == 3; }));
    Do("key Return");
    ASSERT_TRUE(WaitForEditor(true));
    Do("key Down Escape");
    ASSERT_TRUE(WaitForEditor(false));
    // Fixture 2 starts with 2 % 3 = 2, and Escape must drop the step made in the list.
    EXPECT_EQ(rows[1]->mode.GetValue(), 2);
    EXPECT_EQ(applied, 1);
    EXPECT_EQ(universes(), (std::vector<int32_t>{9999, 7, 7, 7, 9995}));

    // The names of several fixtures are not edited at once.
    Do("key Left Left Left Left Return");
    ASSERT_TRUE(PumpUntil([&] { return table->CurrentColumn == Name; }));
    Settle();
    EXPECT_EQ(Native::GetFocus(), table->GetHostHandle().Handle);
}

TEST_F(PropertyTableTests, SortsTenThousandRowsAndKeepsThemSorted) {
    AddRows(10000);
    table->SelectRow(*rows[0]);
    Do(To(0, Universe) + "mousemove_relative -- 0 -20 click 1");  // the title above
    ASSERT_TRUE(PumpUntil([&] { return table->SortColumn == Universe; }));
    EXPECT_EQ(rows[9999]->Index, 0);  // its universe 0 stands first
    EXPECT_EQ(rows[0]->Index, 9999);
    // The selection belongs to the row and not to its place, so it has moved from the first line
    // to the last.
    EXPECT_EQ(table->GetFirstSelectedRow(), rows[0]);
    table->SelectRow(*rows[9999]);

    Do(To(1, Universe) + "click --repeat 2 --delay 30 1");
    ASSERT_TRUE(WaitForEditor(true));
    Do("type 5000");
    Do("key Return");
    // The second line was fixture 9999 with universe 1. With 5000 it has 4999 rows before it:
    // fixture 10000 and those with 2 to 4999.
    ASSERT_TRUE(PumpUntil([&] { return rows[9998]->Index == 4999; }));
    Photograph("table-sorted");

    // Rows do not move below an open editor.
    Do("key Return");
    ASSERT_TRUE(WaitForEditor(true));
    rows[9997]->universe.SetValue(6000);
    Settle();
    EXPECT_EQ(rows[9997]->Index, 1);
    Do("key Escape");
    // Now 5999 rows come before it: fixture 10000, those with 3 to 5999, and the one just set to
    // 5000.
    ASSERT_TRUE(PumpUntil([&] { return rows[9997]->Index == 5999; }));

    // All of them in one go.
    selectionChanges = 0;
    Do("key ctrl+a");
    ASSERT_TRUE(PumpUntil([&] { return selectionChanges > 0; }));
    EXPECT_EQ(table->GetSelectedRowCount(), 10000);
    EXPECT_EQ(selectionChanges, 1);
}

}  // namespace
