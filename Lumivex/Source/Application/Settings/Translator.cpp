/*
 * Reads language files into sections of phrases and looks up texts in them. Create parses the
 * English resource, picks the wanted language from the user's setting or else from the locale, and
 * logs the outcome. The constructor registers the translator in a static pointer, through which
 * the static Translate finds it without being given an object. A lookup tries the chosen language
 * first and English second.
 */
#include "Application/Settings/Translator.h"

#include <algorithm>
#include <string_view>
#include <utility>

#include "Application/Settings/Configuration.h"
#include "Core/IO/MemoryStreamReader.h"
#include "Core/Log.h"
#include "Core/Resource.h"
#include "Core/Types/Locale.h"
#include "Core/Types/StringFormatter.h"

namespace Application {

using Core::Types::String;

namespace {

// Translate reads this without a lock, so the translator has to be made before, and destroyed
// after, other threads look up texts.
const Translator* instance = nullptr;

// Splits at the first blank. False without one.
bool TakeWord(std::u32string_view& text, std::u32string_view& word) {
    // "Phrase Close Close" gives the word "Phrase" and leaves "Close Close". Only one blank is
    // removed, so further ones stay at the front of the text. Without a blank both views are left
    // as they were.
    const size_t blank = text.find(U' ');
    if (blank == text.npos)
        return false;
    word = text.substr(0, blank);
    text.remove_prefix(blank + 1);
    return true;
}

void SkipAny(std::u32string_view& text, std::u32string_view characters) {
    // When nothing but the given characters is left, the search returns npos; the minimum turns
    // that into the whole length, as a prefix longer than the view may not be removed.
    text.remove_prefix(std::min(text.find_first_not_of(characters), text.size()));
}

}  // namespace

bool Translator::Language::Parse(Core::IO::StreamReader& reader) {
    constexpr std::u32string_view header[] = {U"Language", U"ISO", U"Version", U"Warnings",
                                              U"Author"};
    size_t headerLines = 0;
    while (reader.GetRemaining() != 0 && !reader.HasFailed()) {
        const String line = reader.ReadUtf8Line();
        // The views point into this line and end with it, so whatever is kept is copied into a
        // String.
        std::u32string_view text = line.View();
        std::u32string_view keyword;
        SkipAny(text, U"\t\n\r ");
        // Blank lines and lines of a single word are passed over, also between the lines of the
        // header.
        if (!TakeWord(text, keyword))
            continue;
        if (headerLines < std::size(header)) {
            // The five header lines must come in this order. Of the last three only the keyword is
            // checked, and their values are dropped.
            if (keyword != header[headerLines])
                return false;
            if (headerLines == 0)
                Name = String::FromUtf32(text);
            else if (headerLines == 1)
                IsoCode = String::FromUtf32(text);
            ++headerLines;
        } else if (keyword == U"Section") {
            sections.push_back({String::FromUtf32(text), {}});
        } else if (keyword == U"Phrase" && !sections.empty()) {
            // "Phrase Close Close the window" gives the key "Close" and the text "Close the
            // window". A phrase without a text, or before the first section, is dropped.
            std::u32string_view key;
            SkipAny(text, U" ");
            if (TakeWord(text, key))
                sections.back().phrases.push_back(
                    {String::FromUtf32(key), String::FromUtf32(text)});
        }
    }
    // Also false when the file ends within the header.
    return headerLines == std::size(header);
}

String Translator::Language::FindPhrase(const String& section, const String& key) const {
    // The first section of that name decides: a later one with the same name is not searched.
    const auto inSection = std::ranges::find(sections, section, &Section::name);
    if (inSection == sections.end())
        return nullptr;
    const auto phrase = std::ranges::find(inSection->phrases, key, &Phrase::key);
    return phrase == inSection->phrases.end() ? String() : phrase->text;
}

std::unique_ptr<Translator> Translator::Create() {
    std::vector<Language> languages;
    if (const auto* entry = Core::Resource::Find("Texts/English.v9l")) {
        Core::IO::MemoryStreamReader reader(entry->data, entry->size);
        if (Language english; english.Parse(reader))
            languages.push_back(std::move(english));
    }
    const String ofUser = Core::Types::Locale::GetInfo(Core::Types::Locale::Info::Language);
    const String setting = Configuration::ReadLanguageSetting();
    auto translator =
        std::make_unique<Translator>(std::move(languages), setting.IsNull() ? ofUser : setting);

    String message =
        String::FormatWithString(U"User's locale language is '{0}'", ofUser).ToString();
    const auto append = [&](const String& format, const String& argument) {
        message.Append(String::FormatWithString(format, argument).ToString());
    };
    // Either may be null here, when no language has the wanted code or "en". The outcome is logged
    // before the check at the end, so a failure leaves its trace too.
    const Language* chosen = translator->chosen;
    const Language* fallback = translator->fallback;
    if (!setting.IsNull())
        append(U", chosen language is '{0}'", setting);
    if (chosen)
        append(U", covered by {0}", chosen->Name);
    if (fallback && fallback != chosen)
        append(U", with fallback {0}", fallback->Name);
    Core::Log::Write(Core::Log::information, U"Application::Translator::Create", message);
    // When null is returned, the translator made above is destroyed on the way out and takes
    // itself out of the static pointer.
    return chosen || fallback ? std::move(translator) : nullptr;
}

Translator::Translator(std::vector<Language> given, const String& wantedIsoCode)
    : languages(std::move(given)) {
    // Sorting has to come before the two searches: they keep pointers to elements of the vector,
    // which would lead to other languages if the elements moved afterwards.
    std::ranges::stable_sort(
        languages, [](const Language& a, const Language& b) { return a.Name.Compare(b.Name) < 0; });
    chosen = FindLanguage(wantedIsoCode);
    fallback = FindLanguage(U"en");
    instance = this;
}

Translator::~Translator() {
    // A translator made later may have taken the place, and then stays registered.
    if (instance == this)
        instance = nullptr;
}

const Translator::Language* Translator::FindLanguage(const String& isoCode) const {
    const auto found = std::ranges::find(languages, isoCode, &Language::IsoCode);
    return found == languages.end() ? nullptr : &*found;
}

String Translator::Translate(const String& section, const String& key) {
    String text;
    if (instance && instance->chosen)
        text = instance->chosen->FindPhrase(section, key);
    // An empty text counts as missing, so a phrase left blank in the chosen language shows in
    // English.
    if (text.IsEmpty() && instance && instance->fallback)
        text = instance->fallback->FindPhrase(section, key);
    return text;
}

}  // namespace Application
