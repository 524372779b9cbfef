/*
 * Makes the Direct3D 11 objects behind the renderer's interface and reads textures and timers
 * back. Create builds the renderer and lets Initialize make the shared buffers and samplers. A
 * program passes from CreateProgram through CreateShader to LoadShaderResource, which inflates a
 * compiled shader from the program's resources. A timer must be begun, ended and then read, and
 * activeTimer tells InsertTimestamp where to write in between.
 */
#include "UI/Gx/Device/D3D11Renderer.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <limits>

#include "Core/IO/InflateStreamReader.h"
#include "Core/IO/MemoryStreamReader.h"
#include "Core/Log.h"
#include "Core/Resource.h"
#include "Core/Types/Hash.h"
#include "Core/Types/StringFormatter.h"
#include "Platform/System/Clock.h"
#include "UI/Gx/Device/D3D11CommandBuffer.h"

namespace UI::Gx {

using Core::Types::Ref;
using Core::Types::String;
using Core::Windows::Direct3D11::Adapter;
using Platform::Graphics::Address;
using Platform::Graphics::SamplerDescription;
using Platform::Graphics::Stage;

namespace {

// As large as any block that the recorder can write, so that a shader never reads behind the end.
constexpr uint32_t parameterBufferSize = DrawPacketBlock::size;

}  // namespace

// The hash becomes part of a resource name in CreateShader, so it must come out as it did when the
// resource was named. With a count of 0 it is the bare seed.
uint32_t HashShaderDefines(const char* const* defines, size_t count) {
    uint32_t hash = Core::Types::Hash::contentSeed;
    for (size_t i = 0; i < count; ++i)
        Core::Types::Hash::AddBytes(hash, defines[i], std::strlen(defines[i]));
    return hash;
}

// Adds the per-draw transform after the elements of the descriptor, so even an empty descriptor
// gives a layout with those four rows.
VertexLayout::VertexLayout(const VertexElementDescriptor& descriptor) {
    // Where the shaders expect them. Second ones of a kind follow from location 8 on.
    constexpr uint8_t second[] = {8, 0, 0, 0, 9, 0, 10, 11};
    for (size_t stream = 0; stream < descriptor.streams.size(); ++stream) {
        strides[stream] = descriptor.streams[stream].stride;
        for (const auto& element : descriptor.streams[stream].elements) {
            const auto semantic = uint8_t(element.semantic);
            // Any index other than 0 counts as the second of its kind. For example, semantic 4
            // goes to location 4 with index 0, and to location 9 with index 1.
            elements.push_back(
                {.location = element.semanticIndex ? second[semantic] : semantic,
                 .stream = uint8_t(stream),
                 .isFloat = element.type == VertexElementDescriptor::Component::Float,
                 .components = uint8_t(element.count),
                 .offset = element.offset});
        }
    }
    // The transform of the object, one for each draw
    for (uint8_t row = 0; row < 4; ++row)
        elements.push_back({.location = uint8_t(12 + row),
                            .stream = Platform::Graphics::Device::instanceStream,
                            .isFloat = true,
                            .components = 4,
                            .offset = row * 16u});
}

// Ownership of the adapter passes to the renderer, so on failure the adapter is destroyed along
// with it.
std::unique_ptr<D3D11Renderer> D3D11Renderer::Create(std::unique_ptr<Adapter> adapter) {
    if (!adapter)
        return nullptr;
    // The constructor is private, so std::make_unique could not call it.
    std::unique_ptr<D3D11Renderer> renderer(new D3D11Renderer(std::move(adapter)));
    return renderer->Initialize() ? std::move(renderer) : nullptr;
}

// The device is taken from the member, as newAdapter is already empty by then. This relies on
// adapter being declared before device, since members are initialized in the order of their
// declaration.
D3D11Renderer::D3D11Renderer(std::unique_ptr<Adapter> newAdapter)
    : adapter(std::move(newAdapter)), device(*adapter->Device) {}

// Returns false at the first buffer that cannot be made. Create then drops the renderer, so the
// destructor must also work on one that is only partly set up.
bool D3D11Renderer::Initialize() {
    views = device.CreateBuffer(viewSize * DrawListCommand::maxViews);
    objectTransforms = device.CreateBuffer(DrawListCommand::maxDraws * 64);
    userData = device.CreateBuffer(DrawListCommand::maxDraws * DrawListCommand::maxUserDataSize);
    if (!views || !objectTransforms || !userData)
        return false;
    for (DeviceBuffer& buffer : parameters) {
        if (!(buffer = device.CreateBuffer(parameterBufferSize)))
            return false;
    }

    const SamplerDescription linear, point{false, false, false};
    // The position in this list is the slot that the shaders sample from, so entries must not be
    // reordered. There have to be as many as samplers has room for, because the loop below indexes
    // both.
    const SamplerDescription inSlots[] = {
        linear,
        {.address = Address::Wrap},
        point,
        {.anisotropy = 16, .levelBias = -0.79f},
        {false, false, true, Address::Wrap},
        {.address = Address::Border, .border = {0, 0, 0, 1}},
        {.address = Address::Border, .anisotropy = 16, .border = {0, 0, 0, 1}},
    };
    for (size_t slot = 0; slot < samplers.size(); ++slot) {
        samplers[slot] = device.CreateSampler(inSlots[slot]);
        device.SetSampler(uint32_t(slot), samplers[slot].get());
    }
    // These are not bound to a slot here, unlike the ones above.
    smoothMaterials = device.CreateSampler({.address = Address::Wrap});
    anisotropicMaterials = device.CreateSampler({.address = Address::Wrap, .anisotropy = 16});
    sharpMaterials = device.CreateSampler({.linearMagnify = false, .address = Address::Wrap});
    return true;
}

// Command buffers hold references to this renderer and its device. The destructor of the base
// class would be too late to delete them, as the members declared here are gone by then.
D3D11Renderer::~D3D11Renderer() {
    DeleteCommandBuffers();
}

bool D3D11Renderer::SupportsMultisample(Format format, uint32_t sampleCount) {
    return device.SupportsSamples(format, sampleCount);
}

// Null when the device cannot make the buffer. Otherwise the returned handle refers to a new
// Buffer that owns it.
BufferHandle D3D11Renderer::CreateBuffer(uint32_t size, const void* data, const char* name) {
    auto buffer = device.CreateBuffer(size, data);
    if (!buffer)
        return nullptr;
    device.SetName(*buffer, name);
    return new Buffer(std::move(buffer));
}

TextureHandle D3D11Renderer::CreateTexture(const TextureDescription& description,
                                           const void* pixels) {
    const uint32_t texelSize = GetTexelSize(description.format);
    // Unordered access is limited to flat textures. A format whose texel size is 0 can still be
    // created, but only without pixels, because the size of a slice could not be computed.
    if ((description.flags & TextureDescription::UnorderedAccess &&
         description.kind != TextureKind::Flat) ||
        (pixels && !texelSize))
        return nullptr;
    auto texture = device.CreateTexture({.kind = description.kind,
                                         .format = description.format,
                                         .width = description.width,
                                         .height = description.height,
                                         .depth = description.depth,
                                         .levels = description.mipLevels,
                                         .layers = description.arraySize,
                                         .samples = description.sampleCount});
    if (!texture)
        return nullptr;
    device.SetName(*texture, description.name);
    if (pixels) {
        // The pixels lie slice after slice without gaps, and only level 0 is filled. With 4 bytes
        // a texel, a slice of 256 by 256 takes 262144 bytes, so slice 2 starts at 524288. The
        // product needs 64 bits: 16384 by 16384 texels of 16 bytes make 2^32, which would wrap to
        // 0 in 32 bits.
        const uint64_t sliceSize = uint64_t(texelSize) * description.width * description.height;
        for (uint32_t slice = 0; slice < texture->GetSliceCount(); ++slice)
            device.WriteTexture(*texture, 0, slice,
                                static_cast<const uint8_t*>(pixels) + slice * sliceSize);
    }
    return new Texture(std::move(texture));
}

// A fragment program gets a pixel shader alone, any other kind a vertex shader and perhaps an
// instanced one. It is all or nothing: if one of the shaders asked for fails, the result is null.
std::unique_ptr<Program> D3D11Renderer::CreateProgram(const ProgramDescription& description) {
    auto program = std::make_unique<Program>();
    if (description.kind == ProgramKind::Fragment) {
        program->pixel = CreateShader(description, description.name);
        return program->pixel ? std::move(program) : nullptr;
    }
    program->vertex = CreateShader(description, description.name);
    if (!program->vertex)
        return nullptr;
    // An empty name means that there is no instanced variant. The pointer itself is read, so it
    // must not be null.
    if (*description.instancedName &&
        !(program->instancedVertex = CreateShader(description, description.instancedName)))
        return nullptr;
    return program;
}

std::unique_ptr<Platform::Graphics::Shader> D3D11Renderer::CreateShader(
    const ProgramDescription& description, const char* name) {
    const bool isVertex = description.kind == ProgramKind::Vertex;
    String suffix = U"";
    // A negative count leaves the suffix out, while 0 still adds one, made from the hash of no
    // defines.
    if (description.defineCount >= 0)
        suffix = String::Formatter(U"{0}")
                     .AddPrintfArgument(
                         "_0x%08x", HashShaderDefines(description.defines, description.defineCount))
                     .ToString();
    // A vertex shader named Blit whose defines hash to 0x1a2b is looked up as
    // Gx/Shaders/Blit_VSMain_vs_5_0_0x00001a2b.cso. The hash is padded to eight digits, so the
    // resources must be named in the same way.
    const String entry = String::Formatter(isVertex ? String(U"Gx/Shaders/{0}_{1}_vs_5_0{2}.cso")
                                                    : String(U"Gx/Shaders/{0}_{1}_ps_5_0{2}.cso"))
                             .AddAsciiArgument(name)
                             .AddAsciiArgument(isVertex ? "VSMain" : "FSMain")
                             .AddArgument(suffix)
                             .ToString();
    const auto text = LoadShaderResource(entry);
    if (!text)
        return nullptr;
    auto shader = device.CreateShader(isVertex ? Stage::Vertex : Stage::Pixel, *text, name);
    if (!shader && !isVertex) {
        // The device reports a failure only by returning null, so the log gets the code of a
        // general invalid call.
        const uint32_t result = Adapter::GetResultCode(Platform::Graphics::Error::InvalidCall);
        Core::Log::Write(Core::Log::error, U"UI::Gx::D3D11Renderer::CreateShader",
                         String::Formatter(U"Failed to create pixel shader for '{0}' : {1}.")
                             .AddAsciiArgument(name)
                             .AddPrintfArgument("0x%X", result)
                             .ToString());
    }
    return shader;
}

// Returns the inflated bytes of the shader, or nothing after logging why. The string serves as a
// byte container and may hold zeros.
std::optional<std::string> D3D11Renderer::LoadShaderResource(const String& name) {
    const auto fail = [&name](const String& message) {
        Core::Log::Write(Core::Log::error, U"UI::Gx::D3D11Renderer::LoadShaderResource",
                         String::FormatWithString(message, name).ToString());
        return std::nullopt;
    };
    const Core::Resource::Entry* entry = Core::Resource::Find(name.ToAscii().get());
    if (!entry)
        return fail(U"Failed to find resource for '{0}'.");
    Core::IO::MemoryStreamReader compressed(entry->data, entry->size);
    Core::IO::InflateStreamReader reader(compressed);
    constexpr uint32_t maxSize = 16 << 20;  // a damaged length must not take all memory
    // The length comes first inside the compressed stream, so it is read through the inflating
    // reader like the data after it.
    const uint32_t size = reader.ReadUInt32();
    std::string text(size <= maxSize ? size : 0, '\0');
    // The order matters. A length from a failed read means nothing, and one above the limit must
    // stop here before Read, because text was left empty and has no room for it. Exactly 16 MiB is
    // still accepted. A stream that ends early gives fewer bytes than size and fails too.
    if (reader.HasFailed() || size > maxSize || reader.Read(text.data(), size) != size ||
        reader.HasFailed())
        return fail(U"Failed to decompress resource for '{0}'.");
    return text;
}

Ref<Material> D3D11Renderer::CreateMaterial(const char* name,
                                            const MaterialDescription& description) {
    // Bound by position, so these names must follow the order in which the textures are declared.
    const auto& [baseColor, normal, metallic, roughness, occlusion, luminance, fluorescence] =
        description.textures;
    const auto has = [](const TextureHandle& texture) { return uint32_t(bool(texture)); };
    const auto& d = description;
    // Laid out in rows of 16 bytes, as shader constants are: three rows of colours, four rows of
    // four scalars each, then the matrix. That makes 48 + 64 + 64 = 176 bytes. Flags are 32 bits
    // wide to fill a whole component. The fourth component of the first colour is opacity, so a
    // transparency of 0.25 is stored as 0.75. A new member must keep to the rows and be added to
    // the initializer at the same place.
    struct Block {
        float colors[3][4];
        float backprojection;
        uint32_t isMappedManually, hasBaseColor, hasNormal;
        uint32_t forwardise, hasMetallicOnly, hasRoughness, hasOcclusion;
        uint32_t hasLuminance, hasFluorescence;
        float normalScaleX, normalScaleY;
        float occlusionStrength, tint, frost, alphaCutoff;
        Core::Types::Composite::Matrix4f textureMatrix;
    } block = {{{d.baseColor[0], d.baseColor[1], d.baseColor[2], 1 - d.transparency},
                {d.luminanceColor[0], d.luminanceColor[1], d.luminanceColor[2], 0},
                {d.roughness, d.metallic, d.luminance, d.fluorescence}},
               d.backprojection,
               d.isMappedManually,
               has(baseColor),
               has(normal),
               d.forwardise,
               has(metallic) && !has(fluorescence),
               has(roughness),
               has(occlusion),
               has(luminance),
               has(fluorescence),
               d.normalScaleX,
               d.normalScaleY,
               d.occlusionStrength,
               d.tint,
               d.frost,
               d.alphaCutoff,
               d.textureMatrix};
    static_assert(sizeof block == 176);

    Ref<Material> material = new Material;
    material->constants = CreateBuffer(sizeof block, &block, name);
    material->textures = description.textures;
    material->sampler = description.sampler;
    return material;
}

bool D3D11Renderer::ReadTexture(Texture& texture, void* destination, uint32_t x, uint32_t firstRow,
                                uint32_t width, uint32_t rowCount) {
    const Platform::Graphics::Rectangle area{int32_t(x), int32_t(firstRow), int32_t(width),
                                             int32_t(rowCount)};
    // A texture without a device object is reported as an invalid call and takes the same path as
    // an error from the device: it is logged, then passed to the adapter.
    const Platform::Graphics::Error error =
        texture.device ? device.ReadTexture(*texture.device, area, destination)
                       : Platform::Graphics::Error::InvalidCall;
    if (error == Platform::Graphics::Error::None)
        return true;
    const uint32_t result = Adapter::GetResultCode(error);
    Core::Log::Write(Core::Log::error, U"UI::Gx::D3D11Renderer::ReadTexture",
                     String::Formatter(U"Error reading texture {0}")
                         .AddPrintfArgument("0x%X", result)
                         .ToString());
    adapter->HandleError(result);
    return false;
}

Ref<GpuTimer> D3D11Renderer::CreateGpuTimer() {
    Ref<GpuTimer> timer = new GpuTimer;
    for (auto& timestamp : timer->timestamps)
        timestamp = device.CreateTimestamp();
    return timer;
}

// The timer has to be active before the first timestamp, which would otherwise be ignored.
void D3D11Renderer::BeginGpuTimer(const Ref<GpuTimer>& timer) {
    activeTimer = timer;
    timer->begin = Platform::System::GetMonotonicNanoseconds();
    InsertTimestamp(0);
}

// Does nothing while no timer is active or when the index is out of range, so timestamp commands
// may stay in a frame that is not timed.
void D3D11Renderer::InsertTimestamp(uint32_t index) {
    if (!activeTimer || index >= GpuTimer::timestampCount)
        return;
    device.WriteTimestamp(*activeTimer->timestamps[index]);
    // ReadGpuTimer asks the device only for timestamps marked here.
    activeTimer->issued[index] = true;
    device.Flush();
}

// The flush counts towards the CPU time, which is turned from nanoseconds into seconds: 2500000
// become 0.0025. Once activeTimer is cleared, later timestamps are ignored.
void D3D11Renderer::EndGpuTimer(GpuTimer& timer) {
    device.Flush();
    timer.result.cpuTime = double(Platform::System::GetMonotonicNanoseconds() - timer.begin) * 1e-9;
    timer.pending = true;
    ++finishedTimedFrames;
    activeTimer = nullptr;
}

// Gives each finished timing out once, and null until the timer is ended again. The result lies
// inside the timer, so it lasts only as long as the timer and is overwritten by the next reading.
const GpuTimer::Result* D3D11Renderer::ReadGpuTimer(GpuTimer& timer) {
    if (!timer.pending)
        return nullptr;
    timer.pending = false;
    std::optional<uint64_t> first;
    uint64_t previous = 0;
    for (size_t i = 0; i < GpuTimer::timestampCount; ++i) {
        // NaN marks a timestamp that was not issued, as 0 is a valid time for the first one.
        timer.result.sinceFirst[i] = timer.result.sincePrevious[i] =
            std::numeric_limits<double>::quiet_NaN();
        // Clears the mark at the same time, so that the timer can be used again.
        if (!std::exchange(timer.issued[i], false))
            continue;
        const uint64_t time = device.ReadTimestamp(*timer.timestamps[i]);
        if (!first)
            first = previous = time;
        // Skipped timestamps do not break the chain. Issued times of 1000, 4000 and 9000 ns give
        // 0, 3 and 8 microseconds since the first, and 0, 3 and 5 since the previous one.
        timer.result.sinceFirst[i] = double(time - *first) * 1e-9;
        timer.result.sincePrevious[i] = double(time - previous) * 1e-9;
        previous = time;
    }
    return &timer.result;
}

// Vertices with the sequence number of the last upload are not copied again. The remembered number
// starts at 0, so real sequences have to start elsewhere.
void D3D11Renderer::UploadImmediateVertices(const ImmediateVertices& vertices) {
    if (uploadedVertices == vertices.sequence)
        return;
    const auto size = uint32_t(vertices.data->size());
    // Grows to the next power of two and never shrinks, which keeps new buffers rare. A size of
    // 100000 bytes gives a buffer of 131072, and small ones get 65536.
    if (!immediateVertices || immediateVertices->GetSize() < size)
        immediateVertices = device.CreateBuffer(std::bit_ceil(std::max(size, 65536u)));
    if (immediateVertices)
        device.ReplaceBuffer(*immediateVertices, vertices.data->data(), size);
    uploadedVertices = vertices.sequence;
}

std::unique_ptr<CommandBuffer> D3D11Renderer::CreateCommandBuffer() {
    return std::make_unique<D3D11CommandBuffer>(*this);
}

}  // namespace UI::Gx
