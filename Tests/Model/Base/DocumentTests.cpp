/*
 * Checks that a document undoes and redoes by whole transactions and that a new change drops what
 * could be redone.
 */
#include <gmock/gmock.h>

#include "Model/Base/ProjectVisitor.h"
#include "Model/Base/TestDocument.h"

namespace Model::Base {
namespace {

using AcquireMode = Document::AcquireMode;
using ReleaseMode = Document::ReleaseMode;

class DocumentTest : public testing::Test {
protected:
    std::string Content() { return Describe(document.Items); }
    int32_t UndoCount() { return document.GetUndo().GetUndoCount(); }
    int32_t RedoCount() { return document.GetUndo().GetRedoCount(); }
    void Undo() { document.GetUndo().Undo(); }
    void Redo() { document.GetUndo().Redo(); }
    void Hold(AcquireMode acquire, ReleaseMode release, const std::function<void()>& edit = {}) {
        const DocumentWriteTransactionLock lock(&document, acquire, release);
        if (edit)
            edit();
    }
    Item* Add(int32_t number) { return document.Items.Add(document.NewItem(number)); }

    TestDocument document;
};

TEST_F(DocumentTest, UndoesAndRedoesWholeTransactions) {
    Item* item = Add(1);
    // Three edits under one lock count as one step; an edit without a lock around it, like Add(1),
    // is a step of its own.
    Hold(AcquireMode::Open, ReleaseMode::Commit, [&] {
        item->Number.Set(2, true);
        item->Number.Set(3, true);
        Add(4);
    });
    EXPECT_EQ(Content(), "3 4");
    EXPECT_EQ(UndoCount(), 2);
    Undo();
    EXPECT_EQ(Content(), "1");
    Undo();
    EXPECT_EQ(Content(), "");
    // Nothing is left to undo, so this has no effect and the two redos still restore everything.
    Undo();
    Redo();
    Redo();
    EXPECT_EQ(Content(), "3 4");
    Undo();
    // The item is used after its own adding was undone and redone, so that must bring back the
    // same object.
    item->Number.Set(5, true);
    EXPECT_EQ(RedoCount(), 0);
    Redo();
    EXPECT_EQ(Content(), "5");
}

}  // namespace
}  // namespace Model::Base
