/*
 * Opens one font with both FreeType and HarfBuzz, keeps the two in step when axis values change,
 * and renders glyphs as coverage images. Open fills the axes and takes languages from the "meta"
 * table; ReadLanguageMetadata and DetectScripts can add more, and GetLanguageScore weighs them
 * against a wanted language. SetAxes and SetOpticalSize change the stored axes and hand them on
 * through ApplyVariation. All faces share one FreeType library handle, so InitializeLibrary has to
 * come before the first face and ReleaseLibrary after the last one is gone.
 */
#include "Core/FreeTypeFace.h"

#include <ft2build.h>
#include <hb.h>
#include <unicode/uscript.h>
#include FT_FREETYPE_H
#include FT_MULTIPLE_MASTERS_H
#include FT_SFNT_NAMES_H
#include FT_TRUETYPE_IDS_H
#include FT_TRUETYPE_TABLES_H

#include <algorithm>
#include <bitset>
#include <memory>
#include <mutex>
#include <string>

#include "Core/IO/StreamReader.h"
#include "Core/Resource.h"
#include "Core/Types/Collections/ValBuffer.h"
#include "Core/Types/StringFormatter.h"

namespace Core {

using Imaging::Image;
using Types::LanguageTag;
using Types::Ref;
using Types::String;

namespace {

FT_Library library = nullptr;
std::mutex libraryMutex;  // for opening and closing faces, which the library keeps a list of

constexpr FT_ULong opticalSizeTag = FT_MAKE_TAG('o', 'p', 's', 'z');
constexpr FT_ULong metaTag = FT_MAKE_TAG('m', 'e', 't', 'a');

// Needs four bytes from the offset on, which callers make sure of. The bytes 00 00 01 02 give 258.
uint32_t ReadBigEndian(std::span<const uint8_t> data, size_t offset) {
    return uint32_t{data[offset]} << 24 | uint32_t{data[offset + 1]} << 16 |
           uint32_t{data[offset + 2]} << 8 | data[offset + 3];
}

void AppendLanguage(std::vector<LanguageTag>& languages, String text,
                    bool allowFourLetterLanguage) {
    // Parse gets no text of its own, so the text has to be in the tag before the call.
    LanguageTag& tag = languages.emplace_back();
    tag.text = std::move(text);
    tag.Parse(allowFourLetterLanguage);
}

// Brings a pixel to the range from 0 to 255. Gray levels are stretched: level 2 of 5 gives 2 * 255
// / 4 = 127. In a mono bitmap a byte holds eight pixels, the leftmost in the highest bit: x = 10
// tests 0x20 of the second byte.
uint32_t GetCoverage(const FT_Bitmap& bitmap, const uint8_t* row, uint32_t x, uint32_t y) {
    switch (bitmap.pixel_mode) {
        case FT_PIXEL_MODE_GRAY:
            return row[x] * 255u / (bitmap.num_grays - 1u);
        case FT_PIXEL_MODE_MONO:
            return row[x / 8] & 0x80 >> x % 8 ? 255 : 0;
        default:
            return (x + y) & 2 ? 0x80 : 0;  // a pattern that shows what is wrong
    }
}

// Null when the font has no axes.
auto GetVariations(FT_Face face) {
    // Captures nothing, so that unique_ptr can create the deleter from its type alone.
    const auto release = [](FT_MM_Var* variations) { FT_Done_MM_Var(library, variations); };
    // Stays null when FreeType cannot read the axes, so that a failure looks like a font without
    // any.
    FT_MM_Var* variations = nullptr;
    if (FT_HAS_MULTIPLE_MASTERS(face))
        FT_Get_MM_Var(face, &variations);
    return std::unique_ptr<FT_MM_Var, decltype(release)>(variations);
}

}  // namespace

// Calls after a successful one change nothing. The handle is not guarded by the mutex, so this
// must not run beside the making of faces.
bool FreeTypeFace::InitializeLibrary() {
    return library || FT_Init_FreeType(&library) == 0;
}

// FreeType destroys faces that are still open along with the library, and their destructors would
// then close them a second time. The handle becomes null, so that the library can be initialized
// again.
void FreeTypeFace::ReleaseLibrary() {
    FT_Done_FreeType(std::exchange(library, nullptr));
}

// A name that has no ASCII form is treated like one that is not found.
Ref<FreeTypeFace> FreeTypeFace::CreateFromResource(const String& name) {
    const auto ascii = name.ToAscii();
    const Resource::Entry* entry = ascii ? Resource::Find(ascii.get()) : nullptr;
    if (!entry)
        return nullptr;
    // HarfBuzz uses the resource's bytes in place and gets no function to free them, so they have
    // to outlive the face.
    hb_blob_t* blob = hb_blob_create(reinterpret_cast<const char*>(entry->data), entry->size,
                                     HB_MEMORY_MODE_READONLY, nullptr, nullptr);
    const Ref<FreeTypeFace> face = CreateFromBlob(blob, name);
    // Gives up only the reference from hb_blob_create; the face has taken its own.
    hb_blob_destroy(blob);
    return face;
}

// A face that fails to open is destroyed here with its last reference, so the destructor has to
// cope with one that is half opened.
Ref<FreeTypeFace> FreeTypeFace::CreateFromBlob(hb_blob_t* blob, const String& name) {
    const Ref<FreeTypeFace> face = new FreeTypeFace(blob, name);
    return face->Open() ? face : nullptr;
}

FreeTypeFace::FreeTypeFace(hb_blob_t* blob, const String& name)
    : SourceName(name), blob(hb_blob_reference(blob)) {}

// FreeType reads the blob's memory without copying it, so its face is closed before the blob is
// given up. The HarfBuzz functions accept null, but for FreeType's face the check also saves
// taking the lock.
FreeTypeFace::~FreeTypeFace() {
    if (face) {
        const std::lock_guard lock(libraryMutex);
        FT_Done_Face(face);
    }
    hb_font_destroy(hbFont);
    hb_face_destroy(hbFace);
    hb_blob_destroy(blob);
}

// Stops at the first thing that rules the font out, and leaves what is already open to the
// destructor. Trouble with axes or languages does not rule it out: the font then just has none
// from there.
bool FreeTypeFace::Open() {
    hbFace = hb_face_create(blob, 0);
    hbFont = hb_font_create(hbFace);
    // HarfBuzz takes anything, but finds no glyphs in what it cannot read.
    if (hb_face_get_glyph_count(hbFace) == 0)
        return false;
    unsigned int size;
    const char* const data = hb_blob_get_data(blob, &size);
    {
        const std::lock_guard lock(libraryMutex);
        if (FT_New_Memory_Face(library, reinterpret_cast<const FT_Byte*>(data), size, 0, &face))
            return false;
    }
    // FreeType leaves out tables that reach beyond the end: then the font was cut off.
    FT_ULong tableCount = 0;
    // Asked without a tag, FreeType stores just the number of tables. If HarfBuzz counts 12 and
    // FreeType kept 11, the font is turned away.
    FT_Sfnt_Table_Info(face, 0, nullptr, &tableCount);
    if (!FT_IS_SCALABLE(face) || tableCount != hb_face_get_table_tags(hbFace, 0, nullptr, nullptr))
        return false;

    if (const auto variations = GetVariations(face)) {
        std::vector<FT_Fixed> values(variations->num_axis);
        if (!FT_Get_Var_Design_Coordinates(face, variations->num_axis, values.data()))
            for (FT_UInt i = 0; i < variations->num_axis; ++i) {
                // FreeType gives axis values in 16.16 fixed point: 26214400 / 65536 is 400.
                const FT_Var_Axis& axis = variations->axis[i];
                axes.push_back({uint32_t(axis.tag), values[i] / 65536.f, axis.minimum / 65536.f,
                                axis.maximum / 65536.f});
            }
    }

    // The first call has no buffer and only asks for the length. The limit of 4 MiB keeps a
    // damaged length from causing a huge allocation.
    FT_ULong length = 0;
    if (!FT_Load_Sfnt_Table(face, metaTag, 0, nullptr, &length) && length < 0x400000) {
        std::vector<uint8_t> table(length);
        if (!FT_Load_Sfnt_Table(face, metaTag, 0, table.data(), &length))
            ParseMetaTable(table, DesignLanguages, SupportedLanguages);
    }
    return true;
}

// Adds to both lists and leaves them as they are when the header is unusable. A map that is out of
// bounds or has another tag is skipped, and the ones after it are still read.
void FreeTypeFace::ParseMetaTable(std::span<const uint8_t> table,
                                  std::vector<LanguageTag>& designLanguages,
                                  std::vector<LanguageTag>& supportedLanguages) {
    // u32 each: version, flags, reserved, number of maps; then the maps: tag, offset, length.
    constexpr size_t headerSize = 16, mapSize = 12;
    if (table.size() < headerSize || ReadBigEndian(table, 0) != 1)
        return;
    // A font that names all languages there are stays far below. Maps may share their data, so
    // that a small table could otherwise hold languages without end.
    size_t allowance = 0x10000;
    // The count in the header is held to what fits: 40 bytes have room for (40 - 16) / 12 = 2
    // maps, whatever the header says.
    const size_t count =
        std::min<size_t>(ReadBigEndian(table, 12), (table.size() - headerSize) / mapSize);
    for (size_t i = 0; i < count; ++i) {
        const auto map = table.subspan(headerSize + i * mapSize, mapSize);
        const uint32_t tag = ReadBigEndian(map, 0), offset = ReadBigEndian(map, 4),
                       length = ReadBigEndian(map, 8);
        const bool isDesign = tag == FT_MAKE_TAG('d', 'l', 'n', 'g');
        // The offset is compared first, because table.size() - offset would wrap around for one
        // beyond the end.
        if ((!isDesign && tag != FT_MAKE_TAG('s', 'l', 'n', 'g')) || offset > table.size() ||
            length > std::min(table.size() - offset, allowance))
            continue;
        // If two maps share the same 40000 bytes, the first leaves 25536 and the second is
        // skipped.
        allowance -= length;
        const String text =
            String::FromUcs1(reinterpret_cast<const char*>(table.data() + offset), length);
        for (const String& language : text.Split(U", ", false, false))
            AppendLanguage(isDesign ? designLanguages : supportedLanguages, language, false);
    }
}

// FreeType reports glyph 0 at the end of the character map, which ends the loop. Characters mapped
// to glyph numbers that the font does not have are left out.
std::vector<char32_t> FreeTypeFace::GetCharacters() const {
    std::vector<char32_t> characters;
    FT_UInt glyph;
    // A map can go on beyond Unicode, for all of 32 bits.
    for (FT_ULong character = FT_Get_First_Char(face, &glyph); glyph && character <= 0x10FFFF;
         character = FT_Get_Next_Char(face, character, &glyph))
        if (glyph < FT_ULong(face->num_glyphs))
            characters.push_back(char32_t(character));
    return characters;
}

uint32_t FreeTypeFace::GetGlyphIndex(char32_t character) const {
    return FT_Get_Char_Index(face, character);
}

// These values belong to the face and not to its current size, so SetPixelSize does not change
// them.
FreeTypeFace::Metrics FreeTypeFace::GetMetrics() const {
    return {face->units_per_EM, face->ascender, face->descender, int32_t(face->bbox.xMin),
            int32_t(face->bbox.xMax)};
}

// Gathers one candidate for each kind of platform, then prefers an English Microsoft name, an
// English Macintosh name, a Microsoft name in another language, and last a Unicode or ISO one. The
// result is a default String when there is none.
String FreeTypeFace::GetSfntName(uint16_t nameId) const {
    std::optional<FT_SfntName> macintosh, microsoft, other;
    bool microsoftIsEnglish = false;
    for (FT_UInt i = 0; i < FT_Get_Sfnt_Name_Count(face); ++i) {
        FT_SfntName name;
        if (FT_Get_Sfnt_Name(face, i, &name) || name.name_id != nameId || name.string_len == 0)
            continue;
        switch (name.platform_id) {
            case TT_PLATFORM_APPLE_UNICODE:
                other = name;
                break;
            case TT_PLATFORM_ISO:
                // Only fills a gap, whereas a name from the Unicode platform replaces whatever is
                // there.
                if (!other)
                    other = name;
                break;
            case TT_PLATFORM_MACINTOSH:
                if (name.language_id == TT_MAC_LANGID_ENGLISH)
                    macintosh = name;
                break;
            case TT_PLATFORM_MICROSOFT: {
                if (name.encoding_id != TT_MS_ID_SYMBOL_CS &&
                    name.encoding_id != TT_MS_ID_UNICODE_CS && name.encoding_id != TT_MS_ID_UCS_4)
                    break;
                // The low ten bits hold the language and the rest the country: 0x409 and 0x809
                // both give 9.
                const bool isEnglish = (name.language_id & 0x3FF) == 9;  // of any country
                // The first name is kept until an English one turns up.
                if (!microsoft || isEnglish)
                    microsoft = name;
                microsoftIsEnglish |= isEnglish;
                break;
            }
        }
    }
    if (macintosh && !microsoftIsEnglish)
        return String::FromUcs1(reinterpret_cast<const char*>(macintosh->string),
                                macintosh->string_len);
    const auto& chosen = microsoft ? microsoft : other;
    if (!chosen)
        return {};
    // These names are stored as 16-bit units, high byte first: 00 41 is "A". An odd byte at the
    // end is ignored.
    std::u16string units;
    for (FT_UInt i = 0; i + 1 < chosen->string_len; i += 2)
        units += char16_t(chosen->string[i] << 8 | chosen->string[i + 1]);
    return String::FromUtf16(units.data(), units.size());
}

void FreeTypeFace::ReadLanguageMetadata(IO::StreamReader& reader) {
    // Of a line `languages: "hy_Armn"  # Armenian`
    for (String line = reader.ReadUcs1Line(); !line.IsNull(); line = reader.ReadUcs1Line()) {
        if (!line.StartsWith(U"languages"))
            continue;
        const std::u32string_view text = line.View();
        // Without any quote, start + 1 wraps around to 0 and the second search finds nothing
        // either. The check below covers both.
        const size_t start = text.find(U'"'), end = text.find(U'"', start + 1);
        if (start == text.npos || end == text.npos)
            continue;
        // "hy_Armn" becomes the tag hy-Armn. Text with fewer than two parts is skipped, and parts
        // after the second are dropped.
        const auto parts = line.Substring(start + 1, end).Split(U"_", false, false);
        if (parts.GetCount() >= 2 && !parts[0].IsEmpty() && !parts[1].IsEmpty())
            AppendLanguage(
                DesignLanguages,
                String::FormatWithString(U"{0}-{1}", parts[0]).AddArgument(parts[1]).ToString(),
                true);
    }
}

// Adds a tag for each script that occurs at least once, made of the script's four-letter name
// alone, such as "Latn".
void FreeTypeFace::DetectScripts() {
    std::bitset<USCRIPT_CODE_LIMIT> scripts;
    for (const char32_t character : GetCharacters()) {
        // Starts afresh for each character, since ICU functions do nothing when they are handed an
        // earlier error.
        UErrorCode error = U_ZERO_ERROR;
        scripts.set(uscript_getScript(UChar32(character), &error));
    }
    // Inherited marks and unassigned characters do not tell which script a font is for.
    scripts.reset(USCRIPT_INHERITED);
    scripts.reset(USCRIPT_UNKNOWN);
    for (int script = 0; script < USCRIPT_CODE_LIMIT; ++script)
        if (scripts[script])
            AppendLanguage(DesignLanguages,
                           String::FromUcs1(uscript_getShortName(UScriptCode(script))), false);
}

uint32_t FreeTypeFace::GetLanguageScore(std::string_view script, const LanguageTag& wanted) const {
    const auto fits = [script](const LanguageTag& language) {
        // Only the script that is asked for is put in lower case, so "Latn" is found where
        // language.script holds "latn".
        return std::ranges::equal(language.script, script, {}, {}, [](char letter) {
            return letter >= 'A' && letter <= 'Z' ? char(letter + 'a' - 'A') : letter;
        });
    };
    // Every font is made for digits and punctuation, whether or not its list of languages says so.
    if (script != "Zyyy" && std::ranges::none_of(DesignLanguages, fits) &&
        std::ranges::none_of(SupportedLanguages, fits))
        return 0;
    const auto findBest = [&wanted](const std::vector<LanguageTag>& languages) {
        uint32_t best = 0;
        for (const LanguageTag& language : languages)
            best = std::max(best, wanted.Match(language));
        return best;
    };
    // Supported languages are looked at only when no design language matches. A match of 30 counts
    // 130 among the former's betters, the design languages, but 80 among the supported ones.
    if (const uint32_t best = findBest(DesignLanguages))
        return 100 + best;
    const uint32_t best = findBest(SupportedLanguages);
    return best ? 50 + best : 0;
}

// Leaves the face alone; the result takes effect through SetAxes. Without a fitting style it holds
// the current values.
std::vector<FreeTypeFace::VariationAxis> FreeTypeFace::GetNamedInstanceAxes(
    const String& style) const {
    std::vector<VariationAxis> result = axes;
    const auto variations = GetVariations(face);
    if (!variations)
        return result;
    // "Bold" rather than "Bold Condensed".
    const String wanted = style.ToLower();
    const FT_Var_Named_Style* best = nullptr;
    size_t shortest = SIZE_MAX;
    for (FT_UInt i = 0; i < variations->num_namedstyles; ++i) {
        const FT_Var_Named_Style& instance = variations->namedstyle[i];
        const String name = GetSfntName(uint16_t(instance.strid)).ToLower();
        const size_t length = name.GetLength();
        // The shortest name that contains the style wins, and the first one among equals.
        if (length < shortest && name.View().find(wanted.View()) != std::u32string_view::npos) {
            best = &instance;
            shortest = length;
        }
    }
    // The coordinates are in 16.16 fixed point and in the order of the font's axes. They are held
    // to each axis's range.
    if (best)
        for (size_t i = 0; i < result.size(); ++i)
            result[i].value =
                std::max(result[i].minimum, std::min(best->coords[i] / 65536.f, result[i].maximum));
    return result;
}

// Expects the font's axes in the order of GetAxes, because ApplyVariation passes values by
// position and not by tag.
void FreeTypeFace::SetAxes(const std::vector<VariationAxis>& changed) {
    if (axes == changed)
        return;
    axes = changed;
    ApplyVariation();
}

void FreeTypeFace::SetOpticalSize(float points) {
    const auto axis = std::ranges::find(axes, opticalSizeTag, &VariationAxis::tag);
    if (axis == axes.end())
        return;
    // On an axis from 8 to 144, a size of 6 points gives 8.
    const float value = std::max(axis->minimum, std::min(points, axis->maximum));
    if (axis->value == value)
        return;
    axis->value = value;
    ApplyVariation();
}

// FreeType goes first: if it refuses the values, HarfBuzz keeps its old ones too, so that text is
// not shaped for other outlines than those drawn.
void FreeTypeFace::ApplyVariation() {
    std::vector<FT_Fixed> fixed;
    std::vector<float> values;
    for (const VariationAxis& axis : axes) {
        fixed.push_back(FT_Fixed(axis.value * 65536));
        values.push_back(axis.value);
    }
    if (FT_Set_Var_Design_Coordinates(face, FT_UInt(fixed.size()), fixed.data()))
        return;
    hb_font_set_var_coords_design(hbFont, values.data(), unsigned(values.size()));
    const auto opticalSize = std::ranges::find(axes, opticalSizeTag, &VariationAxis::tag);
    if (opticalSize != axes.end())
        hb_font_set_ptem(hbFont, opticalSize->value);
}

// Only FreeType is told; HarfBuzz's font stays as it is. The stored size starts at 0, so the first
// real size gets through.
void FreeTypeFace::SetPixelSize(uint32_t size) {
    if (pixelSize == size)
        return;
    pixelSize = size;
    FT_Set_Pixel_Sizes(face, size, size);
}

std::optional<FreeTypeFace::GlyphPlacement> FreeTypeFace::RenderGlyph(uint32_t glyph, int32_t shift,
                                                                      Ref<Image>& image) {
    // In 1/64 pixels, so a shift of 32 is half a pixel.
    FT_Vector delta{shift, 0};
    FT_Set_Transform(face, nullptr, &delta);
    const bool rendered = !FT_Load_Glyph(face, glyph, FT_LOAD_DEFAULT) &&
                          !FT_Render_Glyph(face->glyph, FT_RENDER_MODE_NORMAL);
    // The transform stays with the face, so it is reset before the result is looked at, or a
    // failure would leave it to later glyphs.
    FT_Set_Transform(face, nullptr, nullptr);
    if (!rendered)
        return {};
    const FT_Bitmap& bitmap = face->glyph->bitmap;
    // A larger image is kept, and its pixels outside the new bitmap keep their old content. Only
    // the returned width and height tell which part is valid.
    if (!image || image->width < bitmap.width || image->height < bitmap.rows) {
        // A blank has no pixels, but is drawn all the same.
        image = Image::Create(Types::Uuid::CreateRandom(), std::max(bitmap.width, 1u),
                              std::max(bitmap.rows, 1u), true);
        if (!image)
            return {};
    }
    uint32_t* row = image->GetBgraPixels();
    const uint8_t* source = bitmap.buffer;
    // Image rows lie image->width pixels apart, bitmap rows pitch bytes, which may include
    // padding. Multiplying repeats the coverage in all four bytes: 0x80 becomes 0x80808080.
    for (uint32_t y = 0; y < bitmap.rows; ++y, row += image->width, source += bitmap.pitch)
        for (uint32_t x = 0; x < bitmap.width; ++x)
            row[x] = GetCoverage(bitmap, source, x, y) * 0x01010101u;
    ++image->revision;
    // The advance is rounded from 1/64 pixels: 672, or 10.5 pixels, gives 704 / 64 = 11.
    return GlyphPlacement{bitmap.width, bitmap.rows, face->glyph->bitmap_left,
                          face->glyph->bitmap_top, int32_t((face->glyph->advance.x + 32) / 64)};
}

}  // namespace Core
