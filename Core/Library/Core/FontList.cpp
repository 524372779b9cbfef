/*
 * Picks a font face for a script and language and, if asked, for one character. A list holds faces
 * with their scale and the characters they cover, and goes on to its next list when it has no
 * match itself. The scores for a script and language are worked out at the first request and kept
 * until a face is added. Lists of system fonts are built from text links that name a file and a
 * face.
 */
#include "Core/FontList.h"

#include <hb.h>

#include <algorithm>

#include "Core/Types/Collections/ValBuffer.h"
#include "Platform/System/Files.h"
#include "Platform/System/Fonts.h"

namespace Core {

using Types::LanguageTag;
using Types::Ref;
using Types::String;

FontListItem::FontListItem(Ref<FreeTypeFace> face, float scale,
                           const std::vector<char32_t>& characters)
    : Face(std::move(face)), Scale(scale) {
    // The characters must come in ascending order, since Covers searches the ranges as sorted.
    // Past the bitset, 5000, 5001, 5002 and 5005 would become the ranges 5000 to 5002 and 5005 to
    // 5005.
    for (const char32_t character : characters) {
        if (character < Coverage.size())
            Coverage.set(character);
        else if (!Ranges.empty() && character == Ranges.back().last + 1)
            Ranges.back().last = character;
        else
            Ranges.push_back({character, character});
    }
}

bool FontListItem::Covers(char32_t character) const {
    if (character < Coverage.size())
        return Coverage[character];
    // Finds the first range that ends at or after the character. With the ranges 5000 to 5002 and
    // 5005 to 5005, 5003 finds the second, which starts too late, so it is not covered.
    const auto range = std::ranges::lower_bound(Ranges, character, {}, &Range::last);
    return range != Ranges.end() && range->first <= character;
}

void FontList::AddFace(Ref<FreeTypeFace> face, float scale) {
    const std::vector<char32_t> characters = face->GetCharacters();
    // A list may thus still be empty after this call, which CreateFromLinks checks.
    if (characters.empty())
        return;
    items.Add(std::make_unique<FontListItem>(std::move(face), scale, characters));
    // Kept scores have one entry for each item and may name another best face, so a new item
    // outdates them.
    scores.clear();
}

const FontList::Scores& FontList::GetScores(std::string_view script, const LanguageTag& wanted) {
    for (const auto& known : scores)
        if (known->script == script && known->wanted == wanted)
            return *known;
    // Allocated one by one, so that references handed out survive growth of the vector. They end
    // with the next AddFace.
    auto& added = *scores.emplace_back(
        std::make_unique<Scores>(Scores{std::string(script), wanted, {}, nullptr}));
    uint32_t highest = 0;
    for (const FontListItem* item : items) {
        const uint32_t score = item->Face->GetLanguageScore(script, wanted);
        added.ofItems.push_back(score);
        // The first of equals wins, and a face that scores 0 is never the best. If all do,
        // FindFace moves on to the next list.
        if (score > highest) {
            highest = score;
            added.best = item;
        }
    }
    return added;
}

const FontListItem* FontList::FindFace(std::string_view script, const LanguageTag& wanted) {
    for (FontList* list = this; list; list = list->Next.Get())
        if (const FontListItem* best = list->GetScores(script, wanted).best)
            return best;
    return nullptr;
}

const FontListItem* FontList::FindFace(std::string_view script, const LanguageTag& wanted,
                                       char32_t character) {
    for (FontList* list = this; list; list = list->Next.Get()) {
        const std::vector<uint32_t>& ofItems = list->GetScores(script, wanted).ofItems;
        const FontListItem* best = nullptr;
        uint32_t highest = 0;
        // Here a face that scores 0 will do if it covers the character. Of three covering faces
        // with scores 0, 2 and 2, the second is taken.
        for (uint32_t i = 0; i < list->items.GetCount(); ++i)
            if (list->items[i]->Covers(character) && (!best || ofItems[i] > highest)) {
                best = list->items[i];
                highest = ofItems[i];
            }
        if (best)
            return best;
    }
    // No list covers the character, so the first face of this one has to serve. Null only if this
    // list is empty.
    return items.IsEmpty() ? nullptr : items[0];
}

static Ref<FreeTypeFace> LoadSystemFace(const String& path, const String& name, bool bold) {
    // Mapped, not read: of most fonts a text needs nothing, and together they are large.
    hb_blob_t* const blob =
        hb_blob_create_from_file(Platform::System::EncodePath(path.View()).c_str());
    const Ref<FreeTypeFace> face = FreeTypeFace::CreateFromBlob(blob, name);
    // Gives back this function's own reference, whether or not a face was made.
    hb_blob_destroy(blob);
    if (face) {
        face->SetAxes(face->GetNamedInstanceAxes(bold ? String(U"Bold") : String(U"Regular")));
        if (face->DesignLanguages.empty() && face->SupportedLanguages.empty())
            face->DetectScripts();
    }
    return face;
}

Ref<FontList> FontList::CreateSystemFontList(bool bold, Ref<FontList> next) {
    return CreateFromLinks(Platform::System::ListInterfaceFonts(bold), bold, std::move(next));
}

Ref<FontList> FontList::CreateFromLinks(std::span<const std::u32string> links, bool bold,
                                        Ref<FontList> next) {
    const Ref<FontList> list = new FontList(std::move(next));
    std::vector<String> names, files;
    const auto isNew = [](std::vector<String>& known, const String& text) {
        if (std::ranges::find(known, text) != known.end())
            return false;
        known.push_back(text);
        return true;
    };
    for (const std::u32string& link : links) {
        const auto fields = String::FromUtf32(link).Split(U",", false, false);
        // Fields 0 and 1 are the file and the face name. The name is checked first and stays known
        // even if the link is then skipped for its file.
        if (fields.GetCount() < 2 || !isNew(names, fields[1]) || !isNew(files, fields[0]))
            continue;
        if (Ref<FreeTypeFace> face = LoadSystemFace(fields[0], fields[1], bold)) {
            float scale = 1;
            // Sizes of 128 and 96 give a scale of 1.33. Asking for at least 1 also keeps a zero
            // out of the division.
            if (fields.GetCount() >= 4 && fields[2].ToFloat() >= 1 && fields[3].ToFloat() >= 1)
                scale = fields[2].ToFloat() / fields[3].ToFloat();
            list->AddFace(std::move(face), scale);
        }
        if (list->items.IsEmpty())
            break;  // the others only complete the first one
    }
    // Without a face of its own the list is dropped, and the caller gets null, not `next`.
    return list->items.IsEmpty() ? nullptr : list;
}

}  // namespace Core
