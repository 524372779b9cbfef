#pragma once

#include <functional>
#include <utility>

namespace Core {

// Orders two items: the result is below, equal to or above zero.
template <typename T>
class Comparer {
public:
    virtual ~Comparer() = default;
    virtual int Compare(const T* a, const T* b) const = 0;
};

// The type's own order. Floats that are NaN compare equal to everything, so sort with a merge sort.
template <typename T>
class NativeComparer : public Comparer<T> {
public:
    int Compare(const T* a, const T* b) const override { return *a < *b ? -1 : *b < *a ? 1 : 0; }
};

template <typename T>
class FunctionComparer : public Comparer<T> {
public:
    using Function = std::function<int(const T&, const T&)>;
    explicit FunctionComparer(Function order) : function(std::move(order)) {}
    int Compare(const T* a, const T* b) const override { return function(*a, *b); }

private:
    Function function;
};

}  // namespace Core
