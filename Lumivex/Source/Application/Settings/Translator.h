#pragma once

#include <memory>
#include <vector>

#include "Core/Destructable.h"
#include "Core/Types/String.h"

namespace Core::IO {
class StreamReader;
}

namespace Application {

// Every text for the user, in the user's language. The one translator is made at start-up, before
// anything shows a text, and does not change: phrases may be looked up on any thread.
class Translator : public Core::Destructable {
public:
    // As read from a language file: five lines about the file, then sections of phrases.
    //
    //   Language English
    //   ISO en
    //   Version 1
    //   Warnings 0
    //   Author Lumivex
    //
    //   Section Common
    //     Phrase Close Close
    class Language {
    public:
        // False when the first lines are not as above.
        bool Parse(Core::IO::StreamReader& reader);
        Core::Types::String FindPhrase(const Core::Types::String& section,
                                       const Core::Types::String& key) const;

        Core::Types::String Name;
        Core::Types::String IsoCode;

    private:
        struct Phrase {
            Core::Types::String key;
            Core::Types::String text;
        };
        struct Section {
            Core::Types::String name;
            std::vector<Phrase> phrases;
        };
        std::vector<Section> sections;
    };

    // With the languages of the resource pack. Null when none of them can be shown.
    static std::unique_ptr<Translator> Create();
    // English steps in for phrases that the wanted language lacks.
    Translator(std::vector<Language> languages, const Core::Types::String& wantedIsoCode);
    ~Translator() override;
    Translator(const Translator&) = delete;

    // Null for an unknown phrase, and while there is no translator.
    static Core::Types::String Translate(const Core::Types::String& section,
                                         const Core::Types::String& key);

    const std::vector<Language>& GetLanguages() const { return languages; }  // by name

private:
    const Language* FindLanguage(const Core::Types::String& isoCode) const;

    std::vector<Language> languages;
    const Language* chosen;
    const Language* fallback;
};

}  // namespace Application
