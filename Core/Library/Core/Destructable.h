#pragma once

namespace Core {

// Root of every class that is deleted through a base pointer.
class Destructable {
public:
    Destructable() = default;
    Destructable(const Destructable&) = default;
    Destructable& operator=(const Destructable&) = default;
    virtual ~Destructable() = default;
};

}  // namespace Core
