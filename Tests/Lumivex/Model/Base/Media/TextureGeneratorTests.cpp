/*
 * Checks the pictures that a texture generator draws from DMX levels, together with its channels,
 * undo, cloning and older records. The fixture holds a project with one universe. Add creates a
 * patched generator and makes it the current one, Send sets levels in the universe, and GetPixel
 * reads the current generator's image. A new level or setting shows in the next GetPixel without a
 * call to redraw.
 */
#include "Model/Base/Media/TextureGenerator.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "Lumivex/Model/Base/Optics/Records.h"
#include "Model/Base/Project/Project.h"
#include "Support/PrintString.h"

namespace Model::Base {
namespace {

using Core::Types::Uuid;
using Modes = TextureGenerator::PatchModes;
using Types = TextureGenerator::Types;

constexpr uint32_t black = 0xFF000000;

// The universe is created by its member initializer inside the project, so the project has to be
// declared first. The generator is null until Add runs, while Send may be used before that.
class TextureGeneratorTest : public testing::Test {
protected:
    // The project owns the generator. A further call moves the pointer on to the new one and
    // leaves the earlier ones in the project.
    TextureGenerator& Add(Types type, uint16_t channel = 0) {
        generator =
            project.TextureGenerators.Add(std::make_unique<TextureGenerator>(&project, type));
        generator->Patch.Set(universe, channel, true);
        return *generator;
    }
    void Send(uint16_t channel, const std::vector<uint8_t>& levels) {
        for (const uint8_t level : levels)
            universe->SetLevel(channel++, level);
    }
    uint32_t GetPixel(uint32_t x, uint32_t y) const {
        return generator->GetImage()->GetBgraPixels()[y * generator->GetImage()->width + x];
    }

    Project project;
    DmxUniverse* universe =
        project.DmxUniverses.AddWithoutUndo(std::make_unique<DmxUniverse>(&project));
    TextureGenerator* generator = nullptr;
};

// In sRGB the levels 1, 64, 127 and 128 are 0x0D, 0x89, 0xBB and 0xBC.
TEST_F(TextureGeneratorTest, EachModeMixesItsChannels) {
    // A white channel is averaged with each color: in WRGB, (0 + 255) / 2 = 127, (0 + 128) / 2 =
    // 64 and (0 + 2) / 2 = 1. An intensity scales by 256ths: 128 * 255 / 256 is 127 as well. In
    // IRGBW green is (0 + 2) / 2 = 1, which half intensity rounds down to 0.
    const struct {
        Modes mode;
        std::vector<uint8_t> levels;
        uint32_t color;
        Core::Types::String lastChannel;
    } cases[] = {
        {Modes::Dimmer, {64}, 0xFF898989, U"Dimmer 6"},
        {Modes::RGB, {1, 64, 128}, 0xFF0D89BC, U"Blue 6"},
        {Modes::WRGB, {0, 255, 128, 2}, 0xFFBB890D, U"Blue 6"},
        {Modes::RGBW, {0, 128, 126, 128}, 0xFF89BCBB, U"White 6"},
        {Modes::IRGB, {128, 255, 128, 2}, 0xFFBB890D, U"Blue 6"},
        {Modes::IRGBW, {128, 254, 0, 254, 2}, 0xFF890089, U"White 6"},
    };
    // Three columns by default and two rows make six cells of 2 by 2 pixels, which is why the last
    // channel name ends in 6.
    Add(Types::Matrix, 10).Rows.Set(2, true);
    for (const auto& [mode, levels, color, lastChannel] : cases) {
        generator->PatchMode.Set(mode, true);
        // Six cells of at most five channels use 30, so this clears what the previous mode left
        // behind.
        Send(10, std::vector<uint8_t>(30));
        // Skipping four cells reaches the fifth, which is the middle one in the second row.
        Send(uint16_t(10 + 4 * levels.size()), levels);
        for (uint32_t pixel = 0; pixel < 6 * 4; ++pixel) {
            const uint32_t x = pixel % 6, y = pixel / 6;
            EXPECT_EQ(GetPixel(x, y), x / 2 == 1 && y / 2 == 1 ? color : black) << int(mode);
        }
        std::vector<UniversePatchable::PatchChannel> channels;
        generator->GetChannels(channels);
        ASSERT_EQ(channels.size(), 6 * levels.size());
        EXPECT_EQ(channels.back().Name, lastChannel);
        EXPECT_TRUE(generator->IsRecordedMode(generator->GetModeIdentifier()));
    }
    EXPECT_TRUE(
        generator->IsRecordedMode(Uuid::FromString(U"8B80054E-01FB-416F-A575-BA1458C6CDE8")));
    EXPECT_FALSE(generator->IsRecordedMode({}));
}

TEST_F(TextureGeneratorTest, CellsBeyondTheUniverseAreBlack) {
    Send(0, std::vector<uint8_t>(512, 255));
    Add(Types::Matrix).Columns.Set(200, true);
    // 200 cells of three channels would need 600, but the count stops at the size of a universe.
    EXPECT_EQ(generator->GetChannelCount(), 512);
    // The cells 0 to 169 use 510 channels. Cell 170 would need one beyond the last, so it is black
    // altogether.
    EXPECT_EQ(GetPixel(2 * 169, 0), 0xFFFFFFFF);
    EXPECT_EQ(GetPixel(2 * 170, 0), black);
    generator->Patch.Set(universe, 508, true);
    // Patched at 508, the second cell starts at 511 and finds only its red channel.
    EXPECT_EQ(GetPixel(2, 0), 0xFFFF0000);
    // Nothing is read from the first channel on the way out.
    generator->Patch.Set(nullptr, 0, true);
    EXPECT_EQ(GetPixel(2, 0), 0xFFFF0000);
}

TEST_F(TextureGeneratorTest, AStarClothHasItsLEDsAlwaysInTheSamePlaces) {
    Add(Types::StarCloth).CellCount.Set(2, true);
    // The image is redrawn in place, so this one reference sees the later changes and its revision
    // tells whether anything was drawn.
    const auto image = generator->GetImage();
    EXPECT_EQ(image->width, 524u);
    EXPECT_EQ(image->height, 785u);
    const uint32_t revision = image->revision;
    Send(100, {9});
    EXPECT_EQ(image->revision, revision);
    // The two cells take one level each. The first lights the pixels at (150, 64) and (242, 684),
    // the second the one at (452, 624).
    Send(0, {255, 64});
    EXPECT_GT(image->revision, revision);
    EXPECT_EQ(GetPixel(150, 64), 0xFFFFFFFF);
    EXPECT_EQ(GetPixel(452, 624), 0xFF898989);
    EXPECT_EQ(GetPixel(242, 684), 0xFFFFFFFF);
    // The number of LEDs is for the whole cloth and not per cell, so just one pixel differs from
    // black.
    generator->LEDCount.Set(1, true);
    EXPECT_EQ(std::count(image->GetBgraPixels(), image->GetBgraPixels() + 524 * 785, black),
              524 * 785 - 1);
}

TEST_F(TextureGeneratorTest, AbsurdNumbersHarmNothing) {
    // The last type is none of the known ones and must be withstood like the others.
    for (const Types type : {Types::Matrix, Types::StarCloth, Types(7)}) {
        Add(type).Rows.Set(30'000, true);
        generator->Columns.Set(30'000, true);
        generator->LEDDiameter.Set(0, true);
        EXPECT_FALSE(generator->GetImage());
        generator->LEDDiameter.Set(100, true);
        for (const int32_t number : {0, -1, INT32_MAX}) {
            for (auto* count : {&generator->Columns, &generator->CellCount, &generator->LEDCount})
                count->Set(number, true);
            // Adding 1u makes the sum unsigned, so INT32_MAX does not overflow. The level goes
            // from 1 to 0 between the first two rounds.
            Send(0, {uint8_t(number + 1u)});
            EXPECT_LE(generator->GetChannelCount(), 512);
        }
        generator->Width.Set(1e30f, true);
        EXPECT_FALSE(generator->GetImage());
    }
    // An unknown mode counts three channels, as RGB does, but has no identifier of its own.
    Add(Types::Matrix).PatchMode.Set(Modes(6), true);
    EXPECT_EQ(generator->GetChannelCount(), 3);
    EXPECT_TRUE(generator->GetModeIdentifier().IsNil());
    EXPECT_EQ(GetPixel(0, 0), black);
}

// A change of the columns gives the generator a new identifier, and undo and redo carry the
// identifier along with the picture. With the default three columns the image is six pixels wide
// again.
TEST_F(TextureGeneratorTest, UndoBringsBackIdentifierAndPicture) {
    const Uuid before = Add(Types::Matrix).Identifier;
    generator->Columns.Set(5, true);
    const Uuid after = generator->Identifier;
    EXPECT_NE(after, before);
    project.GetUndo().Undo();
    EXPECT_EQ(generator->Identifier, before);
    EXPECT_EQ(generator->GetImage()->width, 6u);
    project.GetUndo().Redo();
    EXPECT_EQ(generator->Identifier, after);

    // The flag decides whether the clone gets a new identifier. Without one the settings are kept,
    // but the patch is not.
    const auto copy = generator->Clone(&project, false);
    EXPECT_EQ(copy->Identifier, after);
    EXPECT_EQ(copy->Columns, 5);
    EXPECT_FALSE(copy->Patch);
    EXPECT_NE(generator->Clone(&project, true)->Identifier, after);
}

TEST_F(TextureGeneratorTest, OlderFilesGetAModeThatTheyKnow) {
    // A mode that the written version lacks is replaced: Dimmer becomes RGB up to 240000009, and
    // IRGB becomes Dimmer up to 2020000019. From the next version on, each is stored as it is.
    const std::tuple<Modes, uint32_t, Modes> cases[] = {{Modes::Dimmer, 240000009, Modes::RGB},
                                                        {Modes::WRGB, 240000010, Modes::WRGB},
                                                        {Modes::IRGB, 2020000019, Modes::Dimmer},
                                                        {Modes::IRGB, 2020000020, Modes::IRGB}};
    Add(Types::Matrix, 7);
    for (const auto& [mode, version, stored] : cases) {
        generator->PatchMode.Set(mode, true);
        EXPECT_EQ(Records::Write(*generator, version),
                  Records::Bytes(generator->Identifier, uint16_t(0), 3, 1, uint16_t(7),
                                 universe->Identifier, stored));
    }
}

}  // namespace
}  // namespace Model::Base
