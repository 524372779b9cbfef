/*
 * Builds the list of fonts for one weight, regular or bold. The faces in the program's resources
 * are loaded first and handed to the list of system fonts to complete it; when no system list can
 * be made, they serve alone.
 */
#include "Application/Settings/Fonts.h"

#include <string>

#include "Core/IO/MemoryStreamReader.h"
#include "Core/Resource.h"

namespace Application {

using Core::FontList;
using Core::FreeTypeFace;
using Core::Types::Ref;
using Core::Types::String;

namespace {

// Its languages stand beside it, in one file for both weights.
void LoadFont(FontList& fonts, const std::string& family, const std::string& file) {
    // The family "Fonts/NotoSans" with "-Bold.ttf" gives the resource "Fonts/NotoSans-Bold.ttf",
    // while its languages are in "Fonts/NotoSans.pb". A face that cannot be made is left out
    // without a message, and a missing .pb does not keep a face out.
    const Ref<FreeTypeFace> face =
        FreeTypeFace::CreateFromResource(String::FromUtf8((family + file).c_str()));
    if (!face)
        return;
    if (const auto* entry = Core::Resource::Find((family + ".pb").c_str())) {
        Core::IO::MemoryStreamReader reader(entry->data, entry->size);
        face->ReadLanguageMetadata(reader);
    }
    face->DetectScripts();
    fonts.AddFace(face, 1);
}

// They have the scripts of all languages that the program is translated into.
Ref<FontList> LoadBuiltInFonts(bool bold) {
    const std::string weight = bold ? "-Bold" : "-Regular";
    Ref<FontList> fonts(new FontList);
    // The ending is part of the resource name, .ttf for some families and .otf for others; a wrong
    // one would silently drop the family.
    LoadFont(*fonts, "Fonts/NotoSans", weight + ".ttf");
    LoadFont(*fonts, "Fonts/NotoSansArmenian", weight + ".ttf");
    LoadFont(*fonts, "Fonts/NotoSansJP", weight + ".otf");
    LoadFont(*fonts, "Fonts/NotoSansKR", weight + ".otf");
    LoadFont(*fonts, "Fonts/NotoSansThai", weight + ".ttf");
    LoadFont(*fonts, "Fonts/NotoSansSC", weight + ".otf");
    LoadFont(*fonts, "Fonts/NotoSansTC", weight + ".otf");
    LoadFont(*fonts, "Fonts/NotoSansHK", weight + ".otf");
    return fonts;
}

}  // namespace

Ref<FontList> LoadInterfaceFonts(bool bold) {
    const Ref<FontList> builtIn = LoadBuiltInFonts(bold);
    const Ref<FontList> fonts = FontList::CreateSystemFontList(bold, builtIn);
    return fonts ? fonts : builtIn;
}

}  // namespace Application
