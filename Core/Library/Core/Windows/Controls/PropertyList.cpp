#include "Core/Windows/Controls/PropertyList.h"

#include <algorithm>
#include <utility>

#include "Platform/Windowing/Controls.h"

namespace Core::Windows::Controls {

using Native::Key;
using Native::MessageType;
using Native::Notice;
using Native::SystemColour;
using Types::Property;
using Types::String;

// A caption, or a property with its name.
class PropertyList::ListItem : public Destructable, public Types::PropertyHandler {
public:
    ListItem(PropertyList& list, String caption) : Caption(std::move(caption)), list(list) {}
    ListItem(PropertyList& list, Property& shown) : Shown(&shown), list(list) {
        shown.Handlers.Append(this);
    }
    ~ListItem() override {
        if (Shown)
            Shown->Handlers.Remove(this);
    }

    void OnPropertyChanged(Property&) override { list.RepaintAll(); }
    void OnPropertyEdited(Property&) override { list.RepaintAll(); }

    const String Caption;
    Property* const Shown = nullptr;
    std::unique_ptr<Property> Owned;

private:
    PropertyList& list;
};

class PropertyList::ListBox : public SubClassWindow {
public:
    explicit ListBox(PropertyList& list) : list(list) {}

    int64_t SubclassProc(const Native::Message& message) override {
        if (message.type == MessageType::ClaimKey && message.key == Key::Enter)
            return 1;
        if (message.type == MessageType::KeyDown && message.key == Key::Enter) {
            if (!message.repeated)
                list.BeginEditSelected();
            return 0;
        }
        if (message.type == MessageType::Scroll)
            list.CloseEditor();
        else if (message.type == MessageType::FocusGained)
            list.SelectFirstProperty();
        return SubClassWindow::SubclassProc(message);
    }

private:
    PropertyList& list;
};

PropertyList::~PropertyList() = default;

PropertyList* PropertyList::Create(WindowHandle parent, PropertyListHandler* handler) {
    auto* list = new PropertyList(handler);
    return list->Window::Create(parent, {}, WindowFlags::Child | WindowFlags::Borderless) ? list
                                                                                          : nullptr;
}

bool PropertyList::OnCreate(Message&) {
    auto* box = new ListBox(*this);
    if (!box->Create(*this,
                     {.kind = Native::ControlKind::RowList, .sunken = true, .tabStop = true}))
        return false;
    list = *box;
    UpdateItemHeight();
    return true;
}

void PropertyList::UpdateItemHeight() {
    Native::SetRowHeight(list.Handle, Native::GetTextHeight(DpiFont::Get(GetDpi(), false)) + 4);
    RepaintAll();
}

void PropertyList::RepaintAll() {
    extentsDirty = true;
    list.Invalidate();
}

void PropertyList::AddItem(std::unique_ptr<ListItem> item) {
    Native::AddRow(list.Handle, items.Add(std::move(item)));
    RepaintAll();
}

void PropertyList::AddCaption(String text) {
    AddItem(std::make_unique<ListItem>(*this, std::move(text)));
}

void PropertyList::AddProperty(Property& property) {
    AddItem(std::make_unique<ListItem>(*this, property));
}

void PropertyList::AddProperty(std::unique_ptr<Property> property) {
    auto item = std::make_unique<ListItem>(*this, *property);
    item->Owned = std::move(property);
    AddItem(std::move(item));
}

void PropertyList::UpdateHorizontalExtent() {
    extentsDirty = false;
    const DrawingContext context(GetDpi());
    int32_t names = 0;
    int32_t values = 0;
    for (const ListItem* item : items) {
        names = std::max(
            names, context.MeasureText(item->Shown ? item->Shown->Name : item->Caption).width);
        if (item->Shown)
            values = std::max(values, MeasureValue(context, *item->Shown));
    }
    const int32_t gap = context.MeasureText(U"   ").width;
    nameWidth = names + gap + 1;
    valueWidth = values + 4;
    Native::SetColumnWidth(list.Handle, 0, nameWidth + valueWidth);
}

PropertyList::ListItem* PropertyList::GetItem(int32_t row) const {
    return static_cast<ListItem*>(Native::GetRowItem(list.Handle, row));
}

void PropertyList::DrawItem(const ListItem& item, DrawingContext& context, Native::Rect line,
                            bool selected, bool focused) {
    Native::Painter& painter = context.Painter;
    const Native::Colour face = Native::GetSystemColour(SystemColour::ButtonFace);
    const Native::Colour text = Native::GetSystemColour(SystemColour::ButtonText);
    const Native::Rect name{line.x, line.y, nameWidth - 1, line.height - 1};
    const int32_t bottom = line.y + line.height - 2;
    painter.textColour = text;
    if (!item.Shown) {
        painter.Fill(line, face);
        if (selected)
            painter.DrawFocusFrame(name);
        context.DrawText(item.Caption, {line.x + 2, line.y + 1, line.x + line.width, bottom, true},
                         DrawingContext::Left, DrawingContext::OneLine);
        return;
    }

    painter.Fill(line, Native::GetSystemColour(SystemColour::Window));
    if (selected)
        painter.Fill(name, focused ? Native::GetSystemColour(SystemColour::Highlight) : face);
    if (selected && focused)
        painter.textColour = Native::GetSystemColour(SystemColour::HighlightText);
    context.DrawText(item.Shown->Name, {name.x + 2, name.y + 1, name.x + name.width, bottom, true},
                     DrawingContext::Left, DrawingContext::OneLine);
    painter.textColour =
        ReadOnly || item.Shown->ReadOnly ? Native::GetSystemColour(SystemColour::GrayText) : text;
    // A value may use what is left of the line.
    DrawValue(context, *item.Shown,
              {line.x + nameWidth + 2, line.y + 1, line.x + line.width - 2, bottom, true});
    painter.Fill({line.x + nameWidth - 1, line.y, 1, line.height}, face);
    painter.Fill({line.x, line.y + line.height - 1, line.width, 1}, face);
}

void PropertyList::BeginEditSelected() {
    const int32_t row = Native::GetFocusedRow(list.Handle);
    const ListItem* item = GetItem(row);
    if (ReadOnly || !item || !item->Shown || item->Shown->ReadOnly ||
        !Native::IsRowSelected(list.Handle, row))
        return;
    if (extentsDirty)
        UpdateHorizontalExtent();
    Native::ScrollToRow(list.Handle, row);
    Native::Rect line = Native::GetRowArea(list.Handle, row);
    if (const int32_t beyond = line.x + line.width - list.GetClientSize().width; beyond > 0) {
        Native::ScrollSideways(list.Handle, std::min(beyond, line.x + nameWidth));
        line = Native::GetRowArea(list.Handle, row);
    }
    BeginEdit(*item->Shown, Rect::FromNative({line.x + nameWidth, line.y, line.width - nameWidth,
                                              line.height - 1}));
}

void PropertyList::OnEditEnded(bool) {
    RepaintAll();
}

// Somewhere to start from for the keyboard. What is in sight stays: a click may bring the focus.
void PropertyList::SelectFirstProperty() {
    if (Native::GetSelectedRowCount(list.Handle) > 0)
        return;
    int32_t row = std::max(Native::FindCell(list.Handle, {}).row, 0);
    while (GetItem(row) && !GetItem(row)->Shown)
        ++row;
    if (!GetItem(row))
        return;
    Native::SelectRow(list.Handle, row, true);
    Native::FocusRow(list.Handle, row);
}

int64_t PropertyList::DefaultProc(const Native::Message& message) {
    if (message.type == MessageType::DrawRow) {
        if (extentsDirty)
            UpdateHorizontalExtent();
        DrawingContext context(GetDpi(), DrawingContext::Normal, *message.painter);
        DrawItem(*static_cast<ListItem*>(message.item), context, message.area, message.selected,
                 message.focused);
    } else if (message.type == MessageType::DpiChanging) {
        UpdateItemHeight();
    } else if (message.type != MessageType::Notice) {
        return Window::DefaultProc(message);
    } else if (message.notice == Notice::RowDoubleClicked) {
        BeginEditSelected();
    } else if (message.notice == Notice::RowSelected && handler) {
        handler->SelectionChanged(*this, static_cast<ListItem*>(message.item)->Shown);
    }
    return 0;
}

}  // namespace Core::Windows::Controls
