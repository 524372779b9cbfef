/*
 * Lets four threads work on one document and checks that no reader sees half an edit. Pair writes
 * the same number to two items under one write lock, and Check compares them under a read lock and
 * notes a mismatch in a flag. Two roles run a fixed number of rounds, and the other two go on
 * until both have finished. Triggers come and go meanwhile, and their handler checks and edits
 * from whichever thread fires it.
 */
#include <gtest/gtest.h>

#include <atomic>
#include <functional>
#include <thread>
#include <vector>

#include "Core/Types/Ref.h"
#include "Lumivex/Model/Base/Document/TestDocument.h"
#include "Model/Base/Document/DocumentTrigger.h"

namespace Model::Base {
namespace {

// Two numbers that every edit, undo and redo leaves equal.
class Pair : public DocumentTriggerHandler {
public:
    Pair()
        : first(*document.Items.AddWithoutUndo(document.NewItem())),
          second(*document.Items.AddWithoutUndo(document.NewItem())) {}

    void Set(int32_t number, bool recordUndo) {
        const DocumentWriteTransactionLock lock(&document);
        first.Number.Set(number, recordUndo);
        second.Number.Set(number, recordUndo);
    }
    void Check() {
        const DocumentReadTransactionLock lock(&document);
        const int32_t number = first.Number;
        // Taken a second time on purpose, perhaps while a writer waits. Were it to queue behind
        // that writer, which itself waits for the first read lock, neither would go on.
        const DocumentReadTransactionLock again(&document);
        if (number != second.Number)
            torn = true;
    }
    // An edit of its own, made with the lock that its thread still has.
    void Fire(DocumentTrigger&, bool) override {
        ++fired;
        Check();
        const DocumentWriteTransactionLock lock(&document);
        // The trigger watches only Number, so this edit of Name does not fire it again.
        first.Name.Set(U"fired", false);
    }

    // Must come before the two references, which are initialized from its items.
    TestDocument document;
    Item& first;
    Item& second;
    std::atomic<bool> torn{false};
    std::atomic<int> fired{0};
};

TEST(DocumentThreadTest, EditorsReadersPlaybackAndTriggersGetAlong) {
    constexpr int rounds = 5000;
    Pair pair;
    // Must equal the number of roles that count it down, or the loops of the other two would end
    // early or not at all.
    std::atomic<int> running{2};
    const std::function<void()> roles[] = {
        [&] {  // the user
            DocumentUndo& undo = pair.document.GetUndo();
            for (int i = 0; i < rounds; ++i) {
                pair.Set(i, true);
                pair.document.Items.Add(pair.document.NewItem())->Friend.Set(&pair.first, true);
                // The two undos take back the reference and the added item, which are separate
                // transactions; the redo brings the item back.
                undo.Undo();
                undo.Undo();
                undo.Redo();
            }
            --running;
        },
        [&] {  // snapshot playback, and the frame step that only tries
            for (int i = 0; i < rounds; ++i) {
                pair.Check();
                pair.Set(-i, false);
                if (pair.document.AcquireWriteLock(Document::AcquireMode::Open, false, true)) {
                    // Set takes the write lock again inside the one just acquired. The release
                    // belongs only to a successful try.
                    pair.Set(i, false);
                    pair.document.ReleaseWriteLock(Document::ReleaseMode::Commit);
                }
            }
            --running;
        },
        [&] {  // the network
            while (running > 0)
                pair.Check();
        },
        [&] {  // a window that opens and closes
            while (running > 0) {
                const Core::Types::Ref<DocumentTrigger> trigger(new DocumentPropertiesTrigger(
                    pair, {{Item::nodeType, pair.first.Number.GetId()}}));
                trigger->Attach(pair.document);
                trigger->Attach(pair.first);
                pair.Check();
                trigger->Detach(pair.first);
                trigger->Detach(pair.document);
            }
        },
    };
    std::vector<std::thread> threads;
    for (const auto& role : roles)
        threads.emplace_back(role);
    // The roles refer to local variables, so every thread must end before the function returns.
    for (std::thread& thread : threads)
        thread.join();
    EXPECT_FALSE(pair.torn);
    // Without a single call the test would say nothing about triggers.
    EXPECT_GT(pair.fired, 0);
}

}  // namespace
}  // namespace Model::Base
