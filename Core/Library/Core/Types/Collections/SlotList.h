#pragma once

#include <cstddef>
#include <cstdint>
#include <iterator>
#include <memory>
#include <utility>

#include "Core/Destructable.h"
#include "Core/Types/Collections/ValBuffer.h"
#include "Core/Types/Collections/Walk.h"

namespace Core::Types::Collections {

// A list of pointers whose indices stay valid while other elements come and go.
//
//   slots    | 0 a | 1 - | 2 b | 3 c | 4 - | ...
//   used     first 0 -> 3 -> 2 last              in the order in which they were added
//   free     firstFree 4 -> ... -> 1 lastFree    so a freed index rests as long as possible
//
// A loop runs in the order of adding; a call made from it may add elements and remove any.
template <typename T>
class SlotList {
public:
    static constexpr uint32_t none = 0xFFFFFFFF;

    SlotList() = default;
    SlotList(const SlotList&) = delete;
    SlotList& operator=(const SlotList&) = delete;
    ~SlotList() {
        while (first != none)
            RemoveAt(first);
    }

    // Both return the index.
    template <typename U>
    uint32_t AddWithOwner(std::unique_ptr<U> object) {
        T* value = object.get();
        return Add(value, std::move(object));
    }
    uint32_t Add(T* value, std::unique_ptr<Destructable> owner = nullptr) {
        if (firstFree == none)
            Grow();
        const uint32_t index = firstFree;
        Unlink(index, firstFree, lastFree);
        Link(index, first, last);
        slots[index].value = value;
        slots[index].owner = std::move(owner);
        ++count;
        if (highest == none || highest < index)
            highest = index;
        return index;
    }
    void RemoveAt(uint32_t index) {
        // Deleted last, for its destructor may use the list.
        const std::unique_ptr<Destructable> owner = std::move(slots[index].owner);
        Walk<uint32_t>::Skip(this, index, slots[index].next);
        Unlink(index, first, last);
        Link(index, firstFree, lastFree);
        slots[index].value = nullptr;
        --count;
        while (highest != none && !slots[highest].value)
            --highest;  // below 0 lies `none`
    }

    T* operator[](uint32_t index) const { return slots[index].value; }  // null for a free slot
    uint32_t GetCount() const { return count; }
    bool IsEmpty() const { return count == 0; }
    uint32_t GetHighest() const { return highest; }  // `none` for an empty list

    class Iterator : private Walk<uint32_t> {
    public:
        using value_type = T*;
        using difference_type = std::ptrdiff_t;

        explicit Iterator(const SlotList& list) : Walk<uint32_t>(&list, list.first) { ++*this; }
        T* operator*() const { return value; }
        Iterator& operator++() {
            index = next;
            if (index != none) {
                const Slot& slot = static_cast<const SlotList*>(list)->slots[index];
                value = slot.value;
                next = slot.next;
            }
            return *this;
        }
        void operator++(int) { ++*this; }
        bool operator==(std::default_sentinel_t) const { return index == none; }

    private:
        uint32_t index;
        T* value = nullptr;
    };
    Iterator begin() const { return Iterator(*this); }
    std::default_sentinel_t end() const { return {}; }

private:
    struct Slot {
        uint32_t previous = none;
        uint32_t next = none;
        T* value = nullptr;
        std::unique_ptr<Destructable> owner;
    };

    void Grow() {
        const uint32_t capacity = slots.GetCount();
        slots.SetCount(capacity ? 2 * capacity : 16);
        for (uint32_t index = capacity; index < slots.GetCount(); ++index)
            Link(index, firstFree, lastFree);
    }
    void Link(uint32_t index, uint32_t& head, uint32_t& tail) {
        slots[index].previous = tail;
        slots[index].next = none;
        (tail == none ? head : slots[tail].next) = index;
        tail = index;
    }
    void Unlink(uint32_t index, uint32_t& head, uint32_t& tail) {
        const Slot& slot = slots[index];
        (slot.previous == none ? head : slots[slot.previous].next) = slot.next;
        (slot.next == none ? tail : slots[slot.next].previous) = slot.previous;
    }

    ValBuffer<Slot> slots;
    uint32_t count = 0;
    uint32_t first = none, last = none;
    uint32_t highest = none;
    uint32_t firstFree = none, lastFree = none;
};

}  // namespace Core::Types::Collections
