#pragma once

#include "Core/FontList.h"
#include "Core/Types/Ref.h"

namespace Application {

// The fonts of the interface: those of the desktop, then the program's own for the scripts that the
// desktop cannot show. Takes a tenth of a second, on any thread.
Core::Types::Ref<Core::FontList> LoadInterfaceFonts(bool bold);

}  // namespace Application
