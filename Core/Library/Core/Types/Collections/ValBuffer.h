/*
 * Keeps the elements in one malloc block whose first count places hold constructed objects, while
 * the rest is raw memory. Appending constructs in place while there is room; otherwise
 * GrownCapacity picks a size and Reallocate moves the elements, which invalidates earlier
 * pointers, references and iterators. Removing elements destroys them but keeps the block, and
 * ShrinkToFit gives the unused part back. Indices are not checked.
 */
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <cstdlib>
#include <functional>
#include <memory>
#include <new>
#include <type_traits>
#include <utility>

#include "Core/Assert.h"
#include "Core/Destructable.h"

namespace Core::Types::Collections {

// A growable array. Appending to a full one doubles it; Reserve, SetCount and assignment allocate
// exactly what they need. Sizes are 32 bits wide, as on streams.
template <typename T>
class ValBuffer {
public:
    using value_type = T;

    ValBuffer() = default;
    ValBuffer(const ValBuffer& other) { *this = other; }
    ValBuffer(ValBuffer&& other) noexcept { Swap(other); }
    // Keeps its own array when the content fits.
    ValBuffer& operator=(const ValBuffer& other) {
        // Assigning a buffer to itself would destroy the elements before they are copied.
        if (this != &other) {
            // The old elements go first, so a new block has none to take over. The count is raised
            // only once the copies exist: if a copy constructor throws, the destructor finds an
            // empty buffer.
            SetCount(0);
            Reserve(other.count);
            std::uninitialized_copy_n(other.data, other.count, data);
            count = other.count;
        }
        return *this;
    }
    ValBuffer& operator=(ValBuffer&& other) noexcept {
        // The temporary takes the content and leaves the other buffer empty, then dies with the
        // old elements of this one. Moving a buffer onto itself keeps its content.
        ValBuffer(std::move(other)).Swap(*this);
        return *this;
    }
    ~ValBuffer() {
        std::destroy_n(data, count);
        std::free(data);
    }
    void Swap(ValBuffer& other) noexcept {
        std::swap(data, other.data);
        std::swap(capacity, other.capacity);
        std::swap(count, other.count);
    }

    T& Append(const T& value) {
        if (count == capacity) [[unlikely]]
            return AppendGrowing(T(value));
        return *new (data + count++) T(value);
    }
    T& Append(T&& value) {
        if (count == capacity) [[unlikely]]
            return AppendGrowing(std::move(value));
        return *new (data + count++) T(std::move(value));
    }
    // Returns the first new element. The range may lie in this buffer.
    T* AppendRange(const T* values, uint32_t additional) {
        // A subtraction, because count + additional could wrap around in 32 bits.
        if (capacity - count < additional) {
            // A range in this buffer moves with the block, so its index is kept across the
            // reallocation. std::less also orders pointers into unrelated arrays, for which a
            // plain < promises nothing.
            const bool own = std::less_equal<>()(data, values) && std::less<>()(values, end());
            const ptrdiff_t index = own ? values - data : 0;
            Reallocate(GrownCapacity(additional));
            if (own)
                values = data + index;
        }
        std::uninitialized_copy_n(values, additional, data + count);
        count += additional;
        return data + count - additional;
    }
    void RemoveAt(uint32_t index, uint32_t removed = 1) {
        if (removed == 0)
            return;  // an element would be moved onto itself
        // index + removed must not exceed count. With five elements, RemoveAt(1, 2) moves elements
        // 3 and 4 to places 1 and 2, and SetCount(3) destroys the two at the end.
        std::move(data + index + removed, data + count, data + index);
        SetCount(count - removed);
    }

    void Reserve(uint32_t atLeast) {
        if (capacity < atLeast)
            Reallocate(atLeast);
    }
    // New elements of plain types are not cleared.
    void SetCount(uint32_t newCount) {
        if (newCount < count) {
            std::destroy_n(data + newCount, count - newCount);
        } else {
            Reserve(newCount);
            std::uninitialized_default_construct_n(data + count, newCount - count);
        }
        count = newCount;
    }
    void ShrinkToFit() {
        if (count < capacity)
            Reallocate(count);
    }

    T* GetData() { return data; }
    const T* GetData() const { return data; }
    uint32_t GetCount() const { return count; }
    uint32_t GetCapacity() const { return capacity; }
    bool IsEmpty() const { return count == 0; }
    T& operator[](uint32_t index) { return data[index]; }
    const T& operator[](uint32_t index) const { return data[index]; }
    T& Last() { return data[count - 1]; }
    const T& Last() const { return data[count - 1]; }
    T* begin() { return data; }
    T* end() { return data + count; }
    const T* begin() const { return data; }
    const T* end() const { return data + count; }

private:
    static constexpr uint32_t maxCount = 0xFFFFFFFE;

    uint32_t GrownCapacity(uint32_t additionalCapacity) const {
        const uint32_t maxAdditionalCapacity = maxCount - count;
        CORE_ASSERT("Core/Library/Core/Types/Collections/ValBuffer",
                    additionalCapacity <= maxAdditionalCapacity);
        // Stops at maxCount before 2 * capacity could wrap. A full buffer of 8 that needs 1 more
        // gets max(9, 16) = 16; one that needs 20 more gets 28.
        const uint32_t doubled = capacity > maxCount / 2 ? maxCount : 2 * capacity;
        return std::max(count + additionalCapacity, doubled);
    }
    // Takes the value by the way, since it may be one of the elements that move.
    T& AppendGrowing(T&& value) {
        T taken(std::move(value));
        // The second size matters for the first block of small elements: 8 places for one byte, 2
        // for four bytes.
        Reallocate(std::max(GrownCapacity(1), uint32_t(8 / sizeof(T))));
        return *new (data + count++) T(std::move(taken));
    }
    void Reallocate(uint32_t newCapacity) {
        static_assert(alignof(T) <= alignof(std::max_align_t));
        if (newCapacity == 0) {
            std::free(std::exchange(data, nullptr));
        } else if constexpr (std::is_trivially_copyable_v<T>) {
            // The result goes to a variable of its own, since the old block stays valid and owned
            // when realloc fails.
            void* block = std::realloc(static_cast<void*>(data), size_t(newCapacity) * sizeof(T));
            if (!block)
                throw std::bad_alloc();
            data = static_cast<T*>(block);
        } else {
            T* block = static_cast<T*>(std::malloc(size_t(newCapacity) * sizeof(T)));
            if (!block)
                throw std::bad_alloc();
            for (uint32_t index = 0; index < count; ++index)
                Relocate(data + index, block + index);
            std::free(data);
            data = block;
        }
        capacity = newCapacity;
    }

    static void Relocate(T* __restrict from, T* __restrict to) {
        std::construct_at(to, std::move(*from));
        std::destroy_at(from);
    }

    T* data = nullptr;
    uint32_t capacity = 0;
    uint32_t count = 0;
};

// A buffer that is owned through a Core::Destructable pointer, as the value of a map is.
template <typename T>
class DestructableValBuffer : public ValBuffer<T>, public Destructable {};

}  // namespace Core::Types::Collections
