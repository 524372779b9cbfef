#pragma once

#include <atomic>

#include "Core/Types/Collections/ValBuffer.h"
#include "Model/Base/Document/DocumentLock.h"
#include "Model/Base/Document/DocumentNode.h"
#include "Model/Base/Document/DocumentUndo.h"

namespace Model::Base {

// The root of a tree of nodes, with its lock, its transactions and its history.
//
// Every change belongs to a transaction, which one undo takes back. The outermost hold of a thread
// decides about it; holds within it only count.
//
//   one edit   DocumentWriteTransactionLock lock(document);   committed at the end of the scope
//   a drag     press   Open    KeepOpen
//              move    Reopen  KeepOpen       other edits may come between and survive a cancel
//              drop    Reopen  Commit   or    cancel  Reopen  RollBack
//
// The triggers that a hold has raised fire when it ends, on its thread, which then no longer writes
// but still keeps all others out. A handler may edit; it must not wait for another thread.
//
// A derived class ends its constructor with Attach(nullptr, false, false), and begins its
// destructor by clearing the history and then its lists.
class Document : public DocumentNode {
public:
    static constexpr uint32_t historyChanged = 257;  // a notification of the document itself

    enum class AcquireMode {
        Open = 1,    // a transaction of its own, or as a guest in one that was left open
        Reopen = 2,  // the one that was left open, else the newest in the history
    };
    enum class ReleaseMode { KeepOpen = 0, Commit = 1, RollBack = 2 };

    explicit Document(NodeType type = NodeType::Document);
    ~Document() override;

    void AcquireReadLock() { lock.AcquireRead(); }
    void ReleaseReadLock() { lock.ReleaseRead(); }
    bool HoldsReadLock() { return lock.HoldsRead(); }

    // `replay` is what the triggers of this hold are told: true for undo and redo. With `tryOnly`
    // false at once when any other thread is in the way.
    bool AcquireWriteLock(AcquireMode mode, bool replay = false, bool tryOnly = false);
    void ReleaseWriteLock(ReleaseMode mode);
    bool IsWriting() const { return lock.IsWriter() && writeDepth > 0; }  // the calling thread

    DocumentUndo& GetUndo() { return undo; }

protected:
    // Still under the outermost write hold, after the transaction has been committed, rolled back
    // or left open.
    virtual void OnTransactionEnd(bool /*committed*/, bool /*replay*/) {}

private:
    friend DocumentTrigger;

    DocumentLock lock;
    uint32_t writeDepth = 0;
    bool replaying = false;
    bool firing = false;
    // In the order in which they fire. The triggers' own lock guards the list.
    Core::Types::Collections::ValBuffer<DocumentTrigger*> raisedTriggers;
    std::atomic<bool> hasRaisedTriggers{false};
    DocumentUndo undo;
};

// Holds a document for writing for the rest of the scope. Without a document it does nothing.
class DocumentWriteTransactionLock {
public:
    using AcquireMode = Document::AcquireMode;
    using ReleaseMode = Document::ReleaseMode;

    explicit DocumentWriteTransactionLock(Document* document, AcquireMode mode = AcquireMode::Open,
                                          ReleaseMode releaseMode = ReleaseMode::Commit)
        : document(document), releaseMode(releaseMode) {
        if (document)
            document->AcquireWriteLock(mode);
    }
    ~DocumentWriteTransactionLock() {
        if (document)
            document->ReleaseWriteLock(releaseMode);
    }
    DocumentWriteTransactionLock(const DocumentWriteTransactionLock&) = delete;
    DocumentWriteTransactionLock& operator=(const DocumentWriteTransactionLock&) = delete;

private:
    Document* const document;
    const ReleaseMode releaseMode;
};

// Holds a document for reading for the rest of the scope.
class DocumentReadTransactionLock {
public:
    explicit DocumentReadTransactionLock(Document* document) : document(document) {
        if (document)
            document->AcquireReadLock();
    }
    ~DocumentReadTransactionLock() {
        if (document)
            document->ReleaseReadLock();
    }
    DocumentReadTransactionLock(const DocumentReadTransactionLock&) = delete;
    DocumentReadTransactionLock& operator=(const DocumentReadTransactionLock&) = delete;

private:
    Document* const document;
};

}  // namespace Model::Base
