/*
 * Looks up a part id in a fixed table and translates its phrase, or formats the id when the table
 * lacks it.
 */
#include "UI/Support/Editing/MaterialPartNames.h"

#include "Application/Settings/Translator.h"
#include "Core/Types/StringFormatter.h"

namespace UI::Support {

using Core::Types::String;

String GetMaterialPartName(uint32_t part) {
    struct Phrase {
        String section, key;
    };
    // Built once, at the first call. It holds keys instead of translated texts, so each call
    // translates anew. Several ids may share a phrase, as 0x210001 and 0x280001 do for the floor.
    static const std::pair<uint32_t, Phrase> names[] = {
        {0x1E0001, {U"Common", U"Common"}},   {0x270001, {U"Common", U"Common"}},
        {0x1F0001, {U"Actor", U"Hair"}},      {0x1F0002, {U"Actor", U"Skin"}},
        {0x1F0005, {U"Actor", U"Shirt"}},     {0x1F0006, {U"Actor", U"Pants"}},
        {0x1F0007, {U"Actor", U"Shoes"}},     {0x210001, {U"Common", U"Floor"}},
        {0x280001, {U"Common", U"Floor"}},    {0x210002, {U"Common", U"Walls"}},
        {0x280002, {U"Common", U"Walls"}},    {0x510001, {U"Polygon", U"Top"}},
        {0x510002, {U"Polygon", U"Bottom"}},  {0x510003, {U"Polygon", U"Side"}},
        {0x290001, {U"Speaker", U"Cabinet"}}, {0x290002, {U"Speaker", U"Front"}},
        {0x2B0001, {U"StageDeck", U"Deck"}},  {0x2B0002, {U"StageDeck", U"Support"}},
    };
    for (const auto& [id, phrase] : names) {
        if (id == part)
            return Application::Translator::Translate(phrase.section, phrase.key);
    }
    // An id outside the table, such as 0x2B0003, comes back as the text 0x2B0003.
    return String::Formatter(U"{0}").AddPrintfArgument("0x%X", part).ToString();
}

}  // namespace UI::Support
