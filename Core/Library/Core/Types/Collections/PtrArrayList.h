#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <utility>

#include "Core/Comparer.h"
#include "Core/Destructable.h"
#include "Core/ReferenceCounted.h"
#include "Core/Types/Collections/ValBuffer.h"

namespace Core::Types::Collections {

// An array of pointers, each with an optional owner that is deleted with its entry.
//
//   rows.Add(std::make_unique<Row>());   the list owns the row
//   rows.Append(&row);                   the list only refers to it
//   for (Row* row : rows) ...            rows must stay as they are during the loop
template <typename T>
class PtrArrayList {
public:
    struct Entry {
        T* value = nullptr;
        std::unique_ptr<Destructable> owner;
    };

    T* Append(T* value, std::unique_ptr<Destructable> owner = nullptr) {
        return entries.Append(Entry{value, std::move(owner)}).value;
    }
    void InsertAt(uint32_t index, T* value, std::unique_ptr<Destructable> owner = nullptr) {
        Append(value, std::move(owner));
        std::rotate(entries.begin() + index, entries.end() - 1, entries.end());
    }
    template <typename U>
    U* Add(std::unique_ptr<U> object) {
        U* value = object.get();
        Append(value, std::move(object));
        return value;
    }
    void RemoveAt(uint32_t index) {
        // Deleted last, for its destructor may look at the list.
        const Entry removed = std::move(entries[index]);
        entries.RemoveAt(index);
    }
    void Clear() { ValBuffer<Entry>().Swap(entries); }
    void Reserve(uint32_t atLeast) { entries.Reserve(atLeast); }

    void Sort(const Comparer<T>& comparer) {
        // A merge sort stays within the array even when the comparer contradicts itself.
        std::stable_sort(entries.begin(), entries.end(), [&](const Entry& a, const Entry& b) {
            return comparer.Compare(a.value, b.value) < 0;
        });
    }

    uint32_t GetCount() const { return entries.GetCount(); }
    bool IsEmpty() const { return entries.IsEmpty(); }
    T* operator[](uint32_t index) const { return entries[index].value; }

    class Iterator {
    public:
        using value_type = T*;
        using difference_type = std::ptrdiff_t;

        Iterator() = default;
        explicit Iterator(const Entry* entry) : entry(entry) {}
        T* operator*() const { return entry->value; }
        Iterator& operator++() {
            ++entry;
            return *this;
        }
        Iterator operator++(int) { return Iterator(entry++); }
        bool operator==(const Iterator&) const = default;

    private:
        const Entry* entry = nullptr;
    };
    Iterator begin() const { return Iterator(entries.begin()); }
    Iterator end() const { return Iterator(entries.end()); }

private:
    ValBuffer<Entry> entries;
};

// A list that is shared as a whole.
template <typename T>
class RefCountedPtrArrayList : public PtrArrayList<T>, public ReferenceCounted {};

}  // namespace Core::Types::Collections
