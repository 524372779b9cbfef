#pragma once

#include <cstdint>

#include "Core/Windows/WindowHandle.h"

// Asks how many universes to add, and the number that the first is named after.
namespace UI::Dialogs::AddUniversesDialog {

struct Parameters {
    int32_t count = 1;
    int32_t firstNumber = 1;
};

// False when the user has cancelled; then the parameters are as before.
bool Show(Core::Windows::WindowHandle owner, Parameters& parameters);

}  // namespace UI::Dialogs::AddUniversesDialog
