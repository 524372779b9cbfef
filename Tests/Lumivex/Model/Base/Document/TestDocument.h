#pragma once

#include <memory>
#include <string>

#include "Core/Types/String.h"
#include "Model/Base/Document/Document.h"
#include "Model/Base/Document/DocumentNodeList.h"
#include "Model/Base/Document/DocumentNodeProperty.h"
#include "Model/Base/Document/DocumentNodeReferenceProperty.h"
#include "Model/Base/Document/DocumentProperty.h"

namespace Model::Base {

// A node with one property of each kind.
class Item : public DocumentNode {
public:
    static constexpr NodeType nodeType = NodeType::Static;

    explicit Item(Document* document) : DocumentNode(document, nodeType) {}

    DocumentProperty<int32_t> Number{this, 0x080001};
    DocumentProperty<Core::Types::String> Name{this, 0x080002, U"new"};
    DocumentNodeList<Item> Items{this, 0x080003};
    DocumentNodeProperty<Item> Child{this, 0x080004};
    DocumentNodeReferenceProperty<Item> Friend{this, 0x080005};
};

class TestDocument : public Document {
public:
    TestDocument() { Attach(nullptr, false, false); }
    ~TestDocument() override { GetUndo().Clear(); }

    std::unique_ptr<Item> NewItem(int32_t number = 0) {
        auto item = std::make_unique<Item>(this);
        item->Number.Edit() = number;
        return item;
    }

    DocumentNodeList<Item> Items{this, 0x060001};
};

// The content as text, in a form that fits on a line: 1(2 3)=4 is item 1, which lists 2 and 3 and
// owns 4; an arrow leads to the one that it refers to.
inline std::string Describe(const DocumentNodeList<Item>& items);
inline std::string Describe(const Item& item) {
    std::string text = std::to_string(item.Number);
    if (!item.Items.IsEmpty())
        text += "(" + Describe(item.Items) + ")";
    if (item.Child)
        text += "=" + Describe(*item.Child.Get());
    if (item.Friend)
        text += ">" + std::to_string(item.Friend->Number);
    return text;
}
inline std::string Describe(const DocumentNodeList<Item>& items) {
    std::string text;
    for (const Item* item : items)
        text += (text.empty() ? "" : " ") + Describe(*item);
    return text;
}

}  // namespace Model::Base
