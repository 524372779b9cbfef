/*
 * Runs long random sequences of edits, undos, redos, rollbacks and drags on a document and
 * compares it with a model of its history. The model is a list of content texts indexed by the
 * number of transactions that can be undone, with a position that follows the document. Each step
 * edits through Hold or replays history, then either stores the new text with Remember or checks
 * the old one with Expect. At the end everything is undone, back to the content that the
 * constructor made.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <random>
#include <string>
#include <vector>

#include "Lumivex/Model/Base/Document/TestDocument.h"

namespace Model::Base {
namespace {

using AcquireMode = Document::AcquireMode;
using ReleaseMode = Document::ReleaseMode;

// Edits a document at random, and knows what it must contain at each point of its history.
class RandomEditor {
public:
    // Without undo for a part of the edits, only the number of transactions can be known.
    explicit RandomEditor(uint32_t seed, bool allRecorded = true)
        : random(seed), allRecorded(allRecorded) {
        // All the first edits share one hold, and their history is then cleared. Entry 0 is
        // therefore this filled document and not an empty one.
        const DocumentWriteTransactionLock lock(&document);
        for (int i = 0; i < 100; ++i)
            Edit();
        document.GetUndo().Clear();
        contents = {GetContent()};
    }

    void Step() {
        switch (Random(10)) {
            case 0:
            case 1:
            case 2:
                return Commit(AcquireMode::Open);
            case 3:
                return Commit(AcquireMode::Reopen);
            case 4:
                return RollBack(AcquireMode::Open);
            case 5:
                return RollBack(AcquireMode::Reopen);
            case 6:
            case 7:
                // At position 0 the expected position stays 0, so an undo without history must
                // change nothing.
                return Replay(&DocumentUndo::Undo, position > 0 ? position - 1 : 0);
            case 8:
                // The redo count is read before the replay runs. Without anything to redo the
                // position must stay as it is.
                return Replay(&DocumentUndo::Redo,
                              position + (document.GetUndo().GetRedoCount() > 0));
            default:
                return Drag();
        }
    }
    void UndoAll() {
        while (position > 0)
            Replay(&DocumentUndo::Undo, position - 1);
    }
    uint64_t GetChangeCount() const { return changes; }

private:
    // The argument must not be 0, so callers test for an empty list first or add 1 to the count.
    uint32_t Random(uint32_t below) { return static_cast<uint32_t>(random() % below); }
    std::string GetContent() { return Describe(document.Items); }

    // Goes down one level with a chance of one half each time. From an item with a list it takes a
    // listed item three times out of four, otherwise the child, and it stops where there is none.
    // An empty document gets a new item first, so the result is not null.
    Item* Pick() {
        if (document.Items.IsEmpty())
            return document.Items.Add(document.NewItem(++made));
        Item* item = document.Items[Random(document.Items.GetCount())];
        while (Random(2)) {
            Item* below = item->Child.Get();
            if (!item->Items.IsEmpty() && Random(4))
                below = item->Items[Random(item->Items.GetCount())];
            if (!below)
                break;
            item = below;
        }
        return item;
    }
    // True also when both are the same node. Move relies on this to keep a node from ending up
    // inside itself.
    static bool Contains(Item* node, Item* other) {
        return node && (node == other || other->IsDescendantOf(node));
    }

    void Edit() {
        // Counts attempts: an edit that finds an empty list or a forbidden move counts too.
        ++changes;
        Item* item = Pick();
        Item* other = Pick();
        DocumentNodeList<Item>& list = Random(2) ? document.Items : item->Items;
        // From 300 characters on, only the first seven cases are drawn, and these create no items,
        // which keeps the content and the time to describe it bounded. The text is the one last
        // remembered, not that of the current moment.
        const bool grow = contents.empty() || contents[position].size() < 300;
        const bool recorded = allRecorded || Random(2);
        switch (Random(grow ? 10 : 7)) {
            case 0:
                return item->Number.Set(++made, recorded);
            case 1:
                return item->Name.Set(Random(2) ? other->Name : Core::Types::String(), recorded);
            case 2:
                return item->Friend.Set(Random(3) ? other : nullptr, recorded);
            case 3:
                return item->RedirectReferences(other);
            case 4:
                return item->Child.Clear(recorded);
            case 5:
                if (!recorded && !Random(20))
                    return item->Items.Clear();
                if (!list.IsEmpty())
                    (list.*(recorded ? &DocumentNodeListBase::RemoveAt
                                     : &DocumentNodeListBase::DeleteAt))(Random(list.GetCount()));
                return;
            case 6:
                return Move(item, other);
            case 7:
                item->Child.Set(document.NewItem(++made), recorded);
                return;
            case 8:
                if (!recorded) {
                    list.AddWithoutUndo(document.NewItem(++made));
                    return;
                }
                // A recorded edit has no use for AddWithoutUndo and inserts at a random place
                // instead.
                [[fallthrough]];
            default:
                list.InsertAt(document.NewItem(++made), Random(list.GetCount() + 1));
        }
    }
    void Move(Item* item, Item* other) {
        // One more than the last index is allowed and stands for the exchange of children. With 3
        // listed items, 0 to 2 move an item and 3 exchanges; an empty list leads straight to the
        // exchange.
        const uint32_t index = Random(item->Items.GetCount() + 1);
        if (index < item->Items.GetCount()) {
            if (!Contains(item->Items[index], other))
                item->Items.MoveTo(index, other->Items, Random(4));
        } else if (!Contains(item->Child.Get(), other) && !Contains(other->Child.Get(), item)) {
            item->Child.Exchange(other->Child);
        }
    }
    void Hold(AcquireMode acquire, ReleaseMode release) {
        const DocumentWriteTransactionLock lock(&document, acquire, release);
        // May be 0, so empty transactions are tried as well.
        for (uint32_t left = Random(4); left > 0; --left)
            Edit();
    }

    void Commit(AcquireMode mode) {
        Hold(mode, ReleaseMode::Commit);
        Remember();
    }
    // The content is new unless nothing was recorded.
    void Remember() {
        const auto count = static_cast<size_t>(document.GetUndo().GetUndoCount());
        std::string content = GetContent();
        if (count != position || content != contents[position]) {
            // Entries past the new count belonged to redo steps that are now replaced. If the
            // count goes from 2 to 3, entries 0 to 2 stay and the new text becomes entry 3; if a
            // reopened transaction changed, its own entry is overwritten.
            contents.resize(count);
            contents.push_back(std::move(content));
            position = count;
        }
    }
    void RollBack(AcquireMode mode) {
        // Reopening takes in the newest transaction, so the rollback removes that one too and ends
        // one step earlier. Without history there is nothing to take in.
        if (mode == AcquireMode::Reopen && position > 0)
            --position;
        Hold(mode, ReleaseMode::RollBack);
        Expect(position);
    }
    void Replay(void (DocumentUndo::*replay)(), size_t expected) {
        ++changes;
        (document.GetUndo().*replay)();
        position = expected;
        Expect(expected);
    }
    // Others edit, take back and try to undo while it lasts.
    void Drag() {
        Hold(AcquireMode::Open, ReleaseMode::KeepOpen);
        for (uint32_t left = Random(5); left > 0; --left) {
            Hold(AcquireMode::Reopen, ReleaseMode::KeepOpen);
            if (!Random(3))
                Hold(AcquireMode::Open, Random(2) ? ReleaseMode::Commit : ReleaseMode::RollBack);
            // Neither call may touch the open drag. A slip would show in the texts when later
            // steps go back through the history.
            document.GetUndo().Undo();
            document.GetUndo().Redo();
        }
        Hold(AcquireMode::Reopen, Random(2) ? ReleaseMode::Commit : ReleaseMode::RollBack);
        // Even after a rollback the count cannot be foretold, because transactions committed by
        // others during the drag may remain. The result is therefore stored and not checked.
        Remember();
    }
    void Expect(size_t count) {
        // A failed assertion leaves only this function; the loop in the free Edit function sees
        // the failure and stops stepping.
        ASSERT_EQ(document.GetUndo().GetUndoCount(), count);
        if (allRecorded) {
            ASSERT_EQ(GetContent(), contents[count]);
        } else {
            // Unrecorded edits make Remember cut off entries that a redo can still reach, so the
            // list may have to grow again here.
            contents.resize(std::max(contents.size(), count + 1));
            contents[count] = GetContent();
        }
    }

    std::mt19937 random;
    const bool allRecorded;
    TestDocument document;
    int32_t made = 0;
    uint64_t changes = 0;
    std::vector<std::string> contents;  // by the number of transactions that can be undone
    size_t position = 0;
};

void Edit(RandomEditor& editor, uint64_t changes) {
    while (editor.GetChangeCount() < changes && !testing::Test::HasFailure())
        editor.Step();
    editor.UndoAll();
}

TEST(RandomEditTest, AMillionChangesCanBeTakenBack) {
#ifdef __SANITIZE_THREAD__
    constexpr uint64_t changes = 10'000;  // one thread alone has nothing for it
#else
    constexpr uint64_t changes = 1'000'000;
#endif
    // The fixed seed makes a failing sequence repeatable.
    RandomEditor editor(1);
    Edit(editor, changes);
}

TEST(RandomEditTest, EditsWithoutUndoLeaveTheHistorySound) {
    RandomEditor editor(2, false);
    Edit(editor, 100'000);
}

}  // namespace
}  // namespace Model::Base
