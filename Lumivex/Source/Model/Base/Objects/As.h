#pragma once

#include <concepts>
#include <optional>
#include <type_traits>
#include <typeinfo>

#include "Model/Base/Objects/Object.h"

namespace Model::Wizards {
class Wizard;
}

namespace Model::Base {

class Fixture;
class Group;

// Of a class from which all objects of one kind derive.
template <typename T>
inline constexpr std::optional<ObjectKind> commonKind;
template <>
inline constexpr std::optional commonKind<Annotation> = ObjectKind::Annotation;
template <>
inline constexpr std::optional commonKind<Fixture> = ObjectKind::Fixture;
template <>
inline constexpr std::optional commonKind<Group> = ObjectKind::Group;
template <>
inline constexpr std::optional commonKind<Wizards::Wizard> = ObjectKind::Wizard;

// The node as a T, or null when it is none.
//
//   if (const auto* lamp = As<LightingFixture>(object))
//
// A frame may ask it of every object: for final classes and those above it compares one value. Only
// other bases and interfaces are searched for, which takes some thirty times as long.
template <typename T, typename Node>
auto* As(Node* node) {
    using Result = std::conditional_t<std::is_const_v<Node>, const T, T>;
    if constexpr (std::is_final_v<T>)  // the program has one type_info of each
        return node && &typeid(*node) == &typeid(T) ? static_cast<Result*>(node) : nullptr;
    else if constexpr (commonKind<T> && std::derived_from<Node, Object>)
        return node && node->Kind == commonKind<T> ? static_cast<Result*>(node) : nullptr;
    else
        return dynamic_cast<Result*>(node);
}

template <typename T, std::derived_from<DocumentNode> Node>
auto* As(Node& node) {
    return As<T>(&node);
}

}  // namespace Model::Base
