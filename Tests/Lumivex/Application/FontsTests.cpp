/*
 * Loads the interface fonts on a desktop that offers DejaVu alone, and checks which font file is
 * picked for a Thai, Japanese or Chinese character. Fontconfig is pointed at a configuration of
 * the test before any font is loaded, then FreeType and the resources are started, and both are
 * released at the end.
 */
#include "Application/Settings/Fonts.h"

#include <gtest/gtest.h>
#include <stdlib.h>

#include "Core/Resource.h"
#include "Support/PrintString.h"
#include "Support/TemporaryFolder.h"

namespace Application {

using Core::Types::String;

TEST(FontsTests, TheProgramShowsScriptsThatTheDesktopHasNoFontFor) {
    const TemporaryFolder folder;
    folder.Put("fonts.conf",
               "<fontconfig><dir>/usr/share/fonts/truetype/dejavu</dir></fontconfig>");
    setenv("FONTCONFIG_FILE", (folder / "fonts.conf").c_str(), 1);
    Core::FreeTypeFace::InitializeLibrary();
    ASSERT_TRUE(Core::Resource::Initialize());
    // The three Han rows ask for the same character, so only script and language can tell their
    // fonts apart; the two Chinese rows differ by script alone.
    const struct {
        const char* script;
        String language;
        char32_t character;
        String regular, bold;
    } cases[] = {
        {"Thai", U"th", U'\u0E01', U"Fonts/NotoSansThai-Regular.ttf",
         U"Fonts/NotoSansThai-Bold.ttf"},
        {"Jpan", U"ja", U'\u9AA8', U"Fonts/NotoSansJP-Regular.otf", U"Fonts/NotoSansJP-Bold.otf"},
        {"Hans", U"zh", U'\u9AA8', U"Fonts/NotoSansSC-Regular.otf", U"Fonts/NotoSansSC-Bold.otf"},
        {"Hant", U"zh", U'\u9AA8', U"Fonts/NotoSansTC-Regular.otf", U"Fonts/NotoSansTC-Bold.otf"},
    };
    for (const bool bold : {false, true}) {
        const auto fonts = LoadInterfaceFonts(bold);
        for (const auto& row : cases) {
            Core::Types::LanguageTag tag;
            tag.text = row.language;
            tag.Parse(false);
            EXPECT_EQ(fonts->FindFace(row.script, tag, row.character)->Face->SourceName,
                      bold ? row.bold : row.regular);
        }
    }
    Core::Resource::Release();
    Core::FreeTypeFace::ReleaseLibrary();
    unsetenv("FONTCONFIG_FILE");
}

}  // namespace Application
