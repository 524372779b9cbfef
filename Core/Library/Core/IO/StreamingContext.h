#pragma once

#include <utility>

#include "Core/Destructable.h"
#include "Core/Types/String.h"

namespace Core::IO {

// Travels through a load or save and remembers its first error. Derived contexts add what else the
// readers and writers need to know.
class StreamingContext : public Destructable {
public:
    bool HasFailed() const { return failed; }
    const Types::String& GetMessage() const { return message; }  // may be null after a failure

    // Later errors are consequences and change nothing, not even a missing message.
    void SetError(Types::String text = {}) {
        if (!failed)
            message = std::move(text);
        failed = true;
    }

private:
    bool failed = false;
    Types::String message;
};

}  // namespace Core::IO
