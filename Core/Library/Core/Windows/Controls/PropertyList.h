#pragma once

#include <cstdint>
#include <memory>

#include "Core/Types/Collections/PtrArrayList.h"
#include "Core/Windows/Controls/PropertyCells.h"

namespace Core::Windows::Controls {

class PropertyList;

class PropertyListHandler {
public:
    // Null for a caption or no line.
    virtual void SelectionChanged(PropertyList& list, Types::Property* property) = 0;

protected:
    ~PropertyListHandler() = default;
};

// A sheet of properties, a line each with name and value, under captions. Values are edited in
// place. Lines are added but never removed; another sheet is another list.
class PropertyList : public PropertyCells {
public:
    // The handler may be null and must outlive the list. Null when it cannot be created.
    static PropertyList* Create(WindowHandle parent, PropertyListHandler* handler);

    void AddCaption(Types::String text);
    void AddProperty(Types::Property& property);  // which must outlive the list
    void AddProperty(std::unique_ptr<Types::Property> property);

    void BeginEditSelected();

    bool ReadOnly = false;  // no line can be edited

    bool OnCreate(Message& message) override;
    int64_t DefaultProc(const Native::Message& message) override;

private:
    class ListBox;
    class ListItem;

    explicit PropertyList(PropertyListHandler* handler) : handler(handler) {}
    ~PropertyList() override;
    void OnEditEnded(bool committed) override;
    void AddItem(std::unique_ptr<ListItem> item);
    void UpdateItemHeight();
    void UpdateHorizontalExtent();
    void RepaintAll();
    void SelectFirstProperty();
    ListItem* GetItem(int32_t row) const;
    void DrawItem(const ListItem& item, DrawingContext& context, Native::Rect line, bool selected,
                  bool focused);

    PropertyListHandler* handler;
    Types::Collections::PtrArrayList<ListItem> items;
    bool extentsDirty = true;  // the columns are measured before the next line is drawn
    int32_t nameWidth = 0;
    int32_t valueWidth = 0;
};

}  // namespace Core::Windows::Controls
