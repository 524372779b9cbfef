/*
 * Builds small trees of Item nodes in a TestDocument, changes them and checks messages, references
 * and undo. Watchers append what they hear to one shared log, so a test compares the order of the
 * messages as well as their content. Describe turns a tree into text, where parentheses hold the
 * Items of a node, = stands before its Child and > before the number of its Friend. Changes made
 * under one DocumentWriteTransactionLock are undone together.
 */
#include <gtest/gtest.h>

#include <cstdio>
#include <string>
#include <vector>

#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/Ref.h"
#include "Lumivex/Model/Base/Document/TestDocument.h"
#include "Model/Base/Document/DocumentNodeExtension.h"

namespace Model::Base {
namespace {

// Writes down what it hears, as "watched < changed id flags".
class Watcher : public DocumentNodeExtension {
public:
    // 1 is the number under which FindExtension finds a watcher.
    Watcher(std::string& log, const char* name) : DocumentNodeExtension(1), log(log), name(name) {}

    void OnNodeRemoved(DocumentNode&) override { log += std::string(name) + " removed; "; }
    void OnPropertyChanged(DocumentNode& node, PropertyChange change) override {
        Write("=", node, change);
    }
    void OnChildPropertyChanged(DocumentNode& child, PropertyChange change) override {
        Write("<", child, change);
    }
    void OnReferencedNodeChanged(DocumentNode& node, PropertyChange change) override {
        Write(">", node, change);
    }

private:
    // The route tells how the news came: = from the watched node itself, < from a node below it
    // and > from a node it refers to. A recorded change with id 0x80001 on the watched node child,
    // now numbered 4, reads "child=4 80001 recorded; ".
    void Write(const char* route, DocumentNode& changed, PropertyChange change) {
        char id[16];
        std::snprintf(id, sizeof id, " %x", change.id);
        // The document is no Item, so the cast gives null and the log names it in words.
        const auto* item = dynamic_cast<const Item*>(&changed);
        log += name + std::string(route) + (item ? std::to_string(item->Number) : "document") + id +
               (change.recorded ? " recorded" : "") + (change.replayed ? " replayed" : "") + "; ";
    }

    std::string& log;
    const char* const name;
};

class DocumentNodeTest : public testing::Test {
protected:
    std::string Content() { return Describe(document.Items); }
    void Watch(DocumentNode* node, const char* name) {
        // The vector owns the watchers and the nodes get references. These stay valid as the
        // vector grows, since only the pointers move.
        watchers.push_back(std::make_unique<Watcher>(log, name));
        node->AddExtension(*watchers.back());
    }
    // Empties the log as well, so the next check sees only what came since.
    std::string TakeLog() { return std::exchange(log, {}); }

    // Members are destroyed in reverse order, so the log and the watchers outlive the document,
    // whose nodes may still send messages as it goes.
    std::string log;
    std::vector<std::unique_ptr<Watcher>> watchers;
    TestDocument document;
    DocumentUndo& undo = document.GetUndo();
};

TEST_F(DocumentNodeTest, NewsGoToExtensionsReferrersAndParents) {
    Item* parent = document.Items.Add(document.NewItem(1));
    Item* child = parent->Child.Set(document.NewItem(2), true);
    Item* other = document.Items.Add(document.NewItem(3));
    other->Friend.Set(child, true);
    Watch(&document, "root");
    Watch(parent, "parent");
    Watch(child, "child");
    Watch(other, "other");
    EXPECT_EQ(child->FindExtension(1), watchers[2].get());
    EXPECT_EQ(child->FindExtension(2), nullptr);

    // The order is part of the check: the node's own watcher first, then the referrer, then the
    // parents up to the root.
    child->Number.Set(4, true);
    EXPECT_EQ(TakeLog(),
              "child=4 80001 recorded; other>4 80001 recorded; parent<4 80001 recorded; "
              "root<4 80001 recorded; root=document 101; ");
    undo.Undo();
    EXPECT_EQ(TakeLog(),
              "child=2 80001 replayed; other>2 80001 replayed; parent<2 80001 replayed; "
              "root<2 80001 replayed; root=document 101 replayed; ");
    // Without recording, the parent's own message carries no flag. The reference from other is
    // dropped before the child is reported as removed, and the parent hears of its changed
    // property last.
    parent->Child.Clear(false);
    EXPECT_EQ(TakeLog(),
              "other>2 1 replayed; parent<2 1 replayed; root<2 1 replayed; "
              "other=3 80005 replayed; root<3 80005 replayed; "
              "child removed; parent=1 80004; root<1 80004; ");
}

TEST_F(DocumentNodeTest, RemovedNodesComeBackInTheirPlaceWithAllReferences) {
    for (int i = 1; i <= 4; ++i)
        document.Items.Add(document.NewItem(i));
    Item* second = document.Items[1];
    Item* inner = second->Items.Add(document.NewItem(20));
    document.Items[0]->Friend.Set(second, true);
    document.Items[3]->Friend.Set(inner, true);
    const std::string before = Content();
    // Removing item 2 also clears the references to it and to its inner item 20, so neither 1 nor
    // 4 shows a friend.
    document.Items.RemoveAt(1);
    EXPECT_EQ(Content(), "1 3 4");
    // The pointer is still valid here because the undo step keeps the removed nodes.
    EXPECT_FALSE(inner->IsAttached());
    undo.Undo();
    EXPECT_EQ(Content(), before);
    EXPECT_EQ(before, "1>2 2(20) 3 4>20");
    EXPECT_TRUE(inner->IsAttached() && inner->IsDescendantOf(&document));
    // Undo brings back the same object under its old identifier, not a copy.
    EXPECT_EQ(document.FindNode(inner->Identifier), inner);
}

TEST_F(DocumentNodeTest, MovedNodesStayAttachedAndReferred) {
    Item* group = document.Items.Add(document.NewItem(1));
    Item* moved = document.Items.Add(document.NewItem(2));
    Item* host = document.Items.Add(document.NewItem(3));
    host->Child.Set(document.NewItem(4), true);
    host->Friend.Set(moved, true);
    group->Friend.Set(host->Child.Get(), true);
    Watch(moved, "moved");
    {
        const DocumentWriteTransactionLock lock(&document);
        // The steps depend on each other: 2 moves into 1, then 1 and 3 swap children, so 4 belongs
        // to 1 before 3 is removed. At the end 5 is added and 1 goes behind it.
        document.Items.MoveTo(1, group->Items);
        host->Child.Exchange(group->Child);
        document.Items.RemoveAt(1);  // the step that keeps the host has nothing of its child
        document.Items.Add(document.NewItem(5));
        document.Items.MoveTo(0, document.Items);
    }
    EXPECT_EQ(Content(), "5 1(2)=4>4");
    EXPECT_EQ(moved->GetParent(), group);
    // An empty log shows that the move was not reported as a removal.
    EXPECT_EQ(log, "");
    undo.Undo();
    EXPECT_EQ(Content(), "1>4 2 3=4>2");
    undo.Clear();
}

// Items made with a null document take the same calls, and clearing the child still drops the
// friend that pointed to it.
TEST_F(DocumentNodeTest, WithoutADocumentNothingIsRecorded) {
    Item item(nullptr);
    item.Number.Set(1, true);
    item.Items.Add(std::make_unique<Item>(nullptr));
    item.Child.Set(std::make_unique<Item>(nullptr), true);
    item.Friend.Set(item.Child.Get(), true);
    item.Items.RemoveAt(0);
    EXPECT_EQ(Describe(item), "1=0>0");
    item.Child.Clear(true);
    EXPECT_EQ(Describe(item), "1");
}

// Counts the living objects in an int of the test, which has to outlive them all.
struct Shared : Core::ReferenceCounted {
    explicit Shared(int& alive) : alive(alive) { ++alive; }
    ~Shared() override { --alive; }
    int& alive;
};

// Values of every size and alignment come back, and objects live as long as a step needs them.
TEST_F(DocumentNodeTest, AnyTypeCanBeAValue) {
    using Core::Types::Composite::Matrix4f;
    struct Values : DocumentNode {
        using DocumentNode::DocumentNode;
        DocumentProperty<bool> Flag{this, 1};
        DocumentProperty<uint16_t> Channel{this, 2, uint16_t{7}};
        DocumentProperty<Matrix4f> Transformation{this, 3};
        DocumentProperty<Core::Types::Ref<Shared>> Object{this, 4};
    };
    int alive = 0;
    Values values(&document, NodeType::Static);
    const Matrix4f moved = Matrix4f::FromTranslation({1, 2, 3});
    {
        const DocumentWriteTransactionLock lock(&document);
        values.Flag.Set(true, true);
        values.Channel.Set(8, true);
        values.Transformation.Set(moved, true);
        // The object is replaced in the same transaction, so afterwards only the undo step still
        // holds it.
        values.Object.Set(new Shared(alive), true);
        values.Object.Set(nullptr, true);
    }
    EXPECT_EQ(alive, 1);
    undo.Undo();
    EXPECT_TRUE(!values.Flag && values.Channel == 7 && values.Transformation.Get() == Matrix4f());
    undo.Redo();
    EXPECT_TRUE(values.Flag && values.Channel == 8 && values.Transformation.Get() == moved);
    // Dropping the steps frees the object. This has to happen while alive still exists, because
    // the destructor writes to it and the undo history outlasts this function.
    undo.Clear();
    EXPECT_EQ(alive, 0);
}

}  // namespace
}  // namespace Model::Base
