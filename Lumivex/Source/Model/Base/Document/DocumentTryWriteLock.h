#pragma once

#include "Model/Base/Document/Document.h"

namespace Model::Base {

// Holds a document for writing for the rest of the scope, unless another thread is in the way. For
// the frame, which never waits: what it cannot do now it does next time.
class DocumentTryWriteLock {
public:
    explicit DocumentTryWriteLock(Document* document)
        : document(document),
          held(!document || document->AcquireWriteLock(Document::AcquireMode::Open, false, true)) {}
    ~DocumentTryWriteLock() {
        if (document && held)
            document->ReleaseWriteLock(Document::ReleaseMode::Commit);
    }
    DocumentTryWriteLock(const DocumentTryWriteLock&) = delete;
    DocumentTryWriteLock& operator=(const DocumentTryWriteLock&) = delete;

    explicit operator bool() const { return held; }

private:
    Document* const document;
    const bool held;
};

}  // namespace Model::Base
