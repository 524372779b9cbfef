#pragma once

#include <cstdint>

// The kinds under which renderers hang their instances on the nodes of a project.
namespace UI::Gx::ExtensionKind {

constexpr int32_t projectRenderer = 3;
constexpr int32_t body = 4;  // the only one of which a node may have several
constexpr int32_t lightSource = 5;
constexpr int32_t annotation = 7;
constexpr int32_t billboard = 8;
constexpr int32_t reflectionPlane = 9;
constexpr int32_t smokeBox = 10;
constexpr int32_t environmentLight = 11;

}  // namespace UI::Gx::ExtensionKind
