/*
 * Asks fontconfig for the installed fonts and turns them into links for the interface. Unusable
 * fonts are dropped before the sort, not after it: the sort leaves out a font whose characters
 * earlier ones cover, so an unusable one could push out a usable one.
 */
#include "Platform/System/Fonts.h"

#include <fontconfig/fontconfig.h>

#include <memory>
#include <string_view>

#include "Platform/System/Files.h"

namespace Platform::System {
namespace {

struct Destroy {
    void operator()(FcConfig* config) const { FcConfigDestroy(config); }
    void operator()(FcPattern* pattern) const { FcPatternDestroy(pattern); }
    void operator()(FcFontSet* set) const { FcFontSetDestroy(set); }
};
using Config = std::unique_ptr<FcConfig, Destroy>;
using Pattern = std::unique_ptr<FcPattern, Destroy>;
using FontSet = std::unique_ptr<FcFontSet, Destroy>;

// The view points into the pattern's own memory and must not outlive it. A missing property gives
// an empty view.
std::string_view GetText(const FcPattern* font, const char* property) {
    FcChar8* text;
    return FcPatternGetString(font, property, 0, &text) == FcResultMatch
               ? reinterpret_cast<const char*>(text)
               : std::string_view();
}

// OpenType fonts with outlines; of a collection only the first one, which is all that we open. A
// comma in the path would end it in the link.
bool IsUsable(const FcPattern* font) {
    const std::string_view format = GetText(font, FC_FONTFORMAT);
    FcBool hasOutlines = FcFalse;
    FcPatternGetBool(font, FC_OUTLINE, 0, &hasOutlines);
    // The low 16 bits number the face in a collection, the upper ones a named instance of a
    // variable font: 0x10000 passes, 1 does not.
    int index = 0;
    FcPatternGetInteger(font, FC_INDEX, 0, &index);
    return (format == "TrueType" || format == "CFF") && hasOutlines && (index & 0xFFFF) == 0 &&
           GetText(font, FC_FILE).find(',') == std::string_view::npos;
}

}  // namespace

std::vector<std::u32string> ListInterfaceFonts(bool bold) {
    const Config config(FcInitLoadConfigAndFonts());
    const FontSet usable(FcFontSetCreate());
    const FcFontSet* installed = FcConfigGetFonts(config.get(), FcSetSystem);
    for (int i = 0; installed && i < installed->nfont; ++i)
        if (IsUsable(installed->fonts[i])) {
            // FcFontSetAdd takes over a reference, and destroying the set drops it. The
            // configuration keeps its own.
            FcPatternReference(installed->fonts[i]);
            FcFontSetAdd(usable.get(), installed->fonts[i]);
        }

    const Pattern wanted(FcPatternCreate());
    FcPatternAddString(wanted.get(), FC_FAMILY, reinterpret_cast<const FcChar8*>("system-ui"));
    FcPatternAddInteger(wanted.get(), FC_WEIGHT, bold ? FC_WEIGHT_BOLD : FC_WEIGHT_REGULAR);
    // Both substitutions have to come before the sort: the first applies the user's rules, which
    // give "system-ui" its real families, the second fills what is still unset.
    FcConfigSubstitute(config.get(), wanted.get(), FcMatchPattern);
    FcDefaultSubstitute(wanted.get());

    std::vector<std::u32string> links;
    FcFontSet* sets[] = {usable.get()};
    FcResult result;
    // FcTrue asks for the trimming by characters.
    const FontSet sorted(
        FcFontSetSort(config.get(), sets, 1, wanted.get(), FcTrue, nullptr, &result));
    for (int i = 0; sorted && i < sorted->nfont; ++i)
        links.push_back(DecodePath(GetText(sorted->fonts[i], FC_FILE)) + U',' +
                        DecodePath(GetText(sorted->fonts[i], FC_FULLNAME)));
    return links;
}

}  // namespace Platform::System
