/*
 * Draws small shapes into textures a few pixels in size, reads them back and compares the values
 * with ones worked out by hand or by a model on the CPU. A test takes a command buffer, opens an
 * encoder or painter on an output, changes its bound state and records draws. Nothing may be read
 * before the command buffer is submitted. The bound state can change between two draws of one
 * painter, so a single submission often covers several cases, each in a pixel of its own.
 */
#include "GxTest.h"

namespace UI::Gx {
namespace {

// GoogleTest builds a new fixture for each test, so no test sees pixels that another one left. The
// members are initialized after the base class, whose helpers they call.
class DrawTest : public GxTest {
protected:
    const Program* square = Get(Shaders::SquareVS, {0});
    const Program* flatColor = Get(Shaders::ColorFS);
    // Four pixels in one row let a test give each case its own quarter of the width. Float
    // channels keep sums above 1 and small fractions, which an 8-bit format would clamp or round.
    const TextureHandle target = CreateTexture(Format::Rgba32Float, 4, 1);
};

// Models a blend factor on the CPU for one channel. The table is indexed by the enumerator's
// value, so its order has to follow that of BlendFactor, and a new factor needs an entry here as
// well as a new modulus in the test below.
float Factor(BlendFactor factor, const Color& source, const Color& destination, size_t channel) {
    // The last entry is the only one that treats alpha apart: with a source alpha of 0.75 and a
    // destination alpha of 0.375 it gives min(0.75, 0.625) = 0.625 for colors, but 1 for alpha.
    const float values[] = {0,
                            1,
                            source[channel],
                            1 - source[channel],
                            source[3],
                            1 - source[3],
                            destination[3],
                            1 - destination[3],
                            destination[channel],
                            1 - destination[channel],
                            channel == 3 ? 1 : std::min(source[3], 1 - destination[3])};
    return values[size_t(factor)];
}

TEST_F(DrawTest, EveryBlendFactorAndOperationWorksOnColorAndAlpha) {
    // The source differs from the destination in every channel and is the larger one in some and
    // the smaller one in others, so minimum and maximum cannot be mixed up unnoticed.
    const Color source = {0.5, 0.25, 1, 0.75}, destination = {0.25, 0.5, 0.125, 0.375};
    // The clear color serves as the destination of the blend, so one draw over a freshly cleared
    // target is enough to see the result.
    const auto blend = [&](const BlendState& state) {
        CommandBuffer& commands = renderer->AcquireCommandBuffer();
        Painter painter(commands, DrawInto(target, destination), square, flatColor);
        painter.bound.blend.fill(state);
        painter.Paint(Place(0, 0, 1, 1), source);
        commands.Submit();
        return Read<Color>(target)[0];
    };
    // A default state has to replace what is there, which is also what entry 0 of the expected
    // values below says. The loop over the operations therefore starts at 1.
    EXPECT_EQ(blend({}), source);
    for (size_t i = 0; i <= size_t(BlendFactor::SourceAlphaSaturated); ++i) {
        for (size_t operation = 1; operation <= 5; ++operation) {
            // Different ones in all four places, so that none can stand for another
            const auto factor = [i](size_t step) { return BlendFactor((i + step) % 11); };
            // Alpha gets the operation after that of color, wrapping from 5 to 1, so the two
            // always differ. The steps 0, 3, 5 and 7 stay distinct modulo 11: for i = 10 the
            // factors are 10, 2, 4 and 6.
            const BlendState state{BlendOperation(operation),
                                   BlendOperation(operation % 5 + 1),
                                   factor(0),
                                   factor(3),
                                   factor(5),
                                   factor(7)};
            const Color result = blend(state);
            for (size_t channel = 0; channel < 4; ++channel) {
                const bool isAlpha = channel == 3;
                const float s = source[channel], d = destination[channel];
                const float from = s * Factor(isAlpha ? state.sourceAlpha : state.sourceColor,
                                              source, destination, channel);
                const float to =
                    d * Factor(isAlpha ? state.destinationAlpha : state.destinationColor, source,
                               destination, channel);
                // Indexed by the operation: 0 replaces, 1 adds, 2 and 3 subtract in either
                // direction. Minimum and maximum take the plain channel values, since they ignore
                // the factors.
                const float expected[] = {s,         from + to,      from - to,
                                          to - from, std::min(s, d), std::max(s, d)};
                EXPECT_NEAR(result[channel], expected[size_t(isAlpha ? state.alpha : state.color)],
                            1e-5)
                    << i << " " << operation << " " << channel;
            }
        }
    }
}

TEST_F(DrawTest, TargetsBlendEachInItsWay) {
    RenderOutputDescriptor output = DrawInto(target, red);
    output.colors[1].texture = CreateTexture(Format::Rgba32Float, 4, 1);
    output.colors[1].clearColor = red;
    CommandBuffer& commands = renderer->AcquireCommandBuffer();
    Painter painter(commands, output, square, flatColor);
    // Color adds up, so green over red gives yellow. One of the alpha factors is Zero, because the
    // float target would otherwise keep a sum of 2 instead of 1.
    painter.SetBlendState(BlendFactor::One, BlendFactor::One, BlendFactor::One, BlendFactor::Zero);
    // Has to come after SetBlendState to have the last word on this target. The default state
    // overwrites, so the second texture ends up plain green while the first one blends.
    painter.bound.blend[1] = {};
    painter.Paint(Place(0, 0, 1, 1), green);
    commands.Submit();
    EXPECT_THAT(Read<Color>(target), Each(Color{1, 1, 0, 1}));
    EXPECT_THAT(Read<Color>(output.colors[1].texture), Each(green));
}

TEST_F(DrawTest, DepthDecidesWhatIsSeenAndWhatIsStored) {
    const struct {
        DepthCompare compare;
        std::array<bool, 3> passes;  // nearer than, at and farther than what is there
    } cases[] = {{DepthCompare::Off, {true, true, true}},
                 {DepthCompare::Always, {true, true, true}},
                 {DepthCompare::NotEqual, {true, false, true}},
                 {DepthCompare::Less, {true, false, false}},
                 {DepthCompare::LessOrEqual, {true, true, false}},
                 {DepthCompare::Greater, {false, false, true}},
                 {DepthCompare::GreaterOrEqual, {false, true, true}}};
    // Listed in the order of the passes array. Against the cleared depth of 0.5 they are nearer,
    // equal and farther, and quad i covers just pixel i, so the three do not meet.
    const float depths[] = {0.25, 0.5, 0.75};
    RenderOutputDescriptor output = DrawInto(target);
    output.depth.texture = CreateTexture(Format::Depth32, 4, 1);
    output.depth.clearDepth = 0.5;
    // Depth is stored only where the comparison passes and writing is on. This holds for Off too:
    // with writes on, its first pixel must hold 0.25 although nothing was compared.
    for (const bool writes : {false, true}) {
        for (const auto& [compare, passes] : cases) {
            SCOPED_TRACE(int(compare));
            CommandBuffer& commands = renderer->AcquireCommandBuffer();
            Painter painter(commands, output, square, flatColor);
            painter.bound.depthCompare = compare;
            painter.bound.depthWrite = writes;
            for (int i = 0; i < 3; ++i)
                painter.Paint(Place(0.25f * i, 0, 0.25, 1, depths[i]));
            commands.Submit();
            const auto colors = Read<Color>(target);
            const auto stored = Read<float>(output.depth.texture);
            for (int i = 0; i < 3; ++i) {
                EXPECT_EQ(colors[i], passes[i] ? white : black) << i;
                EXPECT_EQ(stored[i], passes[i] && writes ? depths[i] : 0.5f) << i;
            }
        }
    }
}

// Each case biases a quad of one pixel at depth 0.5, where neighboring 32-bit floats are 2^-24
// apart, so that is the size of one step of bias.
TEST_F(DrawTest, DepthBiasCountsStepsSlopeAndClamp) {
    RenderOutputDescriptor output;
    output.depth.texture = CreateTexture(Format::Depth32, 5, 1);
    CommandBuffer& commands = renderer->AcquireCommandBuffer();
    // Without a fragment program and a color target, only depth is written.
    Painter painter(commands, output, square, nullptr);
    painter.bound.depthWrite = true;
    const auto paint = [&](int x, float bias, float slope, float clamp) {
        painter.bound.depthBias = bias;
        painter.bound.slopeScaledDepthBias = slope;
        painter.bound.depthBiasClamp = clamp;
        Matrix4f place = Place(0.2f * x, 0, 0.2f, 1, 0.5);
        // The third column of the first row makes depth grow with x across the quad. It is zero
        // for the flat cases, so that only the constant bias moves them.
        place.m[0][2] = slope ? 0.125f : 0;  // rises by this much over one pixel
        painter.Paint(place);
    };
    paint(0, 1, 0, 0);
    paint(1, 1.9f, 0, 0);  // whole steps only
    // 2^20 steps of 2^-24 would be 0.0625, well above the clamp, so exactly 0.01 is to be added.
    paint(2, 1 << 20, 0, 0.01f);
    paint(3, 0, 1, 0);
    commands.Submit();
    const auto depths = Read<float>(output.depth.texture);
    EXPECT_GT(depths[0], 0.5f);
    // The bound is two steps, as 2^-23 is twice 2^-24.
    EXPECT_LE(depths[0], 0.5f + std::ldexp(1.0f, -23));  // some drivers count each step twice
    EXPECT_EQ(depths[1], depths[0]);
    EXPECT_EQ(depths[2], 0.5f + 0.01f);
    // The pixel's center lies halfway up the slope, which gives 0.0625, and a slope factor of 1
    // adds the full rise of 0.125 per pixel: 0.6875 in all.
    EXPECT_NEAR(depths[3], 0.5f + 0.0625f + 0.125f, 1e-6);
    // No quad touches the last pixel, so it shows the cleared depth and that the bias did not
    // spill over.
    EXPECT_EQ(depths[4], 1);
}

TEST_F(DrawTest, StencilComparesMasksAndCounts) {
    // Draws once with the given stencil state and returns whether the red quad appeared, together
    // with the stencil value left behind. That value is not read from the texture but turned into
    // color by eight more draws.
    const auto run = [&](const StencilDescription& stencil, uint8_t reference, uint8_t before,
                         bool isBack) {
        RenderOutputDescriptor output = DrawInto(target);
        // Depth and stencil share one texture here, as the combined format requires.
        output.depth.texture = output.stencil.texture =
            CreateTexture(Format::Depth32Stencil8, 4, 1);
        output.stencil.clearStencil = before;
        CommandBuffer& commands = renderer->AcquireCommandBuffer();
        Painter painter(commands, output, square, flatColor);
        // The quad's own winding stays the same. Changing which winding counts as front turns it
        // into a back face.
        painter.bound.frontCounterClockwise = isBack;
        painter.bound.stencil = &stencil;
        painter.bound.stencilReference = reference;
        painter.Paint(Place(0, 0, 1, 1), red);
        // Every bit of what is stored now, one after another
        std::vector<StencilDescription> bits(8);
        // With a reference of 0xFF and a read mask of one bit, Equal passes only where that bit is
        // set, and additive blending then adds its weight to green. A stored 5 passes for bits 0
        // and 2 and yields 1 + 4 = 5. This relies on the default stencil operations leaving the
        // stored value as it is.
        for (int bit = 0; bit < 8; ++bit) {
            bits[bit].readMask = uint8_t(1 << bit);
            // Both faces are set, since the quad may count as a back face here.
            bits[bit].front.compare = bits[bit].back.compare = Compare::Equal;
            // The stencil state is bound by address. The vector gets its full size up front and
            // outlives the submission, so these addresses stay valid.
            painter.bound.stencil = &bits[bit];
            painter.bound.stencilReference = 0xFF;
            painter.SetBlendState(BlendFactor::One, BlendFactor::One, BlendFactor::One,
                                  BlendFactor::One);
            painter.Paint(Place(0, 0, 1, 1), {0, float(1 << bit), 0, 0});
        }
        commands.Submit();
        const Color color = Read<Color>(target)[0];
        // Red comes from the first draw alone, since the later ones add zero to it.
        return std::pair(color[0] == 1, int(color[1]));
    };
    const auto faces = [](Compare compare, StencilOperation pass, StencilOperation fail) {
        StencilDescription stencil;
        stencil.front = {.fail = fail, .pass = pass, .compare = compare};
        // Back faces never pass, so a front-facing quad that used the wrong side's settings would
        // not show.
        stencil.back.compare = Compare::Never;
        return stencil;
    };
    // The reference is the left operand: Less with reference 0 and stored 1 passes, as 0 < 1. The
    // saturating operations stop at 0 and 255, while the plain Decrement wraps from 0 to 255.
    // Invert turns 5 into 250.
    const struct {
        Compare compare;
        StencilOperation pass;
        uint8_t reference, before;
        bool isDrawn;
        int after;
    } cases[] = {
        {Compare::Never, StencilOperation::Replace, 5, 5, false, 5},
        {Compare::Always, StencilOperation::Zero, 5, 4, true, 0},
        {Compare::NotEqual, StencilOperation::Replace, 5, 4, true, 5},
        {Compare::Equal, StencilOperation::IncrementSaturated, 255, 255, true, 255},
        {Compare::Less, StencilOperation::DecrementSaturated, 0, 1, true, 0},
        {Compare::LessOrEqual, StencilOperation::Invert, 5, 5, true, 250},
        {Compare::Greater, StencilOperation::Increment, 5, 4, true, 5},
        {Compare::GreaterOrEqual, StencilOperation::Decrement, 0, 0, true, 255},
        {Compare::Greater, StencilOperation::Replace, 4, 4, false, 4},
    };
    for (const auto& [compare, pass, reference, before, isDrawn, after] : cases)
        EXPECT_EQ(run(faces(compare, pass, StencilOperation::Keep), reference, before, false),
                  std::pair(isDrawn, after))
            << int(compare) << " " << int(pass);

    StencilDescription masked = faces(Compare::Always, StencilOperation::Replace, {});
    // Only the low four bits may change: 0x33 written over 0x40 keeps the 4 and takes the lower 3,
    // giving 0x43.
    masked.writeMask = 0x0F;
    EXPECT_EQ(run(masked, 0x33, 0x40, false), std::pair(true, 0x43));
    EXPECT_EQ(run(masked, 0x33, 0x40, true), std::pair(false, 0x40)) << "seen from behind";
}

TEST_F(DrawTest, FacesAreCulledByTheirWindingOnTheScreen) {
    // The quad never changes, only which winding is the front. With counterClockwise set it
    // becomes a back face, so Back and Front swap their effect.
    const auto isDrawn = [&](bool counterClockwise, Cull cull) {
        CommandBuffer& commands = renderer->AcquireCommandBuffer();
        Painter painter(commands, DrawInto(target), square, flatColor);
        painter.bound.frontCounterClockwise = counterClockwise;
        painter.bound.cull = cull;
        painter.Paint(Place(0, 0, 1, 1));  // clockwise as seen
        commands.Submit();
        return Read<Color>(target)[0] == white;
    };
    EXPECT_TRUE(isDrawn(false, Cull::None));
    EXPECT_TRUE(isDrawn(false, Cull::Back));
    EXPECT_FALSE(isDrawn(false, Cull::Front));
    EXPECT_FALSE(isDrawn(true, Cull::Back));
    EXPECT_TRUE(isDrawn(true, Cull::Front));
}

// Both count from the upper left corner; clears and copies are not cut.
TEST_F(DrawTest, ScissorAndViewportLimitDrawsOnly) {
    const TextureHandle large = CreateTexture(Format::Rgba8, 4, 4);
    CommandBuffer& commands = renderer->AcquireCommandBuffer();
    Painter painter(commands, DrawInto(large), square, flatColor);
    painter.bound.scissorEnabled = true;
    // Given as x, y, width and height: columns 1 and 2 of row 0 turn red.
    painter.bound.scissor = {1, 0, 2, 1};
    painter.Paint(Place(0, 0, 1, 1), red);
    // The viewport is now the lower left 2x2 block, and quads are placed relative to it. Half its
    // width is column 0, so green lands in rows 2 and 3 there.
    painter.SetViewport(0, 2, 2, 2);
    painter.bound.scissorEnabled = false;
    painter.Paint(Place(0, 0, 0.5, 1), green);
    // The scissor rectangle set earlier still applies and stays in row 0 of the target instead of
    // moving with the viewport. The two do not overlap, so this draw leaves no pixel.
    painter.bound.scissorEnabled = true;
    painter.Paint(Place(0, 0, 1, 1), green);
    // An encoder without any draw still clears its target. The scissor enabled just before in the
    // same command buffer must not shrink that clear, so all four pixels turn blue.
    RenderCommandEncoder(commands, DrawInto(target, blue));
    commands.Submit();
    // Red is the lowest byte of the packed pixel and alpha the highest.
    constexpr uint32_t o = 0xFF000000, r = 0xFF0000FF, g = 0xFF00FF00;
    EXPECT_THAT(Read<uint32_t>(large), ElementsAre(o, r, r, o,  //
                                                   o, o, o, o,  //
                                                   g, o, o, o,  //
                                                   g, o, o, o));
    EXPECT_THAT(Read<Color>(target), Each(blue));
}

TEST_F(DrawTest, AttributesComeFromTheirStreamsAndOffsets) {
    using Component = VertexElementDescriptor::Component;
    // Each element holds its own index, so a value that the shader shows tells directly where in
    // the buffer it was read.
    std::array<float, 64> floats;
    for (size_t i = 0; i < floats.size(); ++i)
        floats[i] = float(i);
    std::array<uint16_t, 16> numbers;
    // Values above 32767 would turn negative if read as signed, and they must arrive as whole
    // numbers rather than scaled to the range from 0 to 1.
    for (size_t i = 0; i < numbers.size(); ++i)
        numbers[i] = uint16_t(65000 + i);
    const BufferHandle floatBuffer = renderer->CreateBuffer(sizeof floats, floats.data(), "");
    const BufferHandle numberBuffer = renderer->CreateBuffer(sizeof numbers, numbers.data(), "");

    VertexElementDescriptor descriptor;
    descriptor.streams[0].elements = {{Component::Float, 3, Semantic::Position, 0, 0},
                                      {Component::Float, 3, Semantic::Normal, 0, 12},
                                      {Component::Float, 3, Semantic::Tangent, 0, 24},
                                      {Component::Float, 3, Semantic::Bitangent, 0, 36},
                                      {Component::Float, 2, Semantic::TexCoord, 0, 48}};
    descriptor.streams[1].elements = {{Component::UInt16, 4, Semantic::BlendIndices, 0, 0},
                                      {Component::UInt16, 2, Semantic::BlendIndices, 1, 8}};
    descriptor.streams[2].elements = {{Component::Float, 4, Semantic::Color, 0, 0},
                                      {Component::Float, 4, Semantic::BlendWeight, 0, 16},
                                      {Component::Float, 3, Semantic::Position, 1, 32},
                                      {Component::Float, 2, Semantic::TexCoord, 1, 44},
                                      {Component::Float, 4, Semantic::BlendWeight, 1, 52}};
    const TextureHandle wide = CreateTexture(Format::Rgba32Float, 12, 1);
    CommandBuffer& commands = renderer->AcquireCommandBuffer();
    RenderCommandEncoder encoder(commands, DrawInto(wide));
    encoder.bound.vertexProgram = Get(Shaders::AttributesVS);
    encoder.bound.fragmentProgram = Get(Shaders::AttributesFS);
    encoder.bound.vertexLayout = new VertexLayout(descriptor);
    // The same float buffer feeds streams 0 and 2, and only the offsets tell them apart.
    encoder.bound.vertexBuffers = {floatBuffer, numberBuffer, floatBuffer};
    // Offsets are in bytes: 4 skips one float, 2 skips one 16-bit number and 80 skips twenty
    // floats. The color of stream 2 thus starts at 20, and its second position, 32 bytes on, at
    // 28.
    encoder.bound.vertexOffsets = {4, 2, 80};
    encoder.Draw(Primitive::Triangles, 3);
    commands.Submit();
    // One pixel per attribute. The second blend indices have just two components in the stream,
    // and the missing ones are filled with 0 and 1.
    EXPECT_THAT(Read<Color>(wide),
                ElementsAre(Color{1, 2, 3}, Color{4, 5, 6}, Color{7, 8, 9}, Color{10, 11, 12},
                            Color{13, 14}, Color{20, 21, 22, 23}, Color{65001, 65002, 65003, 65004},
                            Color{24, 25, 26, 27}, Color{28, 29, 30}, Color{31, 32},
                            Color{65005, 65006, 0, 1}, Color{33, 34, 35, 36}));
}

TEST_F(DrawTest, PrimitivesTakeTheVerticesThatTheyAreGiven) {
    // Records through a callback and returns the row as text, with '#' for a white pixel. The
    // callback also gets the recorded draws, so that it can alter fields before they are
    // submitted.
    const auto draw = [&](const auto& record) {
        CommandBuffer& commands = renderer->AcquireCommandBuffer();
        Painter painter(commands, DrawInto(target), square, flatColor);
        // The callbacks call Draw directly instead of Paint, so the color and the place have to be
        // bound by hand.
        painter.bound.fragmentParameters3 = painter.WriteParameters(white);
        painter.bound.objectTransform = Place(0.25, 0, 0.5, 1);
        // The painter has to exist by now, because its draw list is taken from the end of the
        // command buffer.
        record(painter,
               std::get<std::unique_ptr<DrawListCommand>>(commands.commands.back())->draws);
        commands.Submit();
        std::string pixels;
        for (const Color& color : Read<Color>(target))
            pixels += color == white ? '#' : '.';
        return pixels;
    };
    EXPECT_EQ(draw([](Painter& painter, auto&) { painter.Draw(Primitive::TriangleStrip, 4); }),
              ".##.");
    EXPECT_EQ(draw([](Painter& painter, auto&) {
                  // With a height of zero at 0.5, the line runs through the centers of the only
                  // row.
                  painter.bound.objectTransform = Place(0.25, 0.5, 0.5, 0);
                  painter.Draw(Primitive::Lines, 2);
              }),
              ".##.");

    const uint32_t wide[] = {0, 1, 2, 2, 1, 3};
    EXPECT_EQ(draw([&](Painter& painter, auto&) {
                  painter.bound.indexBuffer = renderer->CreateBuffer(sizeof wide, wide, "");
                  painter.DrawIndexed(6);
              }),
              ".##.");
    // Skipping the leading 7 and adding -2 to the rest turns 2, 3, 4, 4, 3, 5 into 0, 1, 2, 2, 1,
    // 3, the same two triangles as above.
    const uint16_t narrow[] = {7, 2, 3, 4, 4, 3, 5};
    EXPECT_EQ(draw([&](Painter& painter, auto& draws) {
                  painter.bound.indexBuffer = renderer->CreateBuffer(sizeof narrow, narrow, "");
                  painter.DrawIndexed(6);
                  draws.back().wideIndices = false;
                  draws.back().firstIndex = 1;
                  // A negative offset in an unsigned field: adding it wraps around, so index 2
                  // becomes vertex 0.
                  draws.back().firstVertex = uint32_t(-2);
              }),
              ".##.");
}

TEST_F(DrawTest, ShadersSeeTheConstantsOfTheirSlots) {
    const TextureHandle seen = CreateTexture(Format::Rgba32Float, 7, 1);
    const Color stored = {6, 6, 6, 6}, texel = {7, 7, 7, 7};
    // Binds either all seven sources, each with its own number, or none. The shader shows one
    // source per pixel.
    const auto draw = [&](bool all) {
        CommandBuffer& commands = renderer->AcquireCommandBuffer();
        RenderCommandEncoder encoder(commands, DrawInto(seen));
        encoder.bound.vertexProgram = square;
        encoder.bound.fragmentProgram = Get(Shaders::ConstantsFS, {2});
        if (all) {
            const auto write = [&](float value) {
                return encoder.WriteParameters(Color{value, value, value, value});
            };
            encoder.bound.fragmentParameters3 = write(1);
            encoder.bound.fragmentParameters4 = write(2);
            encoder.passParameters = write(3);
            encoder.bound.vertexParameters6 = write(4);
            encoder.bound.vertexParameters7 = write(5);
            encoder.bound.vertexStorage = renderer->CreateBuffer(sizeof stored, &stored, "");
            encoder.bound.vertexTexture = CreateTexture(Format::Rgba32Float, 1, 1, &texel);
        }
        encoder.Draw(Primitive::TriangleStrip, 4);
        commands.Submit();
        std::vector<float> values;
        for (const Color& color : Read<Color>(seen))
            values.push_back(color[0]);
        return values;
    };
    EXPECT_THAT(draw(true), ElementsAre(1, 2, 3, 4, 5, 6, 7));
    // Runs after the full draw on purpose: whatever is not bound must read as zero and not as what
    // the previous draw left there.
    EXPECT_THAT(draw(false), ElementsAre(0, 0, 0, 0, 0, 0, 0));
}

TEST_F(DrawTest, ShadersSeeEveryView) {
    const auto scale = [](float x, float y, float z) {
        // The translation sits in the last row. With scales that are powers of two, the inverses
        // are exact in floats and can be compared without a tolerance.
        return Matrix4f{{{x, 0, 0, 0}, {0, y, 0, 0}, {0, 0, z, 0}, {1, 2, 3, 1}}};
    };
    const ViewTransform views[] = {{scale(1, 1, 1), scale(2, 2, 2), 0.5, 100},
                                   {scale(4, 2, 1), scale(1, 2, 4), 0.25, 50}};
    const TextureHandle seen = CreateTexture(Format::Rgba32Float, 15, 4);
    CommandBuffer& commands = renderer->AcquireCommandBuffer();
    RenderCommandEncoder encoder(commands, DrawInto(seen));
    encoder.SetInstanceTransforms(views);
    encoder.SetViewport(0, 0, 15, 2);
    encoder.bound.vertexProgram = square;
    encoder.bound.fragmentProgram = Get(Shaders::ConstantsFS, {0});
    encoder.Draw(Primitive::TriangleStrip, 4);
    commands.Submit();
    const auto values = Read<Color>(seen);
    // Four neighboring pixels hold the rows of one matrix. Each view has its own row of 15 pixels,
    // with matrix 0 in pixels 0 to 3, matrix 1 in 4 to 7 and so on.
    const auto getMatrix = [&](size_t view, size_t index) {
        Matrix4f matrix;
        std::memcpy(matrix.m, &values[view * 15 + index * 4], sizeof matrix.m);
        return matrix;
    };
    for (size_t i = 0; i < 2; ++i) {
        const auto& [view, projection, nearDistance, farDistance] = views[i];
        EXPECT_EQ(getMatrix(i, 0), view);
        EXPECT_EQ(getMatrix(i, 1), projection);
        // The third matrix is the inverse of the projection, so their product is the identity.
        EXPECT_EQ(getMatrix(i, 2) * projection, Matrix4f());
        EXPECT_EQ(values[i * 15 + 13], (Color{nearDistance, farDistance, 15, 2}));
        EXPECT_EQ(values[i * 15 + 14][1], 0.5f);
    }
    // Where the eye is: the point that the view matrix moves to the origin. For the second view
    // the translation is divided by the scales, giving -1/4, -2/2 and -3/1.
    EXPECT_EQ(values[12], (Color{-1, -2, -3, 1}));
    EXPECT_EQ(values[15 + 12], (Color{-0.25, -1, -3, 1}));
}

TEST_F(DrawTest, MaterialsArePackedForTheShaders) {
    const TextureHandle texture = CreateTexture(Format::R8, 1, 1);
    // Nearly every field has a number of its own, so a value in the wrong place shows at once.
    // Transparency arrives as its complement, 1 - 0.25 = 0.75, next to the base color.
    MaterialDescription material{.baseColor = {1, 2, 3},
                                 .luminanceColor = {4, 5, 6},
                                 .roughness = 7,
                                 .metallic = 8,
                                 .luminance = 9,
                                 .transparency = 0.25,
                                 .backprojection = 10,
                                 .occlusionStrength = 11,
                                 .fluorescence = 12,
                                 .tint = 13,
                                 .frost = 14,
                                 .alphaCutoff = 16,
                                 .normalScaleX = 17,
                                 .normalScaleY = 18};
    material.textures[0] = material.textures[2] = material.textures[5] = texture;
    material.textureMatrix.m[3][0] = 19;
    const TextureHandle seen = CreateTexture(Format::Rgba32Float, 11, 1);
    CommandBuffer& commands = renderer->AcquireCommandBuffer();
    RenderCommandEncoder encoder(commands, DrawInto(seen));
    encoder.bound.vertexProgram = square;
    encoder.bound.fragmentProgram = Get(Shaders::ConstantsFS, {1});
    encoder.bound.material = renderer->CreateMaterial("", material);
    encoder.Draw(Primitive::TriangleStrip, 4);
    commands.Submit();
    // The flags for bound textures are integers, seen here through a float target. An integer 1
    // keeps its bits and so equals this tiny float, not 1.0. Three textures are set, so it appears
    // three times.
    constexpr float yes = std::bit_cast<float>(1u);
    EXPECT_THAT(Read<Color>(seen),
                ElementsAre(Color{1, 2, 3, 0.75}, Color{4, 5, 6, 0}, Color{7, 8, 9, 12},
                            Color{10, 0, yes, 0}, Color{0, yes, 0, 0}, Color{yes, 0, 17, 18},
                            Color{11, 13, 14, 16}, Color{1}, Color{0, 1}, Color{0, 0, 1},
                            Color{19, 0, 0, 1}));
}

TEST_F(DrawTest, PixelShadersMarkImages) {
    const TextureHandle marks =
        renderer->CreateTexture({.flags = TextureDescription::UnorderedAccess,
                                 .format = Format::R8UInt,
                                 .width = 4,
                                 .height = 2});
    RenderOutputDescriptor output = DrawInto(CreateTexture(Format::Rgba8, 4, 2));
    output.unorderedAccess[0].texture = marks;
    output.unorderedAccess[0].clearValue[0] = 2;
    CommandBuffer& commands = renderer->AcquireCommandBuffer();
    Painter painter(commands, output, square, Get(Shaders::MarkFS));
    // Covers pixels 1 and 2 of the upper row. Only there may the shader leave its 7, and the
    // others keep the cleared 2.
    painter.Paint(Place(0.25, 0, 0.5, 0.5));
    commands.Submit();
    EXPECT_THAT(Read<uint8_t>(marks), ElementsAre(2, 7, 7, 2, 2, 2, 2, 2));
}

TEST_F(DrawTest, NumbersAreWrittenWhole) {
    const TextureHandle numbers = CreateTexture(Format::R32UInt, 2, 1);
    CommandBuffer& commands = renderer->AcquireCommandBuffer();
    Painter painter(commands, DrawInto(numbers), square, Get(Shaders::NumberFS));
    // The bits travel as a float and must come out unchanged. Converting the number itself to
    // float would lose its low digits, as a float holds only 24 significant bits.
    painter.Paint(Place(0, 0, 0.5, 1), {std::bit_cast<float>(0x87654321u)});
    commands.Submit();
    EXPECT_THAT(Read<uint32_t>(numbers), ElementsAre(0x87654321, 0));
}

}  // namespace
}  // namespace UI::Gx
