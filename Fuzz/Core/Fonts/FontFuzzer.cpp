/*
 * Loads the input as a font and calls the face's queries, settings and renderer in turn, looking
 * for crashes. The language table is parsed first, straight from the bytes, so inputs that are no
 * font still exercise that parser.
 */
#include <hb.h>

#include <cstdlib>
#include <vector>

#include "Core/FreeTypeFace.h"

// The input is a font, to begin with Tests/Core/Fonts/Boxes.ttf, and also its table of languages.

using namespace Core;

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static const bool ready = FreeTypeFace::InitializeLibrary();
    if (!ready)
        std::abort();

    std::vector<Types::LanguageTag> design, supported;
    FreeTypeFace::ParseMetaTable({data, size}, design, supported);

    // The blob refers to the input without copying it, so the face must not outlive this call.
    hb_blob_t* blob = hb_blob_create(reinterpret_cast<const char*>(data), unsigned(size),
                                     HB_MEMORY_MODE_READONLY, nullptr, nullptr);
    const Types::Ref<FreeTypeFace> face = FreeTypeFace::CreateFromBlob(blob, U"Input");
    hb_blob_destroy(blob);
    if (!face)
        return 0;
    face->GetSfntName(1);
    face->DetectScripts();
    face->SetAxes(face->GetNamedInstanceAxes(U"Bold"));
    face->SetOpticalSize(12);
    face->SetPixelSize(12);
    Types::Ref<Imaging::Image> image;
    for (uint32_t glyph = 0; glyph < 4; ++glyph)
        face->RenderGlyph(glyph, 16, image);
    return 0;
}
