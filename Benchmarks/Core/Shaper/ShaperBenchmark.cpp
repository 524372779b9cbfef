// Shaping labels against HarfBuzz alone, which is told the font, script and direction of every run
// that we have to find out.

#include "Core/Shaper.h"

#include <hb.h>

#include <cstdlib>
#include <span>
#include <string>
#include <vector>

#include "Core/IO/MemoryStreamReader.h"
#include "Core/Resource.h"
#include "Core/Types/StringFormatter.h"
#include "Ratio.h"

using Core::FontList;
using Core::FreeTypeFace;
using Core::Resource;
using Core::Shaper;
using Core::Types::LanguageTag;
using Core::Types::Ref;
using Core::Types::String;

static Ref<FontList> LoadFonts() {
    const Ref<FontList> list = new FontList;
    for (const std::string family : {"NotoSans", "NotoSansArmenian", "NotoSansThai"}) {
        const std::string name = "Fonts/" + family;
        // A family has two resources, for example "Fonts/NotoSansThai-Regular.ttf" for the glyphs
        // and "Fonts/NotoSansThai.pb" for its languages.
        const Ref<FreeTypeFace> face =
            FreeTypeFace::CreateFromResource(String::FromUcs1((name + "-Regular.ttf").c_str()));
        const Resource::Entry* languages = Resource::Find((name + ".pb").c_str());
        Core::IO::MemoryStreamReader reader(languages->data, languages->size);
        face->ReadLanguageMetadata(reader);
        face->DetectScripts();
        list->AddFace(face, 1);
    }
    return list;
}

// The target is 1.5.
static bool Compare(const char* name, const Ref<FontList>& fonts, std::span<const String> words) {
    // The labels keep a pointer to this tag, so it has to outlive them and is parsed before they
    // are shaped.
    LanguageTag english{U"en"};
    english.Parse(true);
    std::vector<Shaper::TextItem> labels;
    for (uint32_t i = 0; i < 1000; ++i) {
        // The appended number makes all labels different although there are only seven words:
        // label 8 takes words[1] and becomes "Intensity 8".
        String text = words[i % words.size()];
        text.Append(String::FormatWithInt(U" {0}", i).ToString());
        labels.push_back({text, 48, 12, 12, &english, fonts});
    }
    // Shaping once in advance, untimed, yields the face, start and length of each run. The
    // HarfBuzz side below takes them as given, so it pays for none of the work of finding them.
    std::vector<Shaper::GlyphRuns> known(labels.size());
    for (size_t i = 0; i < labels.size(); ++i)
        Shaper().Shape(labels[i], known[i]);

    hb_buffer_t* const buffer = hb_buffer_create();
    const hb_language_t language = hb_language_from_string("en", -1);
    const bool good = PrintRatio(
        name, 2,
        [&] {
            for (const Shaper::TextItem& label : labels) {
                Shaper::GlyphRuns runs;
                Shaper().Shape(label, runs);
                Use(runs);
            }
        },
        [&] {
            for (size_t i = 0; i < labels.size(); ++i)
                for (const Shaper::GlyphRun& run : known[i]) {
                    // Clearing keeps the buffer's memory but drops direction, script and language,
                    // which is why they are set again for each run.
                    hb_buffer_clear_contents(buffer);
                    // HarfBuzz gets the whole text, ended by its terminator because of the -1, and
                    // shapes the part from run.start on. The characters around that part serve as
                    // context.
                    hb_buffer_add_utf32(buffer,
                                        reinterpret_cast<const uint32_t*>(labels[i].text.GetText()),
                                        -1, run.start, int(run.length));
                    // Direction and script can be constants because the labels consist of Latin
                    // words and digits. Labels in other scripts would need values for each run.
                    hb_buffer_set_direction(buffer, HB_DIRECTION_LTR);
                    hb_buffer_set_script(buffer, HB_SCRIPT_LATIN);
                    hb_buffer_set_language(buffer, language);
                    hb_shape(run.item->Face->GetHarfBuzzFont(), buffer, nullptr, 0);
                }
        });
    hb_buffer_destroy(buffer);
    return good;
}

int main() {
    // Fonts are loaded from resources, so both steps must have succeeded before LoadFonts runs.
    if (!Resource::Initialize() || !FreeTypeFace::InitializeLibrary())
        return EXIT_FAILURE;
    const String words[] = {U"Gobo",  U"Intensity", U"Pan",  U"Layer",
                            U"Color", U"Universe",  U"Robin"};
    const bool good = Compare("1,000 short labels", LoadFonts(), words);
    return good ? EXIT_SUCCESS : EXIT_FAILURE;
}
