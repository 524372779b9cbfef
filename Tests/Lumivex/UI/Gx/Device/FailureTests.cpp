/*
 * Provokes failures and checks what the caller gets back and what the log says, from shaders that
 * are absent or damaged to a failed read and drivers that lack something. Log lines are compared
 * as a whole and in order, so an additional message fails a test as well. Some tests replace state
 * of the whole process, namely the loaded resources, the debug callback and an EGL entry point,
 * and put it back for those that follow. Settings that a driver reads just once are tried in a
 * child process.
 */
#include <cstdlib>

#include "Core/IO/DeflateStreamWriter.h"
#include "Core/IO/MemoryStreamWriter.h"
#include "GxTest.h"

// As libepoxy has it, whose header would bring that of X11.
extern "C" void* (*epoxy_eglCreateContext)(void*, void*, void*, const int32_t*);

namespace UI::Gx {
namespace {

using FailureTest = GxTest;

std::string Compress(const std::string& text) {
    Core::Types::Collections::ValBuffer<uint8_t> bytes;
    Core::IO::MemoryStreamWriter memory(bytes);
    Core::IO::DeflateStreamWriter writer(memory);
    writer.Write(text.data(), uint32_t(text.size()));
    // The bytes are complete only after this, since a deflate stream has to be ended before its
    // output can be used.
    writer.Finish();
    return {reinterpret_cast<const char*>(bytes.GetData()), bytes.GetCount()};
}

std::string ToBytes(std::initializer_list<uint32_t> numbers) {
    return {reinterpret_cast<const char*>(numbers.begin()), numbers.size() * 4};
}

TEST_F(FailureTest, ShadersThatCannotBeLoadedSayWhy) {
    EXPECT_FALSE(renderer->CreateProgram({ProgramKind::Fragment, "NoneFS"}));
    ProgramDescription withDefines{ProgramKind::Vertex, "SquareVS"};
    EXPECT_FALSE(renderer->CreateProgram(withDefines)) << "exists only with defines";
    // The two strings take two slots, and defineCount counts both.
    withDefines.defines[0] = "LAYERED";
    withDefines.defines[1] = "";
    withDefines.defineCount = 2;
    EXPECT_TRUE(renderer->CreateProgram(withDefines));
    // SquareVS itself still loads, but a missing instanced variant makes the whole program fail.
    // The log shows that the defines apply to it too, as a hash of eight hex digits in the
    // resource name.
    withDefines.instancedName = "OtherVS";
    EXPECT_FALSE(renderer->CreateProgram(withDefines));
    EXPECT_THAT(
        logLines,
        ElementsAre(
            "UI::Gx::D3D11Renderer::LoadShaderResource : Failed to find resource for "
            "'Gx/Shaders/NoneFS_FSMain_ps_5_0.cso'.",
            "UI::Gx::D3D11Renderer::LoadShaderResource : Failed to find resource for "
            "'Gx/Shaders/SquareVS_VSMain_vs_5_0.cso'.",
            testing::MatchesRegex(".*'Gx/Shaders/OtherVS_VSMain_vs_5_0_0x[0-9a-f]{8}.cso'.")));
}

TEST_F(FailureTest, DamagedShadersAreRefused) {
    const std::string misspelt = "#version 450 core\nvoid main() { gl_FragDepht = 1; }\n";
    // Shader data is deflated and starts with the length of the text. The first three entries fail
    // while being unpacked: one is not compressed, and two announce more than the 8 bytes that
    // follow. The last two unpack well and fail only when the shader is created, which the two
    // kinds of log line tell apart.
    const std::pair<const char*, std::string> entries[] = {
        {"PlainText", "Hello"},
        {"TooShort", Compress(ToBytes({100, 1, 2}))},
        {"TooLong", Compress(ToBytes({0xFFFFFFFF, 1, 2}))},
        {"NoText", Compress(ToBytes({0}))},
        {"Misspelt", Compress(ToBytes({uint32_t(misspelt.size())}) + misspelt)},
    };
    std::string pack, directory;
    for (const auto& [name, data] : entries) {
        // Builds the pack in memory: the data of all entries, then a directory of zero-terminated
        // names with offset and size, then a trailer that starts with the directory's size. The
        // offset is taken before the data is appended, so PlainText has 0 and TooShort has 5.
        directory += "Gx/Shaders/" + std::string(name) + "_FSMain_ps_5_0.cso" + '\0' +
                     ToBytes({uint32_t(pack.size()), uint32_t(data.size())});
        pack += data;
    }
    pack += directory + ToBytes({uint32_t(directory.size()), 0x1CEDB10B, 0});
    Core::Resource::Release();
    ASSERT_TRUE(Core::Resource::Parse(reinterpret_cast<const uint8_t*>(pack.data()), pack.size()));
    // The driver's complaints are wanted here.
    const auto debugMessage = std::exchange(Platform::Graphics::Device::debugMessage, nullptr);
    testing::internal::CaptureStderr();
    for (const auto& [name, data] : entries)
        EXPECT_FALSE(renderer->CreateProgram({ProgramKind::Fragment, name})) << name;
    EXPECT_THAT(testing::internal::GetCapturedStderr(),
                testing::HasSubstr("cannot compile Misspelt:\n0:2(15): error: `gl_FragDepht'"));
    Platform::Graphics::Device::debugMessage = debugMessage;
    // Brings back the regular resources, which later tests in this process need for their shaders.
    Core::Resource::Release();
    ASSERT_TRUE(Core::Resource::Initialize());

    const std::string load =
        "UI::Gx::D3D11Renderer::LoadShaderResource : Failed to decompress "
        "resource for 'Gx/Shaders/";
    const std::string create =
        "UI::Gx::D3D11Renderer::CreateShader : Failed to create pixel shader "
        "for '";
    EXPECT_THAT(
        logLines,
        ElementsAre(load + "PlainText_FSMain_ps_5_0.cso'.", load + "TooShort_FSMain_ps_5_0.cso'.",
                    load + "TooLong_FSMain_ps_5_0.cso'.", create + "NoText' : 0x887A0001.",
                    create + "Misspelt' : 0x887A0001."));
}

TEST_F(FailureTest, AFailedReadMarksTheAdapter) {
    const TextureHandle texture = CreateTexture(Format::R8, 2, 2);
    uint8_t texels[8];
    EXPECT_FALSE(renderer->ReadTexture(*texture, texels, 1, 0, 2, 2));
    // One failure leaves two log lines: the renderer reports the code 0x887A0001, and the adapter
    // gives the same error by name.
    EXPECT_FALSE(renderer->GetAdapter().IsHealthy);
    EXPECT_THAT(logLines,
                ElementsAre("UI::Gx::D3D11Renderer::ReadTexture : Error reading texture 0x887A0001",
                            "Core::Windows::Direct3D11::Adapter::HandleError : Error "
                            "DXGI_ERROR_INVALID_CALL caught."));
}

TEST(AdapterTest, OnlyTheFirstFailureCounts) {
    // Known codes get a name and others are printed in hexadecimal without padding. Even 0x1A,
    // which lacks the failure bit of an HRESULT, marks the adapter as unhealthy.
    for (const auto& [result, name] : {std::pair(0x8007000Eu, U"E_OUTOFMEMORY"),
                                       {0x887A0007u, U"DXGI_ERROR_DEVICE_RESET"},
                                       {0x80004005u, U"0x80004005"},
                                       {0x1Au, U"0x1A"}}) {
        Adapter adapter;
        adapter.HandleError(result);
        EXPECT_FALSE(adapter.IsHealthy);
        // A later error must not replace the name of the first one, which is the likelier cause.
        adapter.HandleError(0x887A0005);
        EXPECT_EQ(adapter.ErrorName.View(), name);
    }
}

TEST(AdapterTest, TellsWhatDraws) {
    const auto adapter = Adapter::Create();
    ASSERT_TRUE(adapter);
    EXPECT_FALSE(adapter->GetDescription().Description.IsEmpty());
    EXPECT_FALSE(adapter->GetDescription().DriverVersion.IsEmpty());
    EXPECT_GE(adapter->MaxTextureDimension, 4096u);
}

// The driver of virtual machines cannot.
TEST(AdapterTest, TheDriverNeedNotKnowOfResets) {
    // Static, because a lambda can become a plain function pointer only if it captures nothing.
    static auto* const create = epoxy_eglCreateContext;
    epoxy_eglCreateContext = [](void* display, void* configuration, void* shared,
                                const int32_t* attributes) -> void* {
        constexpr int32_t end = 0x3038, robustAccess = 0x31B2;
        // The attributes are pairs of name and value up to an end mark, so the loop looks at every
        // second number. Asking for robust access fails whatever its value, and creation succeeds
        // only by trying again without it.
        for (const int32_t* name = attributes; *name != end; name += 2) {
            if (*name == robustAccess)
                return nullptr;
        }
        return create(display, configuration, shared, attributes);
    };
    EXPECT_TRUE(Adapter::Create());
    epoxy_eglCreateContext = create;
}

TEST(AdapterTest, WithoutAFittingDriverThereIsNoRenderer) {
    // Ends the process with 0 if no renderer came about. A crash ends with another status, so it
    // does not pass for a refusal.
    const auto isRefused = [](const char* variable, const char* value) {
        setenv(variable, value, 1);
        std::exit(D3D11Renderer::Create(Adapter::Create()) ? 1 : 0);
    };
    // This style starts the test program anew for the child, so the variable is set before any
    // driver is loaded there, and the parent's environment stays as it was.
    GTEST_FLAG_SET(death_test_style, "threadsafe");  // drivers read their settings once
    EXPECT_EXIT(isRefused("__EGL_VENDOR_LIBRARY_FILENAMES", "/nowhere"), testing::ExitedWithCode(0),
                "");
    EXPECT_EXIT(isRefused("MESA_GL_VERSION_OVERRIDE", "3.3"), testing::ExitedWithCode(0), "");
}

}  // namespace
}  // namespace UI::Gx
