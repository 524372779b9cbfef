/*
 * Draws rectangles, lines, textures and text through PrimitiveRenderer into small targets and
 * examines the pixels. A test fills a buffer using the shared state, and Draw() renders it, counts
 * the draws and reads the picture back. Rendering empties the buffer, so one test can fill it
 * several times, but the state keeps its values until they are changed. Two tests, on scripts and
 * on the pictures of the interface, mainly make photographs for people to look at.
 */
#include "Lumivex/UI/Gx/GraphicsTest.h"
#include "Support/PrintString.h"
#include "UI/Gx/Resources/PrimitiveRenderer.h"
#include "UI/Support/Primitives/PrimitiveFont.h"

namespace UI::Gx {

using Core::Types::Color;
using Core::Types::String;
using Core::Types::Composite::Vector3f;
using Support::PrimitiveBuffer;
using Support::PrimitiveFont;
using testing::ElementsAre;

namespace {

constexpr Color red{255, 0, 0}, green{0, 255, 0}, blue{0, 0, 255}, black{0, 0, 0};
// Text drawn at this scale has a line one pixel high, so 12 * perPixel stands for text of 12
// pixels.
constexpr float perPixel = 1.0f / RenderResources::labelFontSize;

class Primitives : public GraphicsTest {
protected:
    // In pixels, over black
    Picture Draw(PrimitiveBuffer& drawing, int width, int height,
                 std::optional<Platform::Graphics::Rectangle> defaultScissor = {}) {
        RenderOutputDescriptor output;
        output.colors[0].texture = CreateTarget(width, height);
        CommandBuffer& commands = renderer->AcquireCommandBuffer();
        RenderCommandEncoder encoder(commands, output);
        // Takes pixels to clip space with y downwards: x from 0 to width becomes -1 to 1, and y
        // from 0 to height becomes 1 to -1. The translation is in the last row.
        encoder.SetViewTransform({.projection = {{{2.0f / width, 0, 0, 0},
                                                  {0, -2.0f / height, 0, 0},
                                                  {0, 0, 1, 0},
                                                  {-1, 1, 0, 1}}}});
        encoder.defaultScissor = defaultScissor;
        primitives.Render(encoder, drawing, OutputColorMode::Standard);
        drawCount = 0;
        for (const auto& command : commands.commands) {
            if (const auto* list = std::get_if<std::unique_ptr<DrawListCommand>>(&command))
                drawCount += (*list)->draws.size();
        }
        // The picture can only be read once the commands that draw it have been submitted.
        commands.Submit();
        return ReadPicture(output.colors[0].texture);
    }

    static float SumInk(const Picture& picture) {
        return SumInk(picture, {0, 0, picture.width, picture.height});
    }
    // Green again, but here as light on black, so more ink means a larger sum. The area has to lie
    // inside the picture, or At() throws.
    static float SumInk(const Picture& picture, const PrimitiveBuffer::Rectangle& area) {
        float sum = 0;
        for (int y = area.y; y < area.y + area.height; ++y) {
            for (int x = area.x; x < area.x + area.width; ++x)
                sum += picture.At(x, y)[1];
        }
        return sum;
    }

    PrimitiveRenderer primitives{*resources, PrimitiveRenderer::Flavour::Screen};
    PrimitiveBuffer buffer, wide{true};
    PrimitiveBuffer::DrawState state;
    PrimitiveFont& font = resources->GetLabelFont();
    size_t drawCount = 0;
};

}  // namespace

TEST_F(Primitives, LayersGoUpwardsWithLinesOverTheirFills) {
    // Shapes are added in the reverse of the order in which they must appear. At pixel 2 all three
    // overlap and layer 7 wins; at pixel 1 the line wins over the fill of its own layer, though
    // that was added later.
    state.color = blue;
    state.layer = 7;
    buffer.AddRectangle(state, 2, 0, 1, 1);
    state.color = green;
    state.layer = 0;
    buffer.AddLine(state, {1, 0.5f}, {4, 0.5f});
    state.color = red;
    buffer.AddRectangle(state, 0, 0, 4, 1);
    const Picture picture = Draw(buffer, 4, 1);
    EXPECT_THAT(picture.At(0, 0), ElementsAre(1, 0, 0, 1));
    EXPECT_THAT(picture.At(1, 0), ElementsAre(0, 1, 0, 1));
    EXPECT_THAT(picture.At(2, 0), ElementsAre(0, 0, 1, 1));
    // Rendering has to leave the buffer empty for the next picture.
    EXPECT_TRUE(buffer.GetTriangles().vertices.empty());
}

TEST_F(Primitives, ClipsStayInsideTheDefaultScissorAndWithTheirBatch) {
    state.color = blue;
    state.scissor = {0, 0, 2, 1};
    buffer.AddRectangle(state, 0, 0, 5, 1);
    state.color = red;
    state.scissor = {};
    buffer.AddRectangle(state, 2, 0, 3, 1);
    // The default scissor leaves pixels 1 to 3. Blue may only touch 0 and 1, so it keeps pixel 1,
    // and red, which has no clip of its own, gets 2 and 3.
    const Picture picture = Draw(buffer, 5, 1, {{1, 0, 3, 1}});
    std::string row;
    for (const auto& pixel : picture.pixels)
        row += pixel[0] ? 'r' : pixel[2] ? 'b' : '.';
    EXPECT_EQ(row, ".brr.");
}

TEST_F(Primitives, ManyFramedLabelsAreThreeDraws) {
    for (uint32_t label = 0; label < 100; ++label) {
        // A new pick identifier for each label must not start a new batch.
        state.pickId = label;
        state.color = red;
        buffer.AddRectangle(state, 0, 0, 8, 8);
        state.color = green;
        buffer.AddRectangleOutline(state, {0, 0, 7, 7, true});
        font.DrawText(buffer, state, U"FOH 12", {}, perPixel);
    }
    Draw(buffer, 8, 8);
    // One draw each for the fills, the outlines and the text, although the 100 labels add them in
    // turns.
    EXPECT_EQ(drawCount, 3u);
}

TEST_F(Primitives, WideLinesHaveTheirWidthAndCloseTheirCorners) {
    state.lineWidth = 4;
    wide.AddRectangleOutline(state, {4, 4, 15, 15, true});
    // A line without length, in the hollow of the frame, must add no ink.
    wide.AddLine(state, {10, 10}, {10, 10});
    // The middle of the line runs round a square of 12 x 12, and 2 pixels on either side make 16 x
    // 16 outside and 8 x 8 inside. Open corners would each lack 2 x 2 pixels.
    EXPECT_EQ(SumInk(Draw(wide, 20, 20)), 16 * 16 - 8 * 8);
}

TEST_F(Primitives, TexturesAreMultipliedMaskedOrInverted) {
    const auto image = Core::Imaging::Image::Create(Core::Types::Uuid::CreateRandom(), 1, 1, true);
    // Opaque cyan. With yellow as the colour, multiplying leaves green, masking keeps the yellow,
    // and inverting turns the cyan to red before it is multiplied.
    image->GetBgraPixels()[0] = 0xFF00FFFF;
    state.texture = image.Get();
    state.color = {255, 255, 0};
    for (int coloring = 0; coloring < 3; ++coloring) {
        state.textureColoring = TextureColoring(coloring);
        buffer.AddRectangle(state, coloring, 0, 1, 1);
    }
    EXPECT_THAT(
        Draw(buffer, 3, 1).pixels,
        ElementsAre(ElementsAre(0, 1, 0, 1), ElementsAre(1, 1, 0, 1), ElementsAre(1, 0, 0, 1)));
}

TEST_F(Primitives, TextMeasuresAsTheFontHasItBeforeItWasDrawn) {
    // hb-shape gives 15,054 units, of which a line has 2,384.
    EXPECT_NEAR(font.MeasureText(U"Stage Left 101", perPixel), 6.315, 0.03);
    // These letters are measured before this test draws them, and the width must equal what
    // DrawText returns afterwards. The blanks at the end of the drawn text do not count.
    const float unloaded = font.MeasureText(U"Ωß", 1);
    EXPECT_GT(unloaded, 100);
    EXPECT_EQ(font.DrawText(buffer, state, U"Ωß  ", {}, 1), unloaded);
    // With a limit of 10 not even the first letter fits, so the width is 0.
    EXPECT_EQ(font.MeasureText(U"Ωß", 1, 10), 0);

    const float whole = font.MeasureText(U"Cyclorama", 1);
    EXPECT_EQ(font.DrawTextElided(buffer, state, U"Cyclorama", {}, 1, whole + 1), whole);
    // A text exactly as wide as its limit is already cut; it needs a little more room to stay
    // whole.
    EXPECT_EQ(font.DrawTextElided(buffer, state, U"Cyclorama", {}, 1, whole),
              font.MeasureText(U"Cyclora..", 1));
}

TEST_F(Primitives, LettersJoinAndRunFromRightToLeftWhereTheirScriptDoes) {
    // Unjoined, three letters would be exactly three times as wide as one; the joined forms are
    // narrower.
    EXPECT_LT(font.MeasureText(U"ببب", 1), 2.5f * font.MeasureText(U"ب", 1));

    // The first letter is the wide one. Cut, the text goes on at its left end, with dots.
    const String text = U"אייייי";
    const float whole = font.MeasureText(text, 0.25f);
    font.DrawText(buffer, state, text, {}, 0.25f);
    const Picture picture = Draw(buffer, 64, 32);
    const int middle = int(whole / 2);
    // Read from the right, the wide first letter is in the right half and gives it more ink.
    EXPECT_GT(SumInk(picture, {middle, 0, middle, 32}), SumInk(picture, {0, 0, middle, 32}));

    EXPECT_LT(font.DrawTextElided(buffer, state, text, {}, 0.25f, whole - 1), whole);
    const Picture cut = Draw(buffer, 64, 32);
    const int dots = int(font.MeasureText(U"..", 0.25f));
    // The dots take the left end, and being low they leave the upper 18 rows above them empty. The
    // letters that remain stand to their right.
    EXPECT_EQ(SumInk(cut, {0, 0, dots, 18}), 0);
    EXPECT_GT(SumInk(cut, {0, 18, dots, 14}), 1);
    EXPECT_GT(SumInk(cut, {dots, 0, 64 - dots, 18}), 10);
}

TEST_F(Primitives, AccentsOfTheirOwnStandWhereLettersHaveThem) {
    for (const auto& [letter, parts] : {std::pair{String(U"É"), String(U"E\u0301")},
                                        {String(U"Й"), String(U"И\u0306")},
                                        {String(U"Ế"), String(U"E\u0302\u0301")}}) {
        font.DrawText(buffer, state, letter, {8, 16}, 0.25f);
        const Picture expected = Draw(buffer, 40, 56);
        font.DrawText(buffer, state, parts, {8, 16}, 0.25f);
        const Picture picture = Draw(buffer, 40, 56);
        float difference = 0;
        // Composed and separate forms may differ slightly at their edges, but a misplaced or
        // missing accent would exceed the limit.
        for (size_t i = 0; i < picture.pixels.size(); ++i)
            difference += std::abs(picture.pixels[i][1] - expected.pixels[i][1]);
        EXPECT_LT(difference, 12) << testing::PrintToString(letter);
    }
}

// Each line is one name, twice: large, and as small as labels are.
TEST_F(Primitives, EveryScriptIsWrittenWithTheFontsOfTheSystem) {
    const auto face = Core::FreeTypeFace::CreateFromResource(U"Fonts/DejaVuSans.ttf");
    // Starts from one face and is given the fonts of the system for the characters which that face
    // lacks.
    PrimitiveFont labels(Support::GlyphRenderer::ForLineHeight(
        face, RenderResources::labelFontSize,
        [] { return Core::FontList::CreateSystemFontList(false); }));
    float y = 0;
    for (const String& name :
         {String(U"Grüße – Spot → 5 m"), String(U"שלום עולם 12"), String(U"בָּרוּךְ"),
          String(U"مسرح الأضواء ٣ LED"), String(U"Spot عربي 5"), String(U"हिन्दी क्षेत्र श्री"),
          String(U"বাংলা মঞ্চ"), String(U"தமிழ் மேடை"), String(U"ภาษาไทย ที่นี่ น้ำ"), String(U"བོད་སྐད"),
          String(U"မြန်မာဘာသာ"), String(U"ភាសាខ្មែរ"), String(U"舞台照明"), String(U"무대 조명")}) {
        // Shows only that something of a plausible width was laid out; whether the shapes are
        // right must be seen in the photograph.
        EXPECT_GT(labels.DrawText(buffer, state, name, {4, y}, 40 * perPixel), 20)
            << testing::PrintToString(name);
        labels.DrawText(buffer, state, name, {500, y + 14}, 14 * perPixel);
        y += 44;
    }
    Draw(buffer, 680, int(y)).Photograph("scripts");
}

TEST_F(Primitives, TextUpsideDownIsTurnedAboutTheMiddleOfItsLine) {
    font.DrawTextCentred(buffer, state, U"L7", {32, 0}, 0.25f);
    const Picture upright = Draw(buffer, 64, 32);
    font.DrawTextCentred(buffer, state, U"L7", {32, 0}, 0.25f, PrimitiveFont::anyWidth, true);
    const Picture turned = Draw(buffer, 64, 32);
    // Two black pictures would match as well, so there must be text first.
    ASSERT_GT(SumInk(upright), 50);
    // Reading the pixels backwards turns the picture by 180 degrees about its centre, which is
    // also the middle of the text line.
    for (size_t i = 0; i < upright.pixels.size(); ++i)
        ASSERT_NEAR(upright.pixels[i][1], turned.pixels.rbegin()[i][1], 0.05) << i;
}

TEST_F(Primitives, SmallCharactersKeepTheirInkWhereverTheyStand) {
    for (const char32_t character : std::u32string_view(U"0123456789-")) {
        const String text = String::FromUtf32({&character, 1});
        font.DrawText(buffer, state, text, {16, 0}, 1);
        // The ink at full scale, reduced by the square of the scale, is what the character should
        // have at 12 pixels.
        const float area = SumInk(Draw(buffer, 128, 128)) * (12 * perPixel) * (12 * perPixel);
        for (int offset = 0; offset < 16; ++offset) {
            // Goes through 16 positions in quarters of a pixel; offset 6, for example, is at x =
            // 3.5 and y = 1.25. Thin strokes must not fade or swell by more than a quarter at any
            // of them.
            font.DrawText(buffer, state, text, {3 + offset % 4 / 4.0f, 1 + offset / 4 / 4.0f},
                          12 * perPixel);
            EXPECT_NEAR(SumInk(Draw(buffer, 16, 16)) / area, 1, 0.25) << char(character) << offset;
        }
    }
}

TEST_F(Primitives, ShapedGlyphsKeepAllTheirRowsAndStandOnTheBaseline) {
    const auto face = Core::FreeTypeFace::CreateFromResource(U"Fonts/NotoSans-Regular.ttf");
    PrimitiveFont* shaped = resources->GetFreeTypeFont(face, 12, 12);
    // The same face and size must give the same font object and not a second one.
    EXPECT_EQ(shaped, resources->GetFreeTypeFont(face, 12, 12));
    shaped->DrawGlyph(buffer, state, face->GetGlyphIndex(U'j'), 4 * 64, {0, 14}, 1);
    const Picture picture = Draw(buffer, 12, 20);
    std::vector<int> rows;
    for (size_t i = 0; i < picture.pixels.size(); ++i) {
        // The low threshold also catches the faint rows at the top and bottom of a glyph, which
        // are the first to be lost if it is cut. Rows come in ascending order, so front and back
        // are its ends: 4 and 16, thus 13 rows.
        if (picture.pixels[i][1] > 0.001f)
            rows.push_back(int(i) / picture.width);
    }
    ASSERT_FALSE(rows.empty());
    EXPECT_EQ(rows.back() - rows.front() + 1, 13);
    EXPECT_EQ(rows.back(), 16);
}

TEST_F(Primitives, EveryPictureOfTheInterfaceIsThere) {
    for (int half = 0; half < 2; ++half) {
        const float left = half * 360;
        // The first half ends with a texture and a blend mode set, which would otherwise carry
        // over to the second background.
        state = {};
        state.color = half ? Color{255, 255, 255} : black;
        buffer.AddRectangle(state, left, 0, 360, 400);
        // Keeps lines, text and pictures above the background of their half.
        state.layer = 1;
        state.color = half ? black : Color{255, 255, 255};
        float y = 0;
        for (const float size : {10, 11, 12, 13, 16, 24}) {
            font.DrawText(buffer, state, U"Stage Left -101 fjÅg", {left + 4, y}, size * perPixel);
            resources->GetUiFont(64, false)->DrawText(buffer, state, U"65535 Dim", {left + 240, y},
                                                      size / 64);
            y += size + 2;
        }
        font.DrawText(buffer, state, U"Åg-1", {left, y}, 1);
        state.stippled = true;
        buffer.AddLine(state, {left + 4, 235.5f}, {left + 200, 235.5f});
        buffer.AddLine(state, {left + 280, 110}, {left + 350, 235});
        state.color = {255, 255, 255};
        state.blendMode = PrimitiveBuffer::BlendMode::Alpha;
        state.textureColoring = half ? TextureColoring::Inverted : TextureColoring::Multiply;
        for (int i = 0; i < int(UiImage::Count); ++i) {
            state.texture = resources->GetImage(UiImage(i));
            ASSERT_TRUE(state.texture) << i;
            // Nine to a row. Four rows end at 244 + 3 * 39 + 32 = 393, so more than 36 pictures
            // would run out of the target.
            buffer.AddRectangle(state, left + 4 + i % 9 * 39, 244 + i / 9 * 39, 32, 32);
        }
    }
    Draw(buffer, 720, 400).Photograph("primitives", 1, 2);
}

}  // namespace UI::Gx
