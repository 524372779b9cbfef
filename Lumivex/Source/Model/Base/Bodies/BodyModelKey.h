#pragma once

#include <bit>
#include <cstdint>
#include <type_traits>
#include <vector>

#include "Core/Types/Hash.h"
#include "Model/Base/Document/DocumentProperty.h"

namespace Model::Base {

// All that a generated model follows from: a number of its class, then its parameters, one word
// each. Equal keys share a model.
//
//   BodyModelKey(0x1234ABCD).Add(Width, Height, Sections)
struct BodyModelKey {
    explicit BodyModelKey(uint32_t seed) : Hash(seed), Words{seed} {}

    template <typename... Values>
    BodyModelKey& Add(const Values&... values) {
        (AddOne(values), ...);
        return *this;
    }

    uint32_t Hash;
    std::vector<uint32_t> Words;

private:
    template <typename T>
    requires std::is_integral_v<T> || std::is_enum_v<T>
    void AddOne(T value) {
        Words.push_back(uint32_t(value));
        Core::Types::Hash::AddWord(Hash, Words.back());
    }
    void AddOne(float value) { AddOne(std::bit_cast<uint32_t>(value)); }
    void AddOne(const Core::Types::Composite::Vector3f& v) { Add(v.x, v.y, v.z); }
    template <typename T>
    void AddOne(const DocumentProperty<T>& property) {
        AddOne(property.Get());
    }
};

}  // namespace Model::Base
