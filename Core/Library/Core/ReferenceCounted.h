#pragma once

#include <atomic>
#include <cstdint>

#include "Core/Destructable.h"

namespace Core {

// Base of objects that several holders share through Core::Types::Ref. The count starts at 0; the
// object is deleted when the last Ref lets go. Refs may be taken and released on any thread.
class ReferenceCounted : public Destructable {
public:
    ReferenceCounted() = default;
    // A copy is a new object that nobody holds yet.
    ReferenceCounted(const ReferenceCounted&) : Destructable() {}
    ReferenceCounted& operator=(const ReferenceCounted&) { return *this; }

    void AddReference() const { references.fetch_add(1, std::memory_order_relaxed); }
    void ReleaseReference() const {
        if (references.fetch_sub(1, std::memory_order_acq_rel) == 1)
            delete this;
    }
    int32_t GetReferenceCount() const { return references.load(std::memory_order_acquire); }

private:
    mutable std::atomic<int32_t> references{0};
};

}  // namespace Core
