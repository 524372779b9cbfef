/*
 * Gives graphics tests one renderer for a whole test suite, helpers that make textures and
 * programs, and a way to read drawn pixels back into memory. A test typically creates a texture,
 * takes a command buffer from the renderer, records into it through an encoder aimed at what
 * DrawInto returns, submits it and compares the result of Read. The renderer and the programs are
 * static and stay until the suite ends, while the collected log lines belong to a single test.
 */
#pragma once

#include <gmock/gmock.h>

#include <cstring>
#include <memory>
#include <string>
#include <vector>

#include "Core/Log.h"
#include "Core/Resource.h"
#include "Core/Types/StringFormatter.h"
#include "Shaders.h"
#include "TestShaders.h"
#include "UI/Gx/Device/D3D11Renderer.h"
#include "UI/Gx/Device/RenderCommandEncoder.h"

namespace UI::Gx {

using Core::Types::Ref;
using Core::Types::Composite::Matrix4f;
using Core::Windows::Direct3D11::Adapter;
using Platform::Graphics::BlendFactor;
using Platform::Graphics::BlendOperation;
using Platform::Graphics::BlendState;
using Platform::Graphics::Compare;
using Platform::Graphics::Cull;
using Platform::Graphics::Primitive;
using Platform::Graphics::StencilOperation;
using testing::Each;
using testing::ElementsAre;

using Color = std::array<float, 4>;
constexpr Color black = {0, 0, 0, 1}, red = {1, 0, 0, 1}, green = {0, 1, 0, 1}, blue = {0, 0, 1, 1},
                white = {1, 1, 1, 1};

// Draws on a device that fails the test when it dislikes a call, and reads back what came of it.
class GxTest : public testing::Test, private Core::Log::Sink {
protected:
    static void SetUpTestSuite() {
        // Set before the device exists, so that messages raised during its creation count as
        // failures too.
        Platform::Graphics::Device::debugMessage = [](const char* text) {
            ADD_FAILURE() << "OpenGL: " << text;
        };
        ASSERT_TRUE(Core::Resource::Initialize());
        renderer = D3D11Renderer::Create(Adapter::Create());
        ASSERT_TRUE(renderer);
    }
    static void TearDownTestSuite() {
        // The programs go before the renderer that made them, and the resources, which were there
        // first, go last.
        programs.clear();
        renderer.reset();
        Core::Resource::Release();
    }
    GxTest() {
        Core::Log::Initialize(nullptr, this);
        // Drops what the log may have written while starting, so that a test sees lines from its
        // own time.
        logLines.clear();
    }
    // The log was given this object as its sink, so it has to let go before the object is gone.
    ~GxTest() override { Core::Log::Shutdown(); }

    // One after another, as "category : message".
    std::vector<std::string> logLines;

    static const Program* Get(const ShaderProgram& shader,
                              std::initializer_list<size_t> choices = {}) {
        // The vector owns the program until the suite ends. The plain pointer stays valid when a
        // later call makes the vector grow, as the unique_ptr moves but the program does not. If
        // creation fails, the test is marked as failed and the caller gets null.
        programs.push_back(renderer->CreateProgram(shader.Choose(choices)));
        EXPECT_TRUE(programs.back());
        return programs.back().get();
    }

    static TextureHandle CreateTexture(Format format, uint32_t width, uint32_t height,
                                       const void* pixels = nullptr) {
        return renderer->CreateTexture(
            {.flags = TextureDescription::ShaderResource | TextureDescription::RenderTarget,
             .format = format,
             .width = width,
             .height = height},
            pixels);
    }
    static RenderOutputDescriptor DrawInto(const TextureHandle& texture,
                                           const Color& clearColor = black) {
        RenderOutputDescriptor output;
        // Fills in the first colour slot alone. A caller that needs a slice, a level, more layers
        // or a resolve texture changes the returned value.
        output.colors[0].texture = texture;
        output.colors[0].clearColor = clearColor;
        return output;
    }

    // All texels of a slice, through a staging texture as the program does it.
    template <typename Texel>
    static std::vector<Texel> Read(const TextureHandle& texture, uint32_t slice = 0) {
        const auto& description = texture->device->GetDescription();
        // EXPECT and not ASSERT, because ASSERT returns without a value and does not compile in a
        // function that returns one.
        EXPECT_EQ(sizeof(Texel), GetTexelSize(description.format));
        const auto width = description.width, height = description.height;
        const TextureHandle staging = renderer->CreateTexture({.flags = TextureDescription::Staging,
                                                               .format = description.format,
                                                               .width = width,
                                                               .height = height});
        CommandBuffer& commands = renderer->AcquireCommandBuffer();
        // Has to be submitted before ReadTexture looks at the staging texture.
        commands.commands.emplace_back(CopyTextureRegionCommand{
            texture, staging, {0, 0, int32_t(width), int32_t(height)}, 0, slice});
        commands.Submit();
        // Rows follow each other without gaps, so texel (x, y) is at y * width + x.
        std::vector<Texel> texels(size_t(width) * height);
        EXPECT_TRUE(renderer->ReadTexture(*staging, texels.data(), 0, 0, width, height));
        return texels;
    }

    // Takes the unit square to this place of the target, which is 1 wide and high.
    static Matrix4f Place(float x, float y, float width, float height, float depth = 0) {
        // Points are row vectors, so the offset is in the last row: with Place(0.5, 0, 0.25, 1), x
        // = 1 becomes 1 * 0.25 + 0.5 = 0.75.
        return {{{width, 0, 0, 0}, {0, height, 0, 0}, {0, 0, 1, 0}, {x, y, depth, 1}}};
    }

    static inline std::unique_ptr<Renderer> renderer;

private:
    void OnLine(int, const Core::Types::String& category,
                const Core::Types::String& message) override {
        const auto text = Core::Types::String::Formatter(U"{0} : {1}")
                              .AddArgument(category)
                              .AddArgument(message)
                              .ToString();
        logLines.push_back(text.ToAscii().get());
    }

    static inline std::vector<std::unique_ptr<Program>> programs;
};

// Records squares of one colour each.
class Painter : public RenderCommandEncoder {
public:
    Painter(CommandBuffer& commands, const RenderOutputDescriptor& output, const Program* vertex,
            const Program* fragment)
        : RenderCommandEncoder(commands, output) {
        bound.vertexProgram = vertex;
        bound.fragmentProgram = fragment;
    }
    void Paint(const Matrix4f& place, const Color& color = white) {
        bound.objectTransform = place;
        bound.fragmentParameters3 = WriteParameters(color);
        // Four vertices of a strip make two triangles, which is the whole square.
        Draw(Primitive::TriangleStrip, 4);
    }
};

}  // namespace UI::Gx
