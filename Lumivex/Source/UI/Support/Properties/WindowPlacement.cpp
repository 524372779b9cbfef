/*
 * Turns a window's placement into bytes for the project's settings and back; WriteUserState and
 * ReadUserState must agree on the format, and name and identifier together find the entry.
 */
#include "UI/Support/Properties/WindowPlacement.h"

#include "Core/IO/MemoryStreamReader.h"
#include "Core/IO/MemoryStreamWriter.h"
#include "Core/IO/StreamingContext.h"
#include "Core/Windows/Window.h"
#include "Model/Base/Project/UISettings.h"

namespace UI::Support {

using Core::Types::String;
using Core::Types::Uuid;
using Core::Windows::Window;
using Model::Base::UISettings;

void StorePlacement(const Window& window, UISettings& settings, const String& name,
                    const Uuid& identifier) {
    UISettings::Bytes state;
    Core::IO::MemoryStreamWriter writer(state);
    Core::Windows::WriteUserState(writer, window.GetPlacement());
    settings.StoreWindowState(name, identifier, state);
}

void RestorePlacement(Window& window, const UISettings& settings, const String& name,
                      const Uuid& identifier) {
    const auto state = settings.LoadWindowState(name, identifier);
    if (!state)
        return;
    Core::IO::StreamingContext context;
    Core::IO::MemoryStreamReader reader(state->GetData(), state->GetCount());
    const Window::Placement placement = Core::Windows::ReadUserState(context, reader);
    // The reader is asked for failure after the whole placement has been read, so that bytes cut
    // short are noticed; a placement that came from them, or is not valid, never reaches the
    // window.
    if (placement.Rectangle.Valid && !reader.HasFailed())
        window.SetPlacement(placement);
}

}  // namespace UI::Support
