#pragma once

#include <cstdint>

#include "Core/Destructable.h"
#include "Core/Types/Collections/PtrArrayList.h"
#include "Core/Types/String.h"
#include "Core/Windows/WindowHandle.h"

// Dialogs that ask for the name of a file and wait for the answer.
namespace Core::Windows::Dialogs::FileRequest {

struct FileFormat : Destructable {
    FileFormat(Types::String description, Types::String patterns)
        : Description(std::move(description)), Patterns(std::move(patterns)) {}

    Types::String Description;  // for the user
    Types::String Patterns;     // "*.jpg;*.jpeg"; the first one's extension completes new names
    bool ShowPatterns = true;   // after the description
};
using FileFormats = Types::Collections::PtrArrayList<FileFormat>;

// A filter text names the kinds of files that a dialog offers: a description, "#", patterns, "#",
// and so on.
Types::String BuildFilter(const FileFormats& formats);

// The path holds the name to start with, or nothing, and receives the choice. Where it names no
// folder the dialog begins in that of the last choice. False, with all arguments unchanged, when
// the user has closed the dialog without one.
bool ShowOpenDialog(WindowHandle owner, const Types::String& title, const Types::String& filter,
                    Types::String& path);
// Asks before an existing file is replaced. The label is for systems that show the choice of
// formats with one; this one does not. The index of the chosen format may be null.
bool ShowSaveDialog(WindowHandle owner, const Types::String& title,
                    const Types::String& formatLabel, const FileFormats& formats,
                    Types::String& path, uint32_t* formatIndex = nullptr);

}  // namespace Core::Windows::Dialogs::FileRequest
