#pragma once

namespace Core::Types::Collections {

// The place where a walk over a list goes on. A call made from the walk may remove any element,
// also the very next one: the list then moves all walks of this thread past it. Walks of other
// threads need no care, because lists change under their owner's lock.
template <typename Position>
class Walk {
public:
#if defined(__GNUC__) && !defined(__clang__)
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wdangling-pointer"  // the destructor takes it out again
#endif
    Walk(const void* list, Position next) : list(list), next(next), outer(innermost) {
        innermost = this;
        if (outer)
            outer->inner = this;
    }
#if defined(__GNUC__) && !defined(__clang__)
#pragma GCC diagnostic pop
#endif
    Walk(const Walk& other) : Walk(other.list, other.next) {}
    Walk& operator=(const Walk& other) {
        list = other.list;
        next = other.next;
        return *this;
    }
    ~Walk() {
        (inner ? inner->outer : innermost) = outer;
        if (outer)
            outer->inner = inner;
    }

    static void Skip(const void* list, Position removed, Position successor) {
        for (Walk* walk = innermost; walk; walk = walk->outer) {
            if (walk->list == list && walk->next == removed)
                walk->next = successor;
        }
    }

protected:
    const void* list;
    Position next;

private:
    inline static constinit thread_local Walk* innermost = nullptr;
    Walk* outer;
    Walk* inner = nullptr;
};

}  // namespace Core::Types::Collections
