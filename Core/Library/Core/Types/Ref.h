#pragma once

#include <type_traits>
#include <utility>

#include "Core/ReferenceCounted.h"

namespace Core::Types {

// Holds one reference to a Core::ReferenceCounted object, or null.
template <typename T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* object) : target(object) {
        if (target)
            target->AddReference();
    }
    Ref(const Ref& other) : Ref(other.target) {}
    Ref(Ref&& other) noexcept : target(std::exchange(other.target, nullptr)) {}
    template <typename U, typename = std::enable_if_t<std::is_convertible_v<U*, T*>>>
    Ref(const Ref<U>& other) : Ref(static_cast<T*>(other.Get())) {}
    ~Ref() {
        if (target)
            target->ReleaseReference();
    }

    // Takes the new target before it releases the old one, which may own the new one:
    // node = node->next.
    Ref& operator=(const Ref& other) {
        Ref(other).Swap(*this);
        return *this;
    }
    Ref& operator=(Ref&& other) noexcept {
        Ref(std::move(other)).Swap(*this);
        return *this;
    }
    void Assign(T* object) { Ref(object).Swap(*this); }
    void Swap(Ref& other) noexcept { std::swap(target, other.target); }

    T* Get() const { return target; }
    T* operator->() const { return target; }
    T& operator*() const { return *target; }
    explicit operator bool() const { return target != nullptr; }
    friend bool operator==(const Ref& a, const Ref& b) { return a.target == b.target; }
    friend bool operator==(const Ref& a, const T* b) { return a.target == b; }

private:
    T* target = nullptr;
};

}  // namespace Core::Types
