#include "Core/Windows/Controls/ComboBox.h"

#include <algorithm>

#include "Core/Windows/SubClassWindow.h"
#include "Platform/Windowing/Controls.h"

namespace Core::Windows::Controls {

using Native::MessageType;
using Native::Notice;

ComboBox* ComboBox::Create(WindowHandle parent, ComboBoxHandler* handler, bool sorted) {
    auto* box = new ComboBox(handler, sorted);
    if (!box->Window::Create(parent, {}, WindowFlags::Child | WindowFlags::Borderless))
        return nullptr;
    auto* combo = new SubClassWindow;
    if (!combo->Create(*box, {.kind = Native::ControlKind::ComboBox, .tabStop = true})) {
        box->DestroyHandle();
        return nullptr;
    }
    box->combo = *combo;
    return box;
}

void ComboBox::AddItem(std::unique_ptr<ComboBoxItem> item) {
    uint32_t index = items.GetCount();
    if (sorted) {
        const auto follows = [&](const ComboBoxItem* other) {
            return other->Text.CompareNatural(item->Text) > 0;
        };
        index = uint32_t(
            std::distance(items.begin(), std::find_if(items.begin(), items.end(), follows)));
    }
    if (Native::InsertItem(combo.Handle, int32_t(index), item->Text.View()) < 0)
        return;
    ComboBoxItem* added = item.get();
    items.InsertAt(index, added, std::move(item));
    for (; index < items.GetCount(); ++index)
        items[index]->Index = int32_t(index);
}

ComboBoxItem* ComboBox::GetSelectedItem() const {
    const int32_t index = Native::GetSelectedItem(combo.Handle);
    return index < 0 ? nullptr : items[uint32_t(index)];
}

void ComboBox::SelectItem(int32_t index) {
    Native::SelectItem(combo.Handle, index);
}

void ComboBox::OpenList() {
    Native::OpenList(combo.Handle);
}

void ComboBox::OnFocusChanged(Message&) {
    if (Native::GetFocus() == Handle)
        combo.SetFocus();
}

void ComboBox::OnSize(Message&, uint16_t width, uint16_t height) {
    combo.Move(0, 0, width, height);
}

// The open list shows all of every text, however narrow the box is.
void ComboBox::FitListWidth() {
    const uint32_t dpi = GetDpi();
    const DrawingContext context(dpi);
    int32_t widest = 0;
    for (const ComboBoxItem* item : items)
        widest = std::max(widest, context.MeasureText(item->Text).width);
    Native::SetListWidth(combo.Handle, widest > 0 ? widest + int32_t(dpi + 12) / 24 : 0);
}

int64_t ComboBox::DefaultProc(const Native::Message& message) {
    if (message.type != MessageType::Notice || message.source != combo.Handle)
        return Window::DefaultProc(message);
    const bool closed = message.notice == Notice::ListClosed;
    if (message.notice == Notice::ListOpened) {
        FitListWidth();
    } else if (handler) {
        PostCall([this, closed, chosen = message.value != 0] {
            const Native::WindowId box = Handle;
            handler->SelectionChanged(*this);
            if (closed && Native::Exists(box))
                handler->DropDownClosed(*this, chosen);
        });
    }
    return 0;
}

}  // namespace Core::Windows::Controls
