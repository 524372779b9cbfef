/*
 * Gives tests one renderer with its resources for the whole program, and reads textures back as
 * pictures. A global environment, registered while statics are initialised, makes both before the
 * first test and drops them after the last; static members hand them to the fixtures. A test draws
 * into a texture from CreateTarget, submits its commands and passes the texture to ReadPicture.
 */
#pragma once

#include <gmock/gmock.h>

#include <memory>

#include "Core/FontList.h"
#include "Core/FreeTypeFace.h"
#include "Core/Resource.h"
#include "Lumivex/UI/Gx/Picture.h"
#include "UI/Gx/Device/D3D11Renderer.h"
#include "UI/Gx/Resources/FullScreenPass.h"
#include "UI/Gx/Resources/RenderResources.h"
#include "UI/Gx/Shaders.h"

namespace UI::Gx {

// A device without a window, with the program's own resources: link ResourcePack. It fails the test
// when the driver dislikes a call. All tests of a program share it, and so the linked shaders.
class GraphicsTest : public testing::Test {
protected:
    static void SetUpTestSuite() { ASSERT_TRUE(resources); }

    static TextureHandle CreateTarget(int width, int height, Format format = Format::Rgba32Float,
                                      const void* pixels = nullptr) {
        // Both flags are needed, since ReadPicture samples what a test has drawn into.
        return renderer->CreateTexture(
            {.flags = TextureDescription::ShaderResource | TextureDescription::RenderTarget,
             .format = format,
             .width = uint32_t(width),
             .height = uint32_t(height)},
            pixels);
    }

    // As the program's interface has them, but for English alone
    static Core::Types::Ref<Core::FontList> LoadFonts(bool bold = false) {
        using Core::Types::String;
        const Core::Types::Ref<Core::FontList> fonts = new Core::FontList;
        fonts->AddFace(
            Core::FreeTypeFace::CreateFromResource(bold ? String(U"Fonts/NotoSans-Bold.ttf")
                                                        : String(U"Fonts/NotoSans-Regular.ttf")),
            1);
        return fonts;
    }

    // Of a flat texture of any format but whole numbers
    static Picture ReadPicture(const TextureHandle& texture) {
        const auto& description = texture->device->GetDescription();
        Picture picture{int(description.width), int(description.height)};
        picture.pixels.resize(size_t(picture.width) * picture.height);
        // The texture may have another format, so it is first drawn, point-sampled, into one of
        // 32-bit floats, and that one is read.
        const TextureHandle floats = CreateTarget(picture.width, picture.height);
        CommandBuffer& commands = renderer->AcquireCommandBuffer();
        DrawFullScreenPass(commands, *resources,
                           {.program = resources->GetProgram(Shaders::PointInterpolationFS),
                            .inputs = {texture},
                            .target = floats});
        commands.Submit();
        EXPECT_TRUE(renderer->ReadTexture(*floats, picture.pixels.data(), 0, 0, picture.width,
                                          picture.height));
        return picture;
    }

    static inline std::unique_ptr<Renderer> renderer;
    static inline std::unique_ptr<RenderResources> resources;

private:
    struct Environment : testing::Environment {
        void SetUp() override {
            Platform::Graphics::Device::debugMessage = [](const char* text) {
                ADD_FAILURE() << "OpenGL: " << text;
            };
            // A failed assertion returns at once, so no renderer is made without the program's
            // resources and the font library.
            ASSERT_TRUE(Core::Resource::Initialize() && Core::FreeTypeFace::InitializeLibrary());
            renderer = D3D11Renderer::Create(Core::Windows::Direct3D11::Adapter::Create());
            ASSERT_TRUE(renderer);
            resources = RenderResources::Create(*renderer, nullptr);
        }
        void TearDown() override {
            // The resources were made from a reference to the renderer, so they go before it.
            resources.reset();
            renderer.reset();
            Core::FreeTypeFace::ReleaseLibrary();
            Core::Resource::Release();
        }
    };
    // Being inline, the member is initialised once however many files include the header.
    // GoogleTest takes ownership of the environment, so nothing here deletes it.
    static inline const testing::Environment* const environment =
        testing::AddGlobalTestEnvironment(new Environment);
};

}  // namespace UI::Gx
