#include "Core/Windows/Dialogs/FileRequest.h"

#include "Core/Types/Collections/ValBuffer.h"
#include "Core/Types/StringFormatter.h"
#include "Core/Windows/ModalLoop.h"
#include "Platform/Windowing/Dialogs.h"

namespace Core::Windows::Dialogs::FileRequest {

using Types::String;
using Format = Native::FileDialogOptions::Format;

namespace {

std::vector<Format> ParseFilter(const String& filter) {
    std::vector<Format> formats;
    auto parts = filter.Split(U"#", false, true);
    for (uint32_t i = 0; i + 1 < parts.GetCount(); i += 2) {
        Format format{.description = std::u32string(parts[i].View())};
        for (const String& pattern : parts[i + 1].Split(U";", false, false)) {
            if (!pattern.IsEmpty())
                format.patterns.emplace_back(pattern.View());
        }
        formats.push_back(std::move(format));
    }
    return formats;
}

bool Show(WindowHandle owner, const Native::FileDialogOptions& options, String& path,
          int32_t& format) {
    std::u32string chosen(path.View());
    ModalLoop loop;
    if (!Native::ShowFileDialog(owner.Handle, options, chosen, format))
        return false;
    path = String::FromUtf32(chosen);
    return true;
}

}  // namespace

String BuildFilter(const FileFormats& formats) {
    String filter = U"";
    for (const FileFormat* format : formats) {
        String::Formatter entry(format->ShowPatterns ? String(U"{0} ({1})#{1}#") : U"{0}#{1}#");
        filter.Append(
            entry.AddArgument(format->Description).AddArgument(format->Patterns).ToString());
    }
    return filter;
}

bool ShowOpenDialog(WindowHandle owner, const String& title, const String& filter, String& path) {
    int32_t format = 0;
    return Show(owner, {.title = title.View(), .formats = ParseFilter(filter)}, path, format);
}

bool ShowSaveDialog(WindowHandle owner, const String& title, const String& /*formatLabel*/,
                    const FileFormats& formats, String& path, uint32_t* formatIndex) {
    Native::FileDialogOptions options{
        .save = true, .title = title.View(), .formats = ParseFilter(BuildFilter(formats))};
    for (Format& format : options.formats) {
        // Of "*.png"; "*.*" names no extension.
        if (!format.patterns.empty() && format.patterns[0].find(U'*', 1) == std::u32string::npos)
            format.extension =
                format.patterns[0].substr(std::min<size_t>(2, format.patterns[0].size()));
    }
    int32_t format = formatIndex ? int32_t(*formatIndex) : 0;
    if (!Show(owner, options, path, format))
        return false;
    if (formatIndex)
        *formatIndex = uint32_t(format);
    return true;
}

}  // namespace Core::Windows::Dialogs::FileRequest
