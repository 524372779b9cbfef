/*
 * Checks when document triggers call their handler and when they must stay silent. Handler writes
 * one letter for each call, and TakeCalls returns and empties that string, so each expectation
 * covers only what happened since the last one. Changes made under a write lock wait until the
 * hold ends, which is why many tests edit in an inner block and look at the calls after it.
 */
#include <gtest/gtest.h>

#include <functional>
#include <string>

#include "Core/Types/Ref.h"
#include "Lumivex/Model/Base/Document/TestDocument.h"
#include "Model/Base/Document/DocumentTrigger.h"

namespace Model::Base {
namespace {

class Handler : public DocumentTriggerHandler {
public:
    void Fire(DocumentTrigger&, bool replayed) override {
        calls += replayed ? 'r' : 'c';
        // React is emptied before it runs, because the edit it makes can lead back into Fire and
        // would otherwise repeat without end. The temporary also keeps the function alive while it
        // runs.
        if (react)
            std::exchange(react, {})();
    }

    std::string calls;  // c for a change, r for one that was replayed
    std::function<void()> react;
};

using Trigger = Core::Types::Ref<DocumentTrigger>;

class DocumentTriggerTest : public testing::Test {
protected:
    // These must match the ids that Item gives its Number and Name.
    static constexpr uint32_t number = 0x080001;
    static constexpr uint32_t name = 0x080002;

    Trigger Attach(DocumentTrigger* trigger, DocumentNode& node) {
        trigger->Attach(node);
        return trigger;
    }
    std::string TakeCalls() { return std::exchange(handler.calls, {}); }

    // Declared before the document, so that it is destroyed after it.
    Handler handler;
    TestDocument document;
    Item* item = document.Items.Add(document.NewItem(1));
};

TEST_F(DocumentTriggerTest, FiresOnceWhenTheHoldEnds) {
    const Trigger trigger = Attach(new DocumentNodePropertiesTrigger(handler, {number}), *item);
    {
        const DocumentWriteTransactionLock lock(&document);
        item->Number.Set(2, true);
        item->Number.Set(3, true);
        item->Name.Set(U"other", true);
        EXPECT_EQ(TakeCalls(), "");
    }
    EXPECT_EQ(TakeCalls(), "c");
    document.GetUndo().Undo();
    EXPECT_EQ(TakeCalls(), "r");
    document.AcquireWriteLock(Document::AcquireMode::Open);
    item->Number.Set(4, true);
    // Keeping the transaction open also keeps the news waiting. The next edit is of a property
    // that the trigger does not watch, yet the end of its hold delivers the change to 4.
    document.ReleaseWriteLock(Document::ReleaseMode::KeepOpen);
    EXPECT_EQ(TakeCalls(), "");
    item->Name.Set(U"another edit", true);
    EXPECT_EQ(TakeCalls(), "c");
}

TEST_F(DocumentTriggerTest, HearsOfTypesBelowItsNode) {
    const Trigger trigger = Attach(
        new DocumentPropertiesTrigger(
            handler, {{NodeType::Static, number}, {NodeType::Camera, name}, {NodeType::Any, 257}}),
        document);
    item->Child.Set(document.NewItem(2), false);
    // Name is listed for cameras only and the child is Static, so this stays silent. The recorded
    // Name further down is heard through the entry for any type.
    item->Child->Name.Set(U"not a camera", false);
    EXPECT_EQ(TakeCalls(), "");
    item->Child->Number.Set(3, false);
    EXPECT_EQ(TakeCalls(), "c");
    item->Name.Set(U"recorded", true);
    EXPECT_EQ(TakeCalls(), "c");
}

TEST_F(DocumentTriggerTest, HandlersMayEditDetachAndDestroy) {
    Handler second;
    Trigger first = Attach(new DocumentNodePropertiesTrigger(handler, {number, name}), *item);
    Trigger other = Attach(new DocumentNodePropertiesTrigger(second, {number, name}), *item);
    // The edit changes a watched property from within Fire, so the first handler is called a
    // second time. The second handler, whose turn has not come yet, gets both changes in one call.
    handler.react = [&] { item->Name.Set(U"edited", true); };
    item->Number.Set(2, true);
    EXPECT_EQ(TakeCalls(), "cc");
    EXPECT_EQ(std::exchange(second.calls, {}), "c");  // the edit found it still waiting
    // Destroys both triggers while the first is calling its handler. Only that one call may be
    // counted, since the other trigger is gone before its turn.
    handler.react = [&] {
        other = nullptr;
        first = nullptr;
    };
    item->Number.Set(3, true);
    EXPECT_EQ(TakeCalls() + second.calls, "c");
}

TEST_F(DocumentTriggerTest, LeavingOneNodeKeepsTheNewsOfOthers) {
    Item* const other = document.Items.Add(document.NewItem(2));
    const Trigger trigger = Attach(new DocumentNodePropertiesTrigger(handler, {number}), *item);
    trigger->Attach(*other);
    // The first pass leaves the item that did not change, so the news of the other must still
    // arrive. The second pass leaves the other one, and no call is due.
    for (const auto& [left, calls] : {std::pair(item, "c"), std::pair(other, "")}) {
        {
            const DocumentWriteTransactionLock lock(&document);
            other->Number.Set(3, true);
            trigger->Detach(*left);
        }
        EXPECT_EQ(TakeCalls(), calls);
    }
}

TEST_F(DocumentTriggerTest, HearsOfAttachmentAtOnceAndOfNothingAfterTheNodeIsGone) {
    const Trigger trigger = Attach(
        new DocumentNodePropertiesTrigger(handler, {DocumentNode::attachmentChanged, number}),
        *item);
    Trigger late;
    {
        const DocumentWriteTransactionLock lock(&document);
        document.Items.RemoveAt(0);
        // The write lock is still held here: a change of attachment does not wait for the hold to
        // end as property changes do.
        EXPECT_EQ(TakeCalls(), "c");
        document.GetUndo().Clear();
        document.Items.AddWithoutUndo(document.NewItem());
        late = Attach(new DocumentNodePropertiesTrigger(handler, {number}), *document.Items[0]);
        // This news is still waiting when its node is deleted on the next line, and it must vanish
        // with the node instead of being delivered at the end of the hold.
        document.Items[0]->Number.Set(1, false);
        document.Items.DeleteAt(0);
    }
    EXPECT_EQ(TakeCalls(), "");
}

}  // namespace
}  // namespace Model::Base
