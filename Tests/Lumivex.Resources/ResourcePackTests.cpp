/*
 * Opens the resource pack and checks that its meshes, pictures and fonts can be used and not just
 * found. The fixture opens the pack before each test and releases it afterwards, so entries must
 * not be kept from one test to the next. Two tests also walk through the list of the pack, whose
 * lines hold a name, a tab and a file, so that new entries are covered without a change here.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>
#include <fstream>
#include <string>

#include "Core/FontList.h"
#include "Core/IO/BlockTree.h"
#include "Core/IO/MemoryStreamReader.h"
#include "Core/Imaging/Image.h"
#include "Core/Resource.h"
#include "Core/Types/Composite/Vector3f.h"
#include "Support/PrintString.h"

namespace {

using Core::FontList;
using Core::FreeTypeFace;
using Core::Resource;
using Core::IO::BlockTree;
using Core::IO::MemoryStreamReader;
using Core::IO::StreamingContext;
using Core::Types::LanguageTag;
using Core::Types::Ref;
using Core::Types::String;
using Core::Types::Composite::Vector3f;

class ResourcePackTests : public testing::Test {
protected:
    void SetUp() override { ASSERT_TRUE(Resource::Initialize()); }
    ~ResourcePackTests() override { Resource::Release(); }
};

// Each part lies where the figure expects it, in its own unit, and its surface faces outwards.
TEST_F(ResourcePackTests, HoldsTheMeshesOfActors) {
    // The limits are bounds and not exact sizes: no corner may lie outside them, but a part may be
    // smaller.
    const struct {
        const char* name;
        float lowest, highest;  // y
    } parts[] = {
        {"ActorHeadBase", -0.10f, 0.23f},
        {"ActorHeadEyes", 0.09f, 0.12f},
        {"ActorHeadLips", 0.03f, 0.06f},
        {"ActorHeadHairShort", 0.04f, 0.24f},
        {"ActorHeadHairLong", -0.11f, 0.24f},
        {"ActorHeadMoustache", 0.04f, 0.07f},
        {"ActorHeadBeard", -0.03f, 0.12f},
        {"ActorHandOpenRight", -0.19f, 0.02f},
        {"ActorHandClosedLeft", -0.14f, 0.02f},
        {"ActorShoePlainRight", -0.078f, -0.01f},
        {"ActorShoePlainRightFoot", -0.06f, 0.02f},
        {"ActorShoePlainRightHeel", -0.078f, -0.06f},
        {"ActorShoeHighHeelRight", -0.102f, 0.f},
        {"ActorShoeHighHeelRightFoot", -0.1f, 0.02f},
    };
    for (const auto& part : parts) {
        SCOPED_TRACE(part.name);
        const auto* entry = Resource::Find(("Models/" + std::string(part.name) + ".v9r").c_str());
        ASSERT_TRUE(entry);
        const auto tree = BlockTree::ReadFromMemory(entry->data, entry->size);
        ASSERT_TRUE(tree);
        EXPECT_EQ(tree->GetName(), U"BodyResource");
        const BlockTree* model = tree->FindChild(U"BodyModel");
        ASSERT_TRUE(model);
        StreamingContext context;
        // The line count starts at 1, so that a read which leaves it alone fails the check for 0.
        // In the same way, a triangle count left at 0 fails below.
        uint32_t count = 0, lines = 1;
        EXPECT_TRUE(model->ReadUInt32(context, U"VNTMCPolygonCount", count));
        EXPECT_TRUE(model->ReadUInt32(context, U"LineCount", lines));
        EXPECT_EQ(lines, 0u);
        const auto triangles = model->FindChild(U"VNTMCPolygons")->GetData();
        // Each triangle takes 124 bytes, so 100 of them need exactly 12400. The loop relies on
        // this to stay within the data.
        ASSERT_EQ(triangles.size(), count * 124);
        ASSERT_GT(count, 50u);

        // Both start beyond the limits in the table, on the wrong side, so the first corners
        // replace them.
        float lowest = 1, highest = -1;
        uint32_t outward = 0;
        for (uint32_t i = 0; i < count; ++i) {
            Vector3f corners[6];  // three positions, three normals
            // Only the positions and normals at the start of each record are copied; the rest is
            // not looked at.
            std::memcpy(corners, &triangles[i * 124], sizeof corners);
            for (int k = 0; k < 3; ++k) {
                lowest = std::min(lowest, corners[k].y);
                highest = std::max(highest, corners[k].y);
                EXPECT_NEAR(corners[3 + k].GetLength(), 1, 1e-3);
            }
            // The order of the corners decides where the face points: (0,0,0), (1,0,0), (0,1,0)
            // gives (0,0,1). With three normals of (0,0,1) the product is 3, so the face counts as
            // outward.
            const Vector3f face = (corners[1] - corners[0]).Cross(corners[2] - corners[0]);
            outward += face.Dot(corners[3] + corners[4] + corners[5]) > 0;
        }
        EXPECT_GE(lowest, part.lowest);
        EXPECT_LE(highest, part.highest);
        EXPECT_GT(outward, count * 0.8);  // pupils are turned away on purpose
    }
}

TEST_F(ResourcePackTests, HoldsPicturesThatOpen) {
    std::ifstream list(PACK_LIST);
    int count = 0;
    for (std::string name, file; std::getline(list, name, '\t') && std::getline(list, file);) {
        if (name.ends_with(".png") || name.ends_with(".jpg")) {
            EXPECT_TRUE(Resource::LoadImage(name.c_str(), true)) << name;
            ++count;
        }
    }
    // A list that is missing or empty would skip the loop and pass without this check.
    EXPECT_GT(count, 50);
    EXPECT_FALSE(Resource::LoadImage("Images/Missing.png", true));
}

TEST_F(ResourcePackTests, TheMetalOfTrussesHasItsStreaksUpright) {
    const auto picture = Resource::LoadImage("Textures/AluTruss_Metal009_1K_Color.jpg", false);
    ASSERT_TRUE(picture && picture->GetBgraPixels());
    const auto getGreen = [&](uint32_t x, uint32_t y) {
        // Green is the second lowest byte of a pixel: 0xFF223344 gives 0x33. The shift binds
        // tighter than the mask, so no brackets are needed.
        return int(picture->GetBgraPixels()[y * picture->width + x] >> 8 & 0xFF);
    };
    int64_t along = 0, across = 0;
    // Adding 1 on the left leaves out the last row, which has no neighbour below, and does not
    // wrap round as height - 1 would for a height of 0.
    for (uint32_t y = 0; y + 1 < picture->height; ++y) {
        for (uint32_t x = 0; x + 1 < picture->width; ++x) {
            along += std::abs(getGreen(x, y + 1) - getGreen(x, y));
            across += std::abs(getGreen(x + 1, y) - getGreen(x, y));
        }
    }
    // Along an upright streak the colour hardly changes, across it a lot. A picture of one colour
    // fails too, as both sums are then 0.
    EXPECT_GT(across, 2 * along);
}

// The same character looks different in Japan and China, so the language must choose the font.
TEST_F(ResourcePackTests, HoldsAFontForEachLanguage) {
    // Must come before the first face is made, and the release at the end after the last one is
    // gone.
    ASSERT_TRUE(FreeTypeFace::InitializeLibrary());
    for (const std::string weight : {"-Regular", "-Bold"}) {
        const Ref<FontList> list = new FontList;
        for (const std::string family : {"", "Armenian", "JP", "KR", "Thai", "SC", "TC", "HK"}) {
            const std::string name = "Fonts/NotoSans" + family;
            // The families with two letters are stored as .otf, the others as .ttf, so JP in bold
            // is Fonts/NotoSansJP-Bold.otf.
            const bool isCut = family.size() == 2;
            const Ref<FreeTypeFace> face = FreeTypeFace::CreateFromResource(
                String::FromUcs1((name + weight + (isCut ? ".otf" : ".ttf")).c_str()));
            // The name has no weight in it, so both weights share one language file.
            const Resource::Entry* languages = Resource::Find((name + ".pb").c_str());
            ASSERT_TRUE(face && languages) << name;
            MemoryStreamReader reader(languages->data, languages->size);
            face->ReadLanguageMetadata(reader);
            face->DetectScripts();
            list->AddFace(face, 1);
        }
        // Four languages ask for the same character, U+76F4, so only the language can lead to four
        // different fonts. The names end with the dash, or NotoSans would also match NotoSansJP.
        const struct {
            String language, font;
            const char* script;
            char32_t character;
        } cases[] = {
            {U"en", U"Fonts/NotoSans-", "Latn", U'A'},
            {U"hy", U"Fonts/NotoSansArmenian-", "Armn", U'\u0531'},
            {U"th", U"Fonts/NotoSansThai-", "Thai", U'\u0E01'},
            {U"ja", U"Fonts/NotoSansJP-", "Hani", U'\u76F4'},
            {U"ko", U"Fonts/NotoSansKR-", "Hani", U'\u76F4'},
            {U"zh-Hans-CN", U"Fonts/NotoSansSC-", "Hani", U'\u76F4'},
            {U"zh-Hant-TW", U"Fonts/NotoSansTC-", "Hani", U'\u76F4'},
            {U"zh-Hant-HK", U"Fonts/NotoSansHK-", "Hani", U'\u5622'},
        };
        for (const auto& c : cases) {
            LanguageTag language{c.language};
            // The tag is parsed before the search, which takes script, language and character
            // together.
            language.Parse(true);
            const auto* item = list->FindFace(c.script, language, c.character);
            EXPECT_TRUE(item->Covers(c.character));
            EXPECT_TRUE(item->Face->SourceName.StartsWith(c.font))
                << testing::PrintToString(c.language);
        }
    }
    std::ifstream list(PACK_LIST);
    for (std::string name, file; std::getline(list, name, '\t') && std::getline(list, file);) {
        const bool isFont = name.ends_with(".ttf") || name.ends_with(".otf");
        // Works both ways: a font must open, and anything else in the pack must be refused.
        EXPECT_EQ(!FreeTypeFace::CreateFromResource(String::FromUcs1(name.c_str())), !isFont)
            << name;
    }
    FreeTypeFace::ReleaseLibrary();
}

}  // namespace
