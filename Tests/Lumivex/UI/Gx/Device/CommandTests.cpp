/*
 * Records command lists, submits them and reads the results back, to check the order of draws, the
 * data each draw sees and how long resources live. Recording puts commands into a buffer, and
 * Submit runs them, so pixels, reference counts and callbacks are checked after it. A painter's
 * bound state carries over from one draw to the next, which is why the tests reset the parameters
 * when they change programs.
 */
#include "GxTest.h"

namespace UI::Gx {
namespace {

class CommandTest : public GxTest {
protected:
    // These initialisers can call Get and CreateTexture because the base fixture is constructed
    // first.
    const Program* square = Get(Shaders::SquareVS, {0});
    const Program* flatColor = Get(Shaders::ColorFS);
    const Program* userColor = Get(Shaders::UserColorFS);
    const TextureHandle target = CreateTexture(Format::Rgba8, 1, 1);
};

// More than two lists full, some with data of their own: however they are sorted and joined, each
// draw keeps its place and its colour.
TEST_F(CommandTest, EachOfManyDrawsKeepsItsTransformAndData) {
    constexpr uint32_t width = 40, height = 30;
    std::vector<uint32_t> expected;
    for (uint32_t i = 0; i < width * height; ++i)
        expected.push_back(0xFF000000 | i % 256 | i / 256 << 8);
    for (const auto& [sorts, instances] :
         {std::pair(false, false), {true, false}, {false, true}, {true, true}}) {
        const TextureHandle grid = CreateTexture(Format::Rgba8, width, height);
        CommandBuffer& commands = renderer->AcquireCommandBuffer();
        Painter painter(commands, DrawInto(grid), square, userColor);
        painter.SetSortDraws(sorts);
        painter.SetAllowInstancing(instances);
        painter.SetUserDataSize(8);
        for (uint32_t i = 0; i < expected.size(); ++i) {
            std::memcpy(painter.userData.data(), &expected[i], 4);
            // One cell for each draw: draw 41 goes to column 1 of row 1.
            painter.bound.objectTransform = Place(
                float(i % width) / width, float(i / width) / height, 1.0f / width, 1.0f / height);
            // Every seventh draw uses another program with parameters of its own, which interrupts
            // the runs that could be joined.
            const bool isAlone = i % 7 == 0;
            painter.bound.fragmentProgram = isAlone ? flatColor : userColor;
            // Without this the next draw would keep the parameters of the one before.
            painter.bound.fragmentParameters3 = {};
            if (isAlone)
                painter.bound.fragmentParameters3 = painter.WriteParameters(
                    Color{float(i % 256) / 255, float(i / 256) / 255, 0, 1});
            painter.Draw(Primitive::TriangleStrip, 4);
        }
        commands.Submit();
        EXPECT_EQ(Read<uint32_t>(grid), expected) << sorts << instances;
    }
}

struct Eraser {
    static void Erase(CommandBuffer& commands, const RenderOutputDescriptor& output) {
        // The encoder is made inside a lambda, yet the pass must bear the name of the function
        // around it. Creating and dropping the encoder is enough to record the pass.
        const auto record = [&] { RenderCommandEncoder(commands, output); };
        record();
    }
};

// For graphics debuggers.
TEST_F(CommandTest, APassHasTheNameOfTheFunctionThatRecordsIt) {
    CommandBuffer& commands = renderer->AcquireCommandBuffer();
    Eraser::Erase(commands, DrawInto(target));
    // Has to be read before Submit, which empties the list.
    EXPECT_EQ(std::get<SetOutputCommand>(commands.commands.front()).name, "Eraser::Erase");
    commands.Submit();
}

TEST_F(CommandTest, DrawsRunInTheirOrderUnlessTheListIsSorted) {
    // Both draws cover the whole target, so the pixel shows whichever ran last.
    const auto getTopmost = [&](bool sorts) {
        CommandBuffer& commands = renderer->AcquireCommandBuffer();
        Painter painter(commands, DrawInto(target), square, flatColor);
        painter.SetSortDraws(sorts);
        painter.SetUserDataSize(8);
        painter.Paint(Place(0, 0, 1, 1), green);  // brings its colour itself
        const uint32_t blueWord = 0xFFFF0000;
        std::memcpy(painter.userData.data(), &blueWord, 4);
        painter.bound.fragmentProgram = userColor;
        painter.bound.fragmentParameters3 = {};
        painter.Draw(Primitive::TriangleStrip, 4);
        commands.Submit();
        return Read<uint32_t>(target)[0];
    };
    EXPECT_EQ(getTopmost(false), 0xFFFF0000);
    EXPECT_EQ(getTopmost(true), 0xFF00FF00) << "what brings its own data comes last";
}

TEST_F(CommandTest, CommandsBetweenDrawsRunBetweenThem) {
    const TextureHandle pair = CreateTexture(Format::Rgba32Float, 7, 2);
    const BufferHandle buffer = renderer->CreateBuffer(sizeof red, &red, "");
    CommandBuffer& commands = renderer->AcquireCommandBuffer();
    // The upload must stay between the two draws. If it were moved ahead of the pass, both rows
    // would be green.
    Painter painter(commands, DrawInto(pair), square, Get(Shaders::ConstantsFS, {2}));
    painter.bound.vertexStorage = buffer;
    painter.Paint(Place(0, 0, 1, 0.5));
    painter.SetBufferData(buffer, &green, sizeof green);
    painter.Paint(Place(0, 0.5, 1, 0.5));
    commands.Submit();
    const auto colors = Read<Color>(pair);
    EXPECT_EQ(colors[5], red);
    // Cell 12 is column 5 of the second row, 7 + 5, below the cell read before.
    EXPECT_EQ(colors[12], green);
}

TEST_F(CommandTest, ImmediateVerticesAreDrawnAndFreed) {
    const TextureHandle seen = CreateTexture(Format::Rgba32Float, 1, 1);
    VertexElementDescriptor descriptor;
    descriptor.streams[0].elements = {
        {VertexElementDescriptor::Component::Float, 3, Semantic::Position, 0, 4}};
    std::weak_ptr<const std::vector<uint8_t>> data;
    CommandBuffer& commands = renderer->AcquireCommandBuffer();
    {
        RenderCommandEncoder encoder(commands, DrawInto(seen));
        encoder.bound.vertexLayout = new VertexLayout({});  // of what was drawn before
        encoder.bound.vertexProgram = Get(Shaders::AttributesVS);
        encoder.bound.fragmentProgram = Get(Shaders::AttributesFS);
        for (const float value : {1.0f, 5.0f}) {
            std::vector<uint8_t> bytes(200000);
            // The leading 0 is skipped, as the position starts at byte 4 of the vertex.
            const float vertex[] = {0, value, value + 1, value + 2};
            std::memcpy(bytes.data(), vertex, sizeof vertex);
            encoder.SetImmediateVertices(std::move(bytes), new VertexLayout(descriptor));
            encoder.Draw(Primitive::Triangles, 3);
            // Drawn twice to show that one set of vertices serves several draws.
            encoder.Draw(Primitive::Triangles, 3);
        }
        // A weak pointer watches the bytes without keeping them alive. Once the encoder is gone
        // the command buffer still owns them, until Submit has run.
        data = encoder.bound.immediate.data;
    }
    EXPECT_FALSE(data.expired());
    commands.Submit();
    EXPECT_TRUE(data.expired());
    // The second set is drawn over the first, hence 5, 6 and 7.
    EXPECT_EQ(Read<Color>(seen)[0], (Color{5, 6, 7, 0}));
}

// There are no expectations: the test passes if recording and submitting survive null targets,
// buffers and textures.
TEST_F(CommandTest, WhatCouldNotBeMadeIsLeftOut) {
    CommandBuffer& commands = renderer->AcquireCommandBuffer();
    Painter painter(commands, DrawInto(nullptr), square, flatColor);
    painter.SetBufferData(nullptr, &red, sizeof red);
    painter.SetTextureData(nullptr, Core::Imaging::Image::Create({}, 1, 1));
    painter.GenerateMipmaps(nullptr);
    commands.commands.emplace_back(CopyTextureCommand{target, nullptr});
    painter.Paint(Place(0, 0, 1, 1));
    commands.Submit();
}

TEST_F(CommandTest, WhatIsDrawnOutlivesItsOwnersUntilThen) {
    const TextureHandle seen = CreateTexture(Format::Rgba32Float, 7, 1);
    CommandBuffer& commands = renderer->AcquireCommandBuffer();
    BufferHandle buffer = renderer->CreateBuffer(sizeof red, &red, "");
    const Core::Types::Ref<Buffer> watch = buffer;
    {
        Painter painter(commands, DrawInto(seen), square, Get(Shaders::ConstantsFS, {2}));
        painter.bound.vertexStorage = buffer;
        // From here on only the painter's bound state and the watcher hold the buffer.
        buffer = nullptr;
        painter.Draw(Primitive::TriangleStrip, 4);
    }
    // One reference is the watcher's own, the other belongs to the recorded commands.
    EXPECT_EQ(watch->GetReferenceCount(), 2);
    commands.Submit();
    EXPECT_EQ(watch->GetReferenceCount(), 1);
    EXPECT_EQ(Read<Color>(seen)[5], red);
}

TEST_F(CommandTest, BuffersReturnToThePoolWhenTheyAreDone) {
    CommandBuffer& commands = renderer->AcquireCommandBuffer();
    std::string calls;
    commands.commands.emplace_back(
        CallbackCommand([&](CommandBuffer& caller) { calls += &caller == &commands ? "1" : "?"; }));
    commands.completionFunction = [&] { calls += "2"; };
    commands.flushAfterwards = true;
    // A buffer still being recorded must not be handed out a second time.
    EXPECT_NE(&renderer->AcquireCommandBuffer(), &commands);
    commands.Submit();
    // The callback runs in its place among the commands and receives their own buffer; the
    // completion function follows.
    EXPECT_EQ(calls, "12");

    EXPECT_EQ(&renderer->AcquireCommandBuffer(), &commands);
    EXPECT_TRUE(commands.commands.empty());
    commands.Submit();
    // The reused buffer must have dropped its old completion function, or the second Submit would
    // add another 2.
    EXPECT_EQ(calls, "12");
}

TEST_F(CommandTest, TimersTellWhenTheDeviceReachedEachPoint) {
    const Ref<GpuTimer> timer = renderer->CreateGpuTimer();
    EXPECT_EQ(renderer->ReadGpuTimer(*timer), nullptr);
    renderer->BeginGpuTimer(timer);
    CommandBuffer& commands = renderer->AcquireCommandBuffer();
    commands.commands.emplace_back(InsertTimestampCommand{2});
    Painter painter(commands, DrawInto(target), square, flatColor);
    painter.Paint(Place(0, 0, 1, 1));
    commands.commands.emplace_back(InsertTimestampCommand{7});
    commands.Submit();
    renderer->EndGpuTimer(*timer);
    const GpuTimer::Result* result = renderer->ReadGpuTimer(*timer);
    ASSERT_NE(result, nullptr);
    EXPECT_GT(result->cpuTime, 0);
    EXPECT_EQ(result->sinceFirst[0], 0);
    // Point 1 was never marked, and NaN tells that apart from a time of 0.
    EXPECT_TRUE(std::isnan(result->sinceFirst[1]));
    EXPECT_GE(result->sinceFirst[2], 0);
    EXPECT_GT(result->sinceFirst[7], result->sinceFirst[2]);
    // The previous point is the last one marked, 2, and not the unused 6.
    EXPECT_NEAR(result->sincePrevious[7], result->sinceFirst[7] - result->sinceFirst[2], 1e-12);
    // A result is handed out once.
    EXPECT_EQ(renderer->ReadGpuTimer(*timer), nullptr);
}

}  // namespace
}  // namespace UI::Gx
