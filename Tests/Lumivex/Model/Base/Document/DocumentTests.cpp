/*
 * Checks how a document groups edits into transactions that can be undone, and when its lock lets
 * a thread write. Edits are made either bare, each as a transaction of its own, or inside Hold,
 * whose modes decide where they are recorded and whether they stay. Results are compared as the
 * text that Describe makes, and UndoAll strings together the texts of the whole history.
 */
#include <gtest/gtest.h>

#include <functional>
#include <string>
#include <thread>

#include "Lumivex/Model/Base/Document/TestDocument.h"

namespace Model::Base {
namespace {

using AcquireMode = Document::AcquireMode;
using ReleaseMode = Document::ReleaseMode;

class DocumentTest : public testing::Test {
protected:
    Item* Add(int32_t number) { return document.Items.Add(document.NewItem(number)); }
    void Hold(AcquireMode acquire, ReleaseMode release, const std::function<void()>& edit) {
        const DocumentWriteTransactionLock lock(&document, acquire, release);
        edit();
    }
    std::string Content() { return Describe(document.Items); }
    // The content after each undo, back to the start.
    std::string UndoAll() {
        // For an item added as 1 and then set to 5 this gives "5 | 1 | ": the last undo empties
        // the document, so nothing follows the last bar.
        std::string contents = Content();
        while (undo.GetUndoCount() > 0) {
            undo.Undo();
            contents += " | " + Content();
        }
        return contents;
    }

    TestDocument document;
    DocumentUndo& undo = document.GetUndo();
};

TEST_F(DocumentTest, UndoesAndRedoesWholeTransactions) {
    Item* item = Add(1);
    Hold(AcquireMode::Open, ReleaseMode::Commit, [&] {
        item->Number.Set(2, true);
        item->Number.Set(3, true);
        Add(4);
    });
    undo.Undo();
    EXPECT_EQ(Content(), "1");
    // An edit that is not recorded must leave the redo history alone, or the Redo below would have
    // nothing to bring back. The recorded Set(5) further down does drop it.
    Hold(AcquireMode::Open, ReleaseMode::Commit, [&] { item->Name.Set(U"unrecorded", false); });
    undo.Redo();
    EXPECT_EQ(Content(), "3 4");
    undo.Undo();
    item->Number.Set(5, true);
    EXPECT_EQ(undo.GetRedoCount(), 0);
    EXPECT_EQ(UndoAll(), "5 | 1 | ");
}

TEST_F(DocumentTest, ADragIsOneTransactionAndLeavesTheEditsOfOthersAlone) {
    for (const bool cancel : {false, true}) {
        undo.Clear();
        document.Items.Clear();
        Item* earlier = Add(1);
        Hold(AcquireMode::Open, ReleaseMode::KeepOpen, [] {});  // pressed, nothing moved yet
        earlier->Name.Set(U"playback", false);
        Hold(AcquireMode::Reopen, ReleaseMode::KeepOpen, [&] { Add(2); });
        // These bare edits come while the drag is still open. The content goes from "1 2" to "3
        // 2", "2" and "4 2".
        earlier->Number.Set(3, true);
        document.Items.RemoveAt(0);
        document.Items.InsertAt(document.NewItem(4), 0);
        // Has no effect while the drag is open: both 4 and 2 are still there afterwards.
        undo.Undo();
        Hold(AcquireMode::Reopen, ReleaseMode::KeepOpen, [&] { Add(5); });
        EXPECT_EQ(Content(), "4 2 5");
        Hold(AcquireMode::Reopen, cancel ? ReleaseMode::RollBack : ReleaseMode::Commit, [] {});
        // Rolling back takes out 2 and 5 only, and the bare edits remain as one step from 4 back
        // to 1. After a commit a single undo takes back the drag and the bare edits together.
        EXPECT_EQ(UndoAll(), cancel ? "4 | 1 | " : "4 2 5 | 1 | ");
    }
}

TEST_F(DocumentTest, ReopeningMergesIntoTheNewestTransaction) {
    Item* item = Add(1);
    item->Number.Set(2, true);
    item->Number.Set(3, true);
    undo.Undo();
    Hold(AcquireMode::Reopen, ReleaseMode::Commit, [&] { Add(4); });
    // An empty hold that reopens must neither add a step nor change the newest one.
    Hold(AcquireMode::Reopen, ReleaseMode::Commit, [] {});
    EXPECT_EQ(UndoAll(), "2 4 | 1 | ");
    undo.Redo();
    undo.Redo();
    // Rolling back a reopened transaction discards what it held before as well: not just 5, but
    // also the step that led from 1 to "2 4".
    Hold(AcquireMode::Reopen, ReleaseMode::RollBack, [&] { Add(5); });
    EXPECT_EQ(UndoAll(), "1 | ");
}

TEST_F(DocumentTest, TryingToWriteNeverWaits) {
    const auto tryFromAnotherThread = [&] {
        bool acquired = false;
        std::thread([&] {
            acquired = document.AcquireWriteLock(AcquireMode::Open, false, true);
            document.ReleaseWriteLock(ReleaseMode::Commit);
        }).join();
        // The result may be read here because join has already waited for the thread.
        return acquired;
    };
    EXPECT_TRUE(tryFromAnotherThread());
    {
        const DocumentReadTransactionLock lock(&document);
        EXPECT_FALSE(tryFromAnotherThread());
    }
    document.AcquireWriteLock(AcquireMode::Open);
    // Taken while the write lock is still held, so that no other writer can get in between writing
    // and reading.
    document.AcquireReadLock();
    document.ReleaseWriteLock(ReleaseMode::Commit);
    EXPECT_TRUE(document.HoldsReadLock());  // it goes on reading
    EXPECT_FALSE(tryFromAnotherThread());
    document.ReleaseReadLock();
    EXPECT_FALSE(document.HoldsReadLock());
    EXPECT_TRUE(tryFromAnotherThread());
}

TEST_F(DocumentTest, AReaderThatWantsToWriteIsStoppedRatherThanHung) {
    // In this style the child process runs the test again from its start, so it takes the read
    // lock itself before it tries to add.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const DocumentReadTransactionLock lock(&document);
    EXPECT_DEATH(Add(1), "DocumentLock");
}

}  // namespace
}  // namespace Model::Base
