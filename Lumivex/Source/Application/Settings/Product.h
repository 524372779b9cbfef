#pragma once

#include "Core/Types/String.h"

// What the program calls itself.
namespace Application::Product {

inline constexpr Core::Types::String Name = U"Lumivex";
inline constexpr Core::Types::String Title = U"Lumivex 2024 Quillmark";
inline constexpr Core::Types::String Version = U"2024.0.45";
// Where it keeps what it stores for the user, see Core::Process::GetLocalAppDataDirectory.
inline constexpr Core::Types::String DataFolder = U"Lumivex 2024";

}  // namespace Application::Product
