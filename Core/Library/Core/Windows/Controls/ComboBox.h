#pragma once

#include <cstdint>
#include <memory>
#include <utility>

#include "Core/Types/Collections/PtrArrayList.h"
#include "Core/Windows/Window.h"

namespace Core::Windows::Controls {

class ComboBox;

// One choice. Owners derive what it stands for, or take GenericComboBoxItem.
class ComboBoxItem : public Destructable {
public:
    explicit ComboBoxItem(Types::String text) : Text(std::move(text)) {}

    const Types::String Text;
    int32_t Index = -1;  // in the list, once added
};

template <typename T>
class GenericComboBoxItem : public ComboBoxItem {
public:
    GenericComboBoxItem(Types::String text, T value)
        : ComboBoxItem(std::move(text)), Value(std::move(value)) {}

    const T Value;
};

// Both calls come once the control is done with the key or click, and may destroy the box.
class ComboBoxHandler {
public:
    // The user has chosen, with the list closed, or has closed the list, with or without a choice.
    virtual void SelectionChanged(ComboBox&) {}
    // After that, when the list was closed. Chosen: by picking an item, be it the same as before.
    virtual void DropDownClosed(ComboBox&, bool /*chosen*/) {}

protected:
    ~ComboBoxHandler() = default;
};

// A list that drops down, to choose one item from.
class ComboBox : public Window {
public:
    // Sorted boxes order their items as people do: 2 before 10. The handler may be null and must
    // outlive the box. Null when the box cannot be created.
    static ComboBox* Create(WindowHandle parent, ComboBoxHandler* handler, bool sorted = false);

    void AddItem(std::unique_ptr<ComboBoxItem> item);
    ComboBoxItem* GetSelectedItem() const;  // null for none
    void SelectItem(int32_t index);         // -1 for none. Tells no handler
    void OpenList();

    void OnFocusChanged(Message& message) override;
    void OnSize(Message& message, uint16_t width, uint16_t height) override;
    int64_t DefaultProc(const Native::Message& message) override;

private:
    ComboBox(ComboBoxHandler* handler, bool sorted) : handler(handler), sorted(sorted) {}
    void FitListWidth();

    ComboBoxHandler* handler;
    bool sorted;
    WindowHandle combo;
    Types::Collections::PtrArrayList<ComboBoxItem> items;  // in the order of the list
};

}  // namespace Core::Windows::Controls
