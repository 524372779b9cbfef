/*
 * Checks how long TextureCache keeps textures and when it hands out the same one again. The
 * fixture gives the cache a clock that tests advance by hand, and one encoder that takes the
 * uploads. Temporary textures go by time, retained ones by their holders, and streams are
 * overwritten. The last test looks at shader programs instead.
 */
#include "Lumivex/UI/Gx/GraphicsTest.h"
#include "UI/Gx/Resources/TextureCache.h"

namespace UI::Gx {

using Core::Imaging::Image;
using Core::Types::Ref;
using Core::Types::Uuid;
using testing::ElementsAre;
using testing::FieldsAre;

namespace {

class Textures : public GraphicsTest {
protected:
    // The commands are submitted here, while the encoder and the cache that they were recorded
    // with still exist.
    ~Textures() override { commands.Submit(); }

    static Ref<Image> MakeImage(uint32_t width, uint32_t height, uint32_t color = 0) {
        Ref<Image> image = Image::Create(Uuid::CreateRandom(), width, height, true);
        std::fill_n(image->GetBgraPixels(), width * height, color);
        return image;
    }

    // Static because the clock of the cache captures nothing. It keeps its value from one test to
    // the next, so tests add to it and rely on differences only.
    static inline int64_t now = 0;
    TextureCache cache{*renderer, "Test", [] { return now; }};
    CommandBuffer& commands = renderer->AcquireCommandBuffer();
    RenderCommandEncoder encoder{commands, {}};
};

}  // namespace

TEST_F(Textures, TemporaryOnesGoOneAtATimeWhenNobodyAsksForThem) {
    const Ref<Image> images[] = {MakeImage(2, 2), MakeImage(2, 2), MakeImage(2, 2)};
    std::vector<TextureHandle> textures;
    for (const auto& image : images)
        textures.push_back(cache.RequestImageTexture(encoder, *image, false));
    const auto countKept = [&] {
        cache.Update();
        return std::ranges::count_if(textures,
                                     [](const auto& t) { return t->GetReferenceCount() > 1; });
    };
    now += TextureCache::gracePeriod;
    // At exactly the grace period nothing goes yet; it takes one tick more.
    EXPECT_EQ(countKept(), 3);
    // Asking again returns the same texture and renews its time, so it is the one that outlasts
    // the updates below.
    EXPECT_EQ(cache.RequestImageTexture(encoder, *images[0], false), textures[0]);
    ++now;
    // Two textures are now overdue, but each update lets go of only one.
    EXPECT_EQ(countKept(), 2);
    EXPECT_EQ(countKept(), 1);
    EXPECT_EQ(countKept(), 1);

    // A changed image must not be served with its old texture, even though its identifier is the
    // same.
    ++images[0]->revision;
    EXPECT_NE(cache.RequestImageTexture(encoder, *images[0], false), textures[0]);
}

TEST_F(Textures, RetainedOnesGoWithTheirLastHolder) {
    const Ref<Image> image = MakeImage(2, 2);
    auto first = cache.GetRetainedImageTexture(encoder, *image, Format::Bgra8);
    auto second = cache.FindRetainedTexture(image->identifier, Format::Bgra8);
    EXPECT_EQ(first, second);
    // Identifier and format together make the key, so the same image in another format is not
    // found.
    EXPECT_FALSE(cache.FindRetainedTexture(image->identifier, Format::Bgra8Srgb));
    first = nullptr;
    EXPECT_TRUE(cache.FindRetainedTexture(image->identifier, Format::Bgra8));
    second = nullptr;
    // Neither the clock nor Update() is involved: the texture is gone as soon as its last handle
    // is.
    EXPECT_FALSE(cache.FindRetainedTexture(image->identifier, Format::Bgra8));
}

TEST_F(Textures, StreamsAreWrittenInPlaceUntilTheirSizeChanges) {
    const Uuid stream = Uuid::CreateRandom();
    const auto show = [&](uint32_t version, uint32_t width, uint32_t color) {
        // Uses a command buffer of its own, because the one of the fixture is submitted only at
        // the end and the upload must be done before the picture is read.
        CommandBuffer& uploads = renderer->AcquireCommandBuffer();
        RenderCommandEncoder uploader(uploads, {});
        TextureHandle texture =
            cache.RequestStreamingTexture(uploader, stream, version, MakeImage(width, 2, color));
        uploads.Submit();
        return texture;
    };
    const TextureHandle texture = show(1, 2, 0xFFFF0000);
    EXPECT_EQ(show(2, 2, 0xFF00FF00), texture);
    EXPECT_THAT(ReadPicture(texture).GetCentre(), ElementsAre(0, 1, 0, 1));
    // Column 3 exists only in the new, wider texture.
    EXPECT_THAT(ReadPicture(show(3, 4, 0xFF0000FF)).At(3, 1), ElementsAre(0, 0, 1, 1));
}

TEST_F(Textures, PicturesBeyondTheLimitAreScaledDown) {
    // The tighter side sets the scale: 1000 / 4000 makes 3000 into 750. Smaller sizes are not
    // enlarged, and a limit of zero on one side gives zero for both.
    EXPECT_THAT(FitSizeKeepingAspect({4000, 3000}, {1000, 1000}), FieldsAre(1000, 750));
    EXPECT_THAT(FitSizeKeepingAspect({800, 600}, {1000, 1000}), FieldsAre(800, 600));
    EXPECT_THAT(FitSizeKeepingAspect({800, 600}, {0, 1000}), FieldsAre(0, 0));

    const auto texture = cache.RequestImageTexture(encoder, *MakeImage(20000, 1), true);
    // Scaled in proportion, a height of 1 would fall below one texel, yet there must be a texture.
    ASSERT_TRUE(texture);
    EXPECT_EQ(texture->device->GetDescription().width, renderer->GetAdapter().MaxTextureDimension);
    const auto floats =
        Image::Create(Uuid::CreateRandom(), 20000, 1, true, Core::Imaging::PixelFormat::RgbaHalf);
    // Half floats are not scaled down, so an image of this width gets no texture.
    EXPECT_FALSE(cache.RequestImageTexture(encoder, *floats, true));
}

TEST_F(Textures, ProgramsAreMadeOnceForEachVariant) {
    const Program* plain = resources->GetProgram(Shaders::ViewportSelectionVS, {0});
    // Comparing the pointers shows that equal parameters share one program and others do not; an
    // unknown name gives null.
    EXPECT_EQ(plain, resources->GetProgram(Shaders::ViewportSelectionVS, {0}));
    EXPECT_NE(plain, resources->GetProgram(Shaders::ViewportSelectionVS, {1}));
    EXPECT_FALSE(resources->programs.GetProgram({ProgramKind::Fragment, "Missing"}));
}

}  // namespace UI::Gx
