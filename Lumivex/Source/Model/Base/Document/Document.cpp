#include "Model/Base/Document/Document.h"

#include "Model/Base/Document/DocumentTrigger.h"

namespace Model::Base {

Document::Document(NodeType type) : DocumentNode(this, type), undo(*this) {}

Document::~Document() {
    Disconnect();  // while there is a lock
}

bool Document::AcquireWriteLock(AcquireMode mode, bool replay, bool tryOnly) {
    if (IsWriting()) {
        ++writeDepth;
        return true;
    }
    // A thread whose triggers fire has the lock already.
    if (!lock.IsWriter() && !lock.AcquireWrite(tryOnly))
        return false;
    writeDepth = 1;
    replaying = replay;
    undo.Start(mode == AcquireMode::Reopen);
    return true;
}

void Document::ReleaseWriteLock(ReleaseMode mode) {
    if (!IsWriting())
        return;
    if (writeDepth > 1) {
        --writeDepth;
        return;
    }
    if (mode == ReleaseMode::Commit)
        undo.Commit();
    else if (mode == ReleaseMode::RollBack)
        undo.RollBack();
    OnTransactionEnd(mode == ReleaseMode::Commit, replaying);

    writeDepth = 0;
    if (firing)
        return;  // this hold was a handler's; the loop below, further out, fires what it raised
    if (mode != ReleaseMode::KeepOpen && hasRaisedTriggers) {
        firing = true;
        DocumentTrigger::FireRaised(*this, replaying);
        firing = false;
    }
    lock.ReleaseWrite();
}

}  // namespace Model::Base
