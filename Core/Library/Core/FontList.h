#pragma once

#include <bitset>
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "Core/Destructable.h"
#include "Core/FreeTypeFace.h"
#include "Core/ReferenceCounted.h"
#include "Core/Types/Collections/PtrArrayList.h"
#include "Core/Types/LanguageTag.h"
#include "Core/Types/Ref.h"
#include "Core/Types/String.h"

namespace Core {

// A face of a list, and the characters that it has.
class FontListItem : public Destructable {
public:
    FontListItem(Types::Ref<FreeTypeFace> face, float scale,
                 const std::vector<char32_t>& characters);

    bool Covers(char32_t character) const;

    const Types::Ref<FreeTypeFace> Face;
    const float Scale;  // how much larger texts are drawn in this face than in others

private:
    struct Range {
        char32_t first, last;
    };

    std::bitset<0x8000> Coverage;  // of the characters below
    std::vector<Range> Ranges;     // of the others, in ascending order
};

// Faces that draw any text together. Of several that are equally good the first one is taken.
//
// Main thread only, as the faces are.
class FontList : public ReferenceCounted {
public:
    // The next list is asked for what this one does not have.
    explicit FontList(Types::Ref<FontList> next = nullptr) : Next(std::move(next)) {}

    void AddFace(Types::Ref<FreeTypeFace> face, float scale);  // not one without characters

    // The face that is made for a script, given by its four letters, and fits the language best.
    // Null when there is none.
    const FontListItem* FindFace(std::string_view script, const Types::LanguageTag& wanted);
    // The same among those that have the character, or else any that has it, or else the first of
    // this list. Null only for an empty list.
    const FontListItem* FindFace(std::string_view script, const Types::LanguageTag& wanted,
                                 char32_t character);

    // The desktop's interface font and, after it, fonts for all other characters that the system
    // can show. Null when the interface font cannot be used.
    static Types::Ref<FontList> CreateSystemFontList(bool bold,
                                                     Types::Ref<FontList> next = nullptr);
    // The same with given fonts. A link is "file,name" or, for a face that is drawn at 4/3 of the
    // others' size, "file,name,128,96".
    static Types::Ref<FontList> CreateFromLinks(std::span<const std::u32string> links, bool bold,
                                                Types::Ref<FontList> next = nullptr);

private:
    struct Scores {
        std::string script;
        Types::LanguageTag wanted;
        std::vector<uint32_t> ofItems;
        const FontListItem* best;
    };
    const Scores& GetScores(std::string_view script, const Types::LanguageTag& wanted);

    const Types::Ref<FontList> Next;
    Types::Collections::PtrArrayList<FontListItem> items;
    std::vector<std::unique_ptr<Scores>> scores;  // for each script and language that was asked for
};

}  // namespace Core
