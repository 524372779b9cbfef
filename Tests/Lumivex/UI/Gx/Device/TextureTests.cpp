/*
 * Checks textures from creation to read-back: formats, clears, sampling in shaders, slices and
 * levels as targets, resolving, mipmaps, copies, and requests that must fail. The tests draw with
 * the fixture's renderer and compare the texels that come back with values worked out beforehand.
 * Where texels are read as 32-bit numbers, the first channel is in the lowest byte. A clear needs
 * no draw: an encoder that is made and dropped at once records it, and several tests use this to
 * set a known background.
 */
#include "GxTest.h"

namespace UI::Gx {
namespace {

using TextureTest = GxTest;

TEST_F(TextureTest, PixelsOfEveryFormatComeBackAsTheyWereGiven) {
    for (uint32_t code = 1; code <= 16; ++code) {
        const auto format = Format(code);
        SCOPED_TRACE(code);
        const uint32_t size = GetTexelSize(format);
        if (!size) {
            // A format without a texel size can still be a texture, but giving it pixels must
            // fail. The address of size serves merely as a pointer that is not null.
            EXPECT_TRUE(CreateTexture(format, 3, 2));
            EXPECT_FALSE(CreateTexture(format, 3, 2, &size));
            continue;
        }
        // Bytes of 0x3C make ordinary finite numbers of half and full floats, not NaNs whose bits
        // might change on the way. The loop below then writes the byte offset into the first byte
        // of each texel, so that swapped texels show: with 4 bytes per texel these are 0, 4, 8,
        // 12, 16 and 20.
        std::vector<uint8_t> pixels(size * 6, 0x3C);  // also a sound float of any size
        for (size_t i = 0; i < pixels.size(); i += size)
            pixels[i] = uint8_t(i);
        const TextureHandle texture = CreateTexture(format, 3, 2, pixels.data());
        ASSERT_TRUE(texture);
        std::vector<uint8_t> read(pixels.size());
        EXPECT_TRUE(renderer->ReadTexture(*texture, read.data(), 0, 0, 3, 2));
        EXPECT_EQ(pixels, read);
        // The rectangle starts at (1, 1) in a texture 3 wide, so it covers texels 1 * 3 + 1 = 4
        // and 5, the last two. They land at the front of the buffer, which is why its first 2 *
        // size bytes are compared.
        EXPECT_TRUE(renderer->ReadTexture(*texture, read.data(), 1, 1, 2, 1));
        EXPECT_EQ(std::vector(pixels.begin() + 4 * size, pixels.end()),
                  std::vector(read.begin(), read.begin() + 2 * size));
    }
}

TEST_F(TextureTest, ClearsReachEveryFormat) {
    const auto clear = [](Format format) {
        const TextureHandle texture = CreateTexture(format, 2, 2);
        CommandBuffer& commands = renderer->AcquireCommandBuffer();
        // The encoder is a temporary and gone at the end of this statement, but the clear it
        // recorded stays in the command buffer for Submit.
        RenderCommandEncoder(commands, DrawInto(texture, {0.5, 0.25, 1, 0}));
        commands.Submit();
        return texture;
    };
    // 0.5 becomes 0x80, 0.25 becomes 0x40 and 1 becomes 0xFF. Red is in the lowest byte, so the
    // number reads alpha, blue, green, red.
    EXPECT_THAT(Read<uint32_t>(clear(Format::Rgba8)), Each(0x00FF4080));
    // The same bytes with blue lowest, so red and blue change places in the number.
    EXPECT_THAT(Read<uint32_t>(clear(Format::Bgra8)), Each(0x008040FF));
    // The clear colour is linear and an sRGB format stores it encoded, 0.5 as 0xBC and 0.25 as
    // 0x89.
    EXPECT_THAT(Read<uint32_t>(clear(Format::Bgra8Srgb)), Each(0x00BC89FF));
    EXPECT_THAT(Read<uint8_t>(clear(Format::R8)), Each(0x80));
    EXPECT_THAT(Read<Color>(clear(Format::Rgba32Float)), Each(Color{0.5, 0.25, 1, 0}));
    // As half floats, 0x3800 is 0.5, 0x3400 is 0.25 and 0x3C00 is 1, again with red lowest.
    EXPECT_THAT(Read<uint64_t>(clear(Format::Rgba16Float)), Each(0x00003C0034003800));

    const TextureHandle numbers = CreateTexture(Format::R32UInt, 2, 2);
    CommandBuffer& commands = renderer->AcquireCommandBuffer();
    // An integer format takes the clear colour as a plain number: 3 is stored as 3, neither scaled
    // nor cut to 1.
    RenderCommandEncoder(commands, DrawInto(numbers, {3, 0, 0, 1}));
    commands.Submit();
    EXPECT_THAT(Read<uint32_t>(numbers), Each(3));
}

// Each slice has a colour of its own; shaders find it where they should.
TEST_F(TextureTest, ShadersReadEveryKind) {
    // Red counts from 1, so no slice can be mistaken for the opaque black of the cleared target.
    // The single cube uses the first six values.
    const uint32_t slices[12] = {0xFF000001, 0xFF000002, 0xFF000003, 0xFF000004,
                                 0xFF000005, 0xFF000006, 0xFF000007, 0xFF000008,
                                 0xFF000009, 0xFF00000A, 0xFF00000B, 0xFF00000C};
    // The place is the coordinate given to the shader. An array has its layer in z. A volume has a
    // depth from 0 to 1, where 3.5 / 12 is the middle of slice 3. Cubes have a direction, with the
    // number of the cube in w: the last case looks along +z, which is face 4, in cube 1, and so
    // expects slice 1 * 6 + 4 = 10.
    const struct {
        TextureKind kind;
        uint32_t depth, layers;
        size_t shader;
        Color place;
        uint32_t expected;
    } cases[] = {
        {TextureKind::Array, 1, 12, 0, {0.5, 0.5, 10, 0}, slices[10]},
        {TextureKind::Volume, 12, 1, 1, {0.5, 0.5, 3.5 / 12, 0}, slices[3]},
        {TextureKind::Cube, 1, 1, 2, {0, -1, 0, 0}, slices[3]},  // +x -x +y -y +z -z
        {TextureKind::CubeArray, 1, 2, 3, {0, 0, 1, 1}, slices[10]},
    };
    for (const auto& [kind, depth, layers, shader, place, expected] : cases) {
        SCOPED_TRACE(shader);
        const TextureHandle source = renderer->CreateTexture({.kind = kind,
                                                              .format = Format::Rgba8,
                                                              .width = 1,
                                                              .height = 1,
                                                              .depth = depth,
                                                              .arraySize = layers},
                                                             slices);
        ASSERT_TRUE(source);
        const auto read = [&, &shader = shader, &place = place](const TextureHandle& texture) {
            const TextureHandle target = CreateTexture(Format::Rgba8, 2, 2);
            CommandBuffer& commands = renderer->AcquireCommandBuffer();
            RenderCommandEncoder encoder(commands, DrawInto(target));
            encoder.bound.vertexProgram = Get(Shaders::ScreenspaceVS);
            encoder.bound.fragmentProgram = Get(Shaders::SurfaceFS, {shader});
            encoder.bound.textures[7] = texture;
            encoder.bound.fragmentParameters3 =
                encoder.WriteParameters(std::array<Color, 2>{place, {}});
            // One triangle covers the whole target, so the same colour is expected in all four
            // texels.
            encoder.Draw(Primitive::Triangles, 3);
            commands.Submit();
            return Read<uint32_t>(target);
        };
        EXPECT_THAT(read(source), Each(expected));
        // This draw follows one with a real texture in the same slot, so a binding left over from
        // it would show that texture's colour instead of black.
        EXPECT_THAT(read(nullptr), Each(0xFF000000)) << "an empty slot keeps nothing";
    }
}

TEST_F(TextureTest, SamplersFilterAndAddressAsTheirSlotsSay) {
    const Color texels[] = {black, white};  // side by side
    const TextureHandle source = CreateTexture(Format::Rgba32Float, 2, 1, texels);
    MaterialDescription material;
    material.textures[0] = source;
    material.sampler = MaterialSampler::Sharp;
    const Ref<Material> sharp = renderer->CreateMaterial("", material);
    material.sampler = MaterialSampler::Smooth;
    const Ref<Material> smooth = renderer->CreateMaterial("", material);

    // The texel centres are at 0.25 and 0.75. Halfway, at 0.5, linear filtering gives 0.5 and
    // nearest gives the right texel, 1. At 2.25 a clamped address stays on the white edge, 1,
    // while a repeating one comes down to 0.25, the centre of the black texel, 0. Sampler 7 takes
    // its filter from the material, so it is tried with both.
    const struct {
        int sampler;
        Ref<Material> material;
        float between, right;  // red in the middle between the texels, and beyond the right edge
    } cases[] = {
        {0, nullptr, 0.5, 1}, {1, nullptr, 0.5, 0}, {2, nullptr, 1, 1},
        {3, nullptr, 0.5, 1}, {4, nullptr, 1, 0},   {5, nullptr, 0.5, 0},
        {6, nullptr, 0.5, 0}, {7, smooth, 0.5, 0},  {7, sharp, 1, 0},
    };
    const Program* vertex = Get(Shaders::ScreenspaceVS);
    const Program* fragment = Get(Shaders::SamplerFS);
    for (const auto& [sampler, material, between, right] : cases) {
        SCOPED_TRACE(sampler);
        for (const auto& [x, expected] : {std::pair(0.5f, between), {2.25f, right}}) {
            const TextureHandle target = CreateTexture(Format::Rgba32Float, 1, 1);
            CommandBuffer& commands = renderer->AcquireCommandBuffer();
            RenderCommandEncoder encoder(commands, DrawInto(target));
            encoder.bound.vertexProgram = vertex;
            encoder.bound.fragmentProgram = fragment;
            // With the same texture in all slots, the result depends on the sampler and not on the
            // slot the shader reads.
            encoder.bound.textures.fill(source);
            encoder.bound.material = material;
            const struct {
                float offset[2], scale[2];
                int sampler;
            } parameters = {{x, 0.5}, {0, 0}, sampler};
            encoder.bound.fragmentParameters3 = encoder.WriteParameters(parameters);
            encoder.Draw(Primitive::Triangles, 3);
            commands.Submit();
            // Filter weights have limited precision, so a small difference is allowed.
            EXPECT_NEAR(Read<Color>(target)[0][0], expected, 0.01) << x;
        }
    }
}

TEST_F(TextureTest, SlicesFacesLevelsAndCubesAreTargetsOfTheirOwn) {
    // Clears one level of one slice by starting a pass there without drawing anything.
    const auto paint = [](const TextureHandle& texture, uint32_t slice, uint32_t level,
                          const Color& color) {
        RenderOutputDescriptor output = DrawInto(texture, color);
        output.colors[0].slice = slice;
        output.colors[0].mipLevel = level;
        CommandBuffer& commands = renderer->AcquireCommandBuffer();
        RenderCommandEncoder(commands, output);
        commands.Submit();
    };
    // The size counts cubes and not faces, so these have 7, 6 and 12 slices, and slice 5, used
    // below, exists in all three.
    for (const auto& [kind, layers] :
         {std::pair(TextureKind::Array, 7u), {TextureKind::Cube, 1}, {TextureKind::CubeArray, 2}}) {
        const TextureHandle texture = renderer->CreateTexture(
            {.kind = kind,
             .flags = TextureDescription::ShaderResource | TextureDescription::RenderTarget,
             .format = Format::Rgba8,
             .width = 4,
             .height = 4,
             .mipLevels = 0,
             .arraySize = layers});
        // Zero mip levels ask for the full chain, here 4, 2 and 1 texels wide.
        ASSERT_EQ(texture->device->GetDescription().levels, 3u);
        for (uint32_t slice = 0; slice < texture->device->GetSliceCount(); ++slice) {
            paint(texture, slice, 0, {});
            // Level 1 becomes white after level 0 became zero. A clear that reached the wrong
            // level would spoil slice 4, which is read below.
            paint(texture, slice, 1, white);
        }
        paint(texture, 5, 0, white);
        EXPECT_THAT(Read<uint32_t>(texture, 5), Each(0xFFFFFFFF));
        EXPECT_THAT(Read<uint32_t>(texture, 4), Each(0));
    }

    // The vertex shader sends each draw to the face that its user data names.
    const TextureHandle cubes = renderer->CreateTexture(
        {.kind = TextureKind::CubeArray,
         .flags = TextureDescription::ShaderResource | TextureDescription::RenderTarget,
         .format = Format::Rgba8,
         .width = 2,
         .height = 2,
         .arraySize = 3});
    for (uint32_t slice = 0; slice < 18; ++slice)
        paint(cubes, slice, 0, {});
    RenderOutputDescriptor output = DrawInto(cubes);
    // The pass covers slices 6 to 11, the second cube, and clears them to opaque black, while the
    // others stay zero. The shader counts its layers from slice 6.
    output.colors[0].slice = 6;
    output.layers = 6;
    CommandBuffer& commands = renderer->AcquireCommandBuffer();
    Painter painter(commands, output, Get(Shaders::SquareVS, {1}), Get(Shaders::UserColorFS));
    // Two 32-bit words, first the colour and then the face.
    painter.SetUserDataSize(8);
    // The two draws may now be joined into one instanced draw, and each must still keep its own
    // colour and face.
    painter.SetAllowInstancing(true);
    for (const uint32_t face : {1, 4}) {
        // Face 1 gets a red of 1 and lands in slice 6 + 1 = 7. Face 4 gets a red of 4 and lands in
        // slice 10.
        const uint32_t words[] = {0xFF000000 + face, face};
        std::memcpy(painter.userData.data(), words, sizeof words);
        painter.Draw(Primitive::TriangleStrip, 4);
    }
    commands.Submit();
    for (uint32_t slice = 0; slice < 18; ++slice) {
        const uint32_t expected = slice == 7 || slice == 10  ? 0xFF000000 + slice - 6
                                  : slice >= 6 && slice < 12 ? 0xFF000000
                                                             : 0;
        EXPECT_THAT(Read<uint32_t>(cubes, slice), Each(expected)) << slice;
    }
}

TEST_F(TextureTest, SamplesAreAveragedIntoTheResolveTexture) {
    ASSERT_TRUE(renderer->SupportsMultisample(Format::Rgba32Float, 4));
    ASSERT_TRUE(renderer->SupportsMultisample(Format::Depth32, 4));
    EXPECT_FALSE(renderer->SupportsMultisample(Format::Unknown, 4));
    const auto create = [](uint32_t samples) {
        return renderer->CreateTexture({.kind = TextureKind::Array,
                                        .flags = TextureDescription::RenderTarget,
                                        .format = Format::Rgba32Float,
                                        .width = 2,
                                        .height = 1,
                                        .arraySize = 6,
                                        .sampleCount = samples});
    };
    RenderOutputDescriptor output = DrawInto(create(4));
    const TextureHandle resolved = create(1);
    output.colors[0].resolveTexture = resolved;
    // The four samples of a texel become one average in the resolve texture, for each of the six
    // layers set below.
    output.colors[0].store = StoreAction::Resolve;
    output.layers = 6;
    CommandBuffer& commands = renderer->AcquireCommandBuffer();
    Painter painter(commands, output, Get(Shaders::SquareVS, {1}), Get(Shaders::ColorFS));
    painter.SetUserDataSize(8);
    // Byte 4 is the lowest byte of the second word of the user data.
    painter.userData[4] = 5;  // the layer
    // A quarter of a target 2 texels wide is half a texel. Two of the four samples in the left
    // texel are inside and white, the other two stay black, so the average is 0.5. Alpha is 1 in
    // both colours and stays 1.
    painter.Paint(Place(0, 0, 0.25, 1));
    commands.Submit();
    EXPECT_THAT(Read<Color>(resolved, 5), ElementsAre(Color{0.5, 0.5, 0.5, 1}, black));
    EXPECT_THAT(Read<Color>(resolved, 4), Each(black));
}

TEST_F(TextureTest, MipmapsOfOneSliceLeaveTheOthersAlone) {
    // The first four texels are slice 0, with an average of 1 / 4 = 0.25, and the last four are
    // slice 1, whose average is plain red.
    const Color pixels[8] = {white, black, black, black, red, red, red, red};
    const TextureHandle texture = renderer->CreateTexture({.kind = TextureKind::Array,
                                                           .flags = TextureDescription::Mipmaps,
                                                           .format = Format::Rgba32Float,
                                                           .width = 2,
                                                           .height = 2,
                                                           .mipLevels = 0,
                                                           .arraySize = 2},
                                                          pixels);
    const auto readSmallest = [&](float slice) {
        const TextureHandle target = CreateTexture(Format::Rgba32Float, 1, 1);
        CommandBuffer& commands = renderer->AcquireCommandBuffer();
        RenderCommandEncoder encoder(commands, DrawInto(target));
        encoder.bound.vertexProgram = Get(Shaders::ScreenspaceVS);
        encoder.bound.fragmentProgram = Get(Shaders::SurfaceFS, {0});
        encoder.bound.textures[7] = texture;
        encoder.bound.fragmentParameters3 =
            encoder.WriteParameters(std::array<Color, 2>{{{0.5, 0.5, slice}, {1}}});
        encoder.Draw(Primitive::Triangles, 3);
        commands.Submit();
        return Read<Color>(target)[0];
    };
    const auto generate = [&](uint32_t slice) {
        CommandBuffer& commands = renderer->AcquireCommandBuffer();
        // An encoder without any output will do, as nothing is drawn in this pass.
        RenderCommandEncoder encoder(commands, {});
        encoder.GenerateMipmaps(texture, slice);
        commands.Submit();
    };
    // Slice 1 goes first, and the small level of slice 0 is noted before its own turn. If one call
    // did the whole texture, that value would already be 0.25 and the EXPECT_NE below would fail.
    generate(1);
    const Color before = readSmallest(0);
    EXPECT_EQ(readSmallest(1), red);
    generate(0);
    EXPECT_EQ(readSmallest(0), (Color{0.25, 0.25, 0.25, 1}));
    EXPECT_NE(before, readSmallest(0));
    EXPECT_EQ(readSmallest(1), red);
}

TEST_F(TextureTest, CopiesStayWithinBothTextures) {
    // Counts from 1, so that 0 stands for a texel that no copy has reached.
    std::vector<uint32_t> pixels(16);
    for (uint32_t i = 0; i < 16; ++i)
        pixels[i] = i + 1;
    const TextureHandle source = CreateTexture(Format::Rgba8, 4, 4, pixels.data());
    const TextureHandle destination = CreateTexture(Format::Rgba8, 2, 2);
    const auto copy = [&](const Platform::Graphics::Rectangle& area) {
        CommandBuffer& commands = renderer->AcquireCommandBuffer();
        // Clears the destination to zero each time. The encoder is gone before the copy is added
        // to the same buffer, so the clear comes first.
        RenderCommandEncoder(commands, DrawInto(destination, {}));
        commands.commands.emplace_back(CopyTextureRegionCommand{source, destination, area});
        commands.Submit();
        return Read<uint32_t>(destination);
    };
    // The area is x, y, width and height. Row y starts with y * 4 + 1, so (1, 2) gives 10 and 11,
    // and the row below gives 14 and 15.
    EXPECT_THAT(copy({1, 2, 2, 2}), ElementsAre(10, 11, 14, 15));
    // Larger than both textures, so it is cut down to the 2 x 2 texels of the destination.
    EXPECT_THAT(copy({0, 0, 9, 9}), ElementsAre(1, 2, 5, 6));
    // Column 3 is the last one in the source, so the right column of the destination keeps its
    // zeros.
    EXPECT_THAT(copy({3, 2, 2, 2}), ElementsAre(12, 0, 16, 0));
    EXPECT_THAT(copy({7, 7, 2, 2}), Each(0));

    const TextureHandle whole = CreateTexture(Format::Rgba8, 4, 4);
    CommandBuffer& commands = renderer->AcquireCommandBuffer();
    commands.commands.emplace_back(CopyTextureCommand{source, whole});
    commands.Submit();
    EXPECT_EQ(Read<uint32_t>(whole), pixels);
}

TEST_F(TextureTest, ImagesReplacePixels) {
    const TextureHandle texture = CreateTexture(Format::Bgra8Srgb, 2, 1);
    const auto createImage = [](uint32_t width) {
        const auto image = Core::Imaging::Image::Create({}, width, 1);
        std::memset(image->GetPixels(), 9, width * 4);
        return image;
    };
    CommandBuffer& commands = renderer->AcquireCommandBuffer();
    RenderCommandEncoder encoder(commands, DrawInto(texture));
    // The bytes go in as they are. The sRGB format must not convert the 9, and the black of the
    // encoder's own clear must not remain.
    encoder.SetTextureData(texture, createImage(2));
    encoder.SetTextureData(texture, createImage(1));  // does not fit
    commands.Submit();
    EXPECT_THAT(Read<uint32_t>(texture), Each(0x09090909));
}

// The fixture's debug handler is still in force, so a refused request has to give null without a
// message from the device.
TEST_F(TextureTest, WhatTheDeviceCannotMakeIsNull) {
    const uint32_t tooLarge = renderer->GetAdapter().MaxTextureDimension + 1;
    EXPECT_FALSE(CreateTexture(Format::R8, tooLarge, 1));
    EXPECT_FALSE(CreateTexture(Format::Unknown, 1, 1));
    EXPECT_FALSE(CreateTexture(Format::R8, 0, 1));
    EXPECT_FALSE(renderer->CreateBuffer(0, nullptr, ""));
    // Textures of these kinds are made in the tests above, but with unordered access they must be
    // refused.
    for (const auto kind :
         {TextureKind::Array, TextureKind::Volume, TextureKind::Cube, TextureKind::CubeArray})
        EXPECT_FALSE(renderer->CreateTexture({.kind = kind,
                                              .flags = TextureDescription::UnorderedAccess,
                                              .format = Format::R8UInt,
                                              .width = 1,
                                              .height = 1}));
    const TextureHandle cube = renderer->CreateTexture({.kind = TextureKind::Cube,
                                                        .flags = TextureDescription::RenderTarget,
                                                        .format = Format::R8,
                                                        .width = 512,
                                                        .height = 512,
                                                        .mipLevels = 0});
    // Halving 512 down to 1 gives 10 levels.
    EXPECT_EQ(cube->device->GetDescription().levels, 10u);
}

}  // namespace
}  // namespace UI::Gx
