#pragma once

#include <algorithm>
#include <cstdint>
#include <functional>

#include "Core/Types/Collections/ValBuffer.h"

namespace Core::Types::Collections {

// The objects that a pick has met, each once with its depth, in the order of their addresses.
template <typename T>
class SortedPtrArray {
public:
    static constexpr uint32_t maxCount = 0x40000;

    struct Slot {
        T* object;
        float depth;  // smaller is nearer
    };

    // A full array, or one that has the object, stays as it is.
    void Insert(T* object, float depth = 0) {
        uint32_t index;
        if (slots.GetCount() == maxCount || Find(object, &index))
            return;
        slots.Append({object, depth});
        std::rotate(slots.begin() + index, slots.end() - 1, slots.end());
    }
    // Sets the index to where the object stands, or would have to stand.
    bool Find(const T* object, uint32_t* index = nullptr) const {
        const Slot* slot = std::ranges::lower_bound(slots, object, std::less<const T*>(),
                                                    [](const Slot& slot) { return slot.object; });
        if (index)
            *index = uint32_t(slot - slots.begin());
        return slot != slots.end() && slot->object == object;
    }
    template <typename Predicate>
    void RetainIf(Predicate predicate) {
        const Slot* last = std::remove_if(
            slots.begin(), slots.end(), [&](const Slot& slot) { return !predicate(slot.object); });
        slots.SetCount(uint32_t(last - slots.begin()));
    }

    // Nearest first; Insert and Find need the order of addresses back.
    static int CompareByDepth(const Slot& a, const Slot& b) {
        return a.depth > b.depth ? 1 : a.depth == b.depth ? 0 : -1;
    }
    static int CompareByAddress(const Slot& a, const Slot& b) {
        return std::less<>()(a.object, b.object) ? -1 : a.object == b.object ? 0 : 1;
    }
    void Sort(int (*compare)(const Slot&, const Slot&)) {
        // A merge sort stays within the array even when depths are not numbers.
        std::stable_sort(slots.begin(), slots.end(),
                         [&](const Slot& a, const Slot& b) { return compare(a, b) < 0; });
    }

    uint32_t GetCount() const { return slots.GetCount(); }
    const Slot& operator[](uint32_t index) const { return slots[index]; }
    const Slot* begin() const { return slots.begin(); }
    const Slot* end() const { return slots.end(); }

private:
    ValBuffer<Slot> slots;
};

}  // namespace Core::Types::Collections
