#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "Platform/Windowing/Types.h"

namespace Platform::Windowing {

// All dialogs wait for the user. Input, painting and posted calls go on meanwhile.

enum MessageBoxButtons : uint32_t { Ok = 1, Cancel = 2, Yes = 4, No = 8 };
enum class MessageBoxIcon { None, Information, Question, Warning, Error };

struct MessageBoxOptions {
    std::u32string_view text;
    std::u32string_view caption;
    uint32_t buttons = Ok;
    uint32_t defaultButton = 0;  // 0 for the first
    MessageBoxIcon icon = MessageBoxIcon::None;
    bool topMost = false;
};
// The button that was pressed, 0 for none. The owner may be none.
uint32_t ShowMessageBox(WindowId owner, const MessageBoxOptions& options);

struct FileDialogOptions {
    struct Format {
        std::u32string description;            // as shown
        std::vector<std::u32string> patterns;  // "*.png"
        std::u32string extension;  // added to a name that has that of no format, "png"; or empty
    };
    bool save = false;  // asks before an existing file is replaced; otherwise the file must exist
    std::u32string_view title;
    std::vector<Format> formats;
};
// The path holds the name to start with and receives the choice. False leaves both as they were.
// Without a folder in that name the dialog begins in that of the last choice.
bool ShowFileDialog(WindowId owner, const FileDialogOptions& options, std::u32string& path,
                    int32_t& format);

bool ShowColourDialog(WindowId owner, Colour& colour);  // false leaves the colour as it was

}  // namespace Platform::Windowing
