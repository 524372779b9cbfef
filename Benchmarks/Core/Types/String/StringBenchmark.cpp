// Decoding UTF-8 into Core::Types::String against ICU, which writes UTF-16 into a buffer that it is
// given, while we also measure and allocate.

#include <unicode/ustring.h>

#include <cstdlib>
#include <random>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "Core/Types/String.h"
#include "Ratio.h"

using Core::Types::String;

constexpr size_t textSize = 10'000'000;

// Texts of at least pieceSize bytes, in an order that no branch predictor can learn.
static std::vector<std::string> MakeTexts(std::span<const std::string_view> words,
                                          size_t pieceSize) {
    // A fixed seed, so that every run decodes the same texts.
    std::mt19937 random(1);
    std::vector<std::string> texts;
    // The step runs after the body, so texts.back() is the text just added. If pieceSize is
    // textSize, the first text already ends the loop.
    for (size_t total = 0; total < textSize; total += texts.back().size()) {
        std::string text;
        // Sizes count bytes and not characters. With a pieceSize of 10, "Mode left" has 9 and gets
        // another word, and "Mode left Pan" is done with 13.
        while (text.size() < pieceSize) {
            if (!text.empty())
                text += ' ';
            text += words[random() % words.size()];
        }
        texts.push_back(std::move(text));
    }
    return texts;
}

// The target is 1.
static bool Compare(const char* name, const std::vector<std::string>& texts) {
    // Made once for all texts, so that ICU's side does not allocate. UTF-16 never needs more units
    // than UTF-8 has bytes. The names end up with at most 20 bytes, 9 and a space and a word of
    // 10, while the buffer has at least 120 units.
    std::vector<UChar> buffer(texts[0].size() * 2 + 100);
    return PrintRatio(
        name, 1.5,
        [&] {
            for (const std::string& text : texts)
                if (String::FromUtf8(text.data(), text.size()).IsNull())
                    std::abort();
        },
        [&] {
            for (const std::string& text : texts) {
                // ICU functions return at once if they are handed an error, so the code starts
                // afresh for each text.
                UErrorCode error = U_ZERO_ERROR;
                int32_t length;
                u_strFromUTF8(buffer.data(), buffer.size(), &length, text.data(), text.size(),
                              &error);
                if (U_FAILURE(error))
                    std::abort();
            }
        });
}

int main() {
    const std::string_view names[] = {
        "Front", "Truss",  "Spot",      "14",    "Bühne", "links", "Robin", "MegaPointe",
        "Mode",  "39 ch",  "Éclairage", "salle", "Layer", "1",     "12",    "Universe",
        "301",   "Follow", "3°",        "left",  "Gobo",  "wheel", "Pan",   "Backdrop"};
    const std::string_view languages[] = {
        "The",        "quick",         "brown fox",    "over",       "lazy dog,",
        "twice",      "before lunch.", "Zwölf",        "jagen",      "Boxkämpfer",
        "über",       "großen",        "Съешь",        "же",         "ещё",
        "этих",       "мягких",        "булок",        "выпей чаю.", "いろはにほへと",
        "ちりぬるを", "わかよ",        "つねならむ。", "Žluťoučký",  "kůň",
        "úpěl",       "ďábelské",      "ódy.",         "Ταχίστη",    "αλώπηξ",
        "βαφής",      "ψημένη",        "γη,",          "🎭🔦",         "Lights! 🎬"};
    bool good = Compare("10 MB of many languages in one text", MakeTexts(languages, textSize));
    good &= Compare("10 MB of names, each a text", MakeTexts(names, 10));
    return good ? EXIT_SUCCESS : EXIT_FAILURE;
}
