/*
 * Makes the device's textures, buffers, samplers, shaders and timestamps, fills, reads and copies
 * them, and frees them. A creation wraps OpenGL's name in its owning object at once, so that a
 * later refusal returns null and the destructor deletes the name. For buffers and textures it then
 * asks the driver whether the storage exists, and leaves the error for the caller to take.
 * Buffers, textures and shaders call back into the device when they die, so whoever holds them
 * must free them before the device.
 */
#include "Platform/Graphics/Resources.h"

#include <algorithm>
#include <bit>
#include <charconv>
#include <cstdio>
#include <string_view>
#include <utility>

#include "Platform/Graphics/NativeContext.h"

namespace Platform::Graphics {

namespace {

// Counted at level 0: a volume has its full depth here, and CopyTexture halves it for the smaller
// levels. A cube array of 4 cubes has 24 slices. An array without layers gives 0, which
// CreateTexture refuses.
uint32_t CountSlices(const TextureDescription& description) {
    switch (description.kind) {
        case TextureKind::Flat:
            return 1;
        case TextureKind::Array:
            return description.layers;
        case TextureKind::Volume:
            return description.depth;
        case TextureKind::Cube:
            return 6;
        case TextureKind::CubeArray:
            return 6 * description.layers;
    }
    return 0;
}

// Their names tell the slots: t6_s0, or t6 when texels are fetched. Asking the driver for all that
// a program has would take far longer, as every member of every light counts.
std::vector<SamplerBinding> FindSamplers(std::string_view source) {
    std::vector<SamplerBinding> samplers;
    // In "uniform sampler2D t6_s0;" the search stops at the space before t6, the number read is 6,
    // and "_s0;" is left for the sampler. Words such as " texel" have no digit after the t and are
    // passed over.
    for (size_t place = source.find(" t"); place != source.npos; place = source.find(" t", place)) {
        // Steps over the match before anything can fail; otherwise the continue below would find
        // the same place for ever.
        place += 2;
        const char* const end = source.data() + source.size();
        SamplerBinding binding;
        const auto [rest, error] = std::from_chars(source.data() + place, end, binding.texture);
        if (error != std::errc())
            continue;
        // The source need not end with a null, so the length is checked before the characters are
        // looked at. Without "_s" the binding keeps its default sampler.
        if (end - rest > 2 && rest[0] == '_' && rest[1] == 's')
            std::from_chars(rest + 2, end, binding.sampler);
        // A name turns up where it is declared and again at its uses, but one entry per pair is
        // enough. A texture read through two samplers gets two entries.
        if (!std::ranges::count(samplers, binding))
            samplers.push_back(binding);
    }
    return samplers;
}

}  // namespace

uint32_t Texture::GetSliceCount() const {
    return CountSlices(description);
}

Buffer::~Buffer() {
    // Before the deletion, because the device remembers bindings by number and OpenGL may give a
    // freed number to the next buffer, which would then pass for one already bound.
    device.Forget(*this);
    glDeleteBuffers(1, &name);
}

Texture::~Texture() {
    device.Forget(*this);
    glDeleteTextures(GLsizei(cubes.size()), cubes.data());
    glDeleteTextures(1, &name);
}

Sampler::~Sampler() {
    glDeleteSamplers(1, &name);
}

Shader::~Shader() {
    // The device holds plain pointers to the shaders in use, so it has to hear of this while the
    // shader and its programs still exist.
    device.Forget(*this);
    for (const auto& [pixel, program] : programs)
        glDeleteProgram(program.name);
    glDeleteShader(name);
}

Timestamp::~Timestamp() {
    glDeleteQueries(1, &name);
}

std::unique_ptr<Buffer> Device::CreateBuffer(uint32_t size, const void* data) {
    if (!size)
        return nullptr;
    // Drops errors that earlier calls left behind, so that what the caller takes after a null
    // belongs to this creation.
    TakeError();
    GLuint name = 0;
    glCreateBuffers(1, &name);
    std::unique_ptr<Buffer> buffer(new Buffer(*this, name, size));
    // Mesa's software driver overwrites what its threads still read, unless the buffer was made as
    // storage.
    glBindBuffer(GL_SHADER_STORAGE_BUFFER, name);
    // The size is fixed from here on. The flag is what lets ReplaceBuffer write into the buffer
    // later; without it OpenGL refuses glNamedBufferSubData.
    glBufferStorage(GL_SHADER_STORAGE_BUFFER, size, data, GL_DYNAMIC_STORAGE_BIT);
    GLint64 allocated = 0;
    // The size stays 0 when the driver found no memory. Asking for it, rather than for the error,
    // leaves the error to be taken by the caller.
    glGetNamedBufferParameteri64v(name, GL_BUFFER_SIZE, &allocated);
    return allocated == GLint64(size) ? std::move(buffer) : nullptr;
}

std::unique_ptr<Texture> Device::CreateTexture(const TextureDescription& requested) {
    TextureDescription description = requested;
    const GLenum format = GetInformation(description.format).internalFormat;
    const uint32_t slices = CountSlices(description);
    const uint32_t width = description.width, height = description.height;
    if (!format || !slices || !width || !height || std::max(width, height) > maxTextureSize ||
        !description.samples)
        return nullptr;
    const bool isVolume = description.kind == TextureKind::Volume;
    // A flat texture of 640 by 360 has 10 levels, from 640 down to 1, as 640 needs 10 bits. Depth
    // counts only for volumes, whose third side shrinks as well.
    const uint32_t allLevels =
        std::bit_width(std::max({width, height, isVolume ? description.depth : 1}));
    // 0 asks for all levels, and a number beyond the last possible one is cut, since OpenGL would
    // refuse the whole texture.
    description.levels = description.levels ? std::min(description.levels, allLevels) : allLevels;

    const bool isMultisampled = description.samples > 1;
    // Only the first two kinds can have several samples. This comparison and the tables below rely
    // on the order of TextureKind, so a new kind must be fitted into all of them.
    if (isMultisampled && (description.kind > TextureKind::Array ||
                           !SupportsSamples(description.format, description.samples)))
        return nullptr;
    constexpr GLenum targets[] = {GL_TEXTURE_2D, GL_TEXTURE_2D_ARRAY, GL_TEXTURE_3D,
                                  GL_TEXTURE_CUBE_MAP, GL_TEXTURE_CUBE_MAP_ARRAY};
    constexpr GLenum multisampledTargets[] = {GL_TEXTURE_2D_MULTISAMPLE,
                                              GL_TEXTURE_2D_MULTISAMPLE_ARRAY};
    const auto kind = size_t(description.kind);

    TakeError();
    const GLenum target = isMultisampled ? multisampledTargets[kind] : targets[kind];
    GLuint name = 0;
    glCreateTextures(target, 1, &name);
    std::unique_ptr<Texture> texture(new Texture(*this, description, name, target));
    // A cube is allocated like a flat texture, because OpenGL adds the six faces itself; a cube
    // array must be given its count of faces.
    if (isMultisampled && kind == 0)
        glTextureStorage2DMultisample(name, description.samples, format, width, height, GL_TRUE);
    else if (isMultisampled)
        glTextureStorage3DMultisample(name, description.samples, format, width, height, slices,
                                      GL_TRUE);
    else if (description.kind == TextureKind::Flat || description.kind == TextureKind::Cube)
        glTextureStorage2D(name, description.levels, format, width, height);
    else
        glTextureStorage3D(name, description.levels, format, width, height, slices);
    GLint isComplete = 0;
    // OpenGL sets this only once storage was allocated, so it tells of success without using up
    // the error.
    glGetTextureParameteriv(name, GL_TEXTURE_IMMUTABLE_FORMAT, &isComplete);
    return isComplete ? std::move(texture) : nullptr;
}

std::unique_ptr<Sampler> Device::CreateSampler(const SamplerDescription& description) {
    constexpr GLenum minify[2][2] = {{GL_NEAREST_MIPMAP_NEAREST, GL_NEAREST_MIPMAP_LINEAR},
                                     {GL_LINEAR_MIPMAP_NEAREST, GL_LINEAR_MIPMAP_LINEAR}};
    constexpr GLenum wraps[] = {GL_CLAMP_TO_EDGE, GL_REPEAT, GL_CLAMP_TO_BORDER};
    GLuint name = 0;
    glCreateSamplers(1, &name);
    glSamplerParameteri(name, GL_TEXTURE_MIN_FILTER,
                        minify[description.linearMinify][description.linearLevels]);
    glSamplerParameteri(name, GL_TEXTURE_MAG_FILTER,
                        description.linearMagnify ? GL_LINEAR : GL_NEAREST);
    for (const GLenum axis : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T, GL_TEXTURE_WRAP_R})
        glSamplerParameteri(name, axis, wraps[size_t(description.address)]);
    glSamplerParameterf(name, GL_TEXTURE_LOD_BIAS, description.levelBias);
    glSamplerParameterfv(name, GL_TEXTURE_BORDER_COLOR, description.border.data());
    if (description.anisotropy > 1 && epoxy_has_gl_extension("GL_EXT_texture_filter_anisotropic")) {
        glSamplerParameterf(name, GL_TEXTURE_MAX_ANISOTROPY_EXT, description.anisotropy);
        // Tried once, with the first sampler that asks for anisotropy, which must therefore have
        // it set already. The trial draws through DrawAside, which resets the raster, blend and
        // depth states and the vertex elements and unsets the shaders. It may also call
        // CreateSampler with a default description, so that default must not ask for anisotropy,
        // or the two would call each other without end.
        if (!filtersAnisotropically)
            filtersAnisotropically = CanFilterSteadyCoordinates(name);
        if (!*filtersAnisotropically)
            glSamplerParameterf(name, GL_TEXTURE_MAX_ANISOTROPY_EXT, 1);
    }
    return std::unique_ptr<Sampler>(new Sampler(name));
}

std::unique_ptr<Shader> Device::CreateShader(Stage stage, std::string_view source,
                                             const char* name) {
    const GLuint shader =
        glCreateShader(stage == Stage::Vertex ? GL_VERTEX_SHADER : GL_FRAGMENT_SHADER);
    std::unique_ptr<Shader> result(new Shader(*this, stage, shader));
    glObjectLabel(GL_SHADER, shader, -1, name);
    result->samplers = FindSamplers(source);
    const auto* text = source.data();
    const auto length = GLint(source.size());
    // The length goes along because a string_view need not end with a null.
    glShaderSource(shader, 1, &text, &length);
    glCompileShader(shader);
    GLint isCompiled = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &isCompiled);
    if (isCompiled)
        return result;
    char reason[4096] = "";
    glGetShaderInfoLog(shader, sizeof reason, nullptr, reason);
    std::fprintf(stderr, "lumivex: The graphics driver cannot compile %s:\n%s\n", name, reason);
    return nullptr;
}

std::unique_ptr<Timestamp> Device::CreateTimestamp() {
    GLuint name = 0;
    glCreateQueries(GL_TIMESTAMP, 1, &name);
    return std::unique_ptr<Timestamp>(new Timestamp(name));
}

void Device::SetName(Buffer& buffer, const char* name) {
    glObjectLabel(GL_BUFFER, buffer.name, -1, name);
}

void Device::SetName(Texture& texture, const char* name) {
    glObjectLabel(GL_TEXTURE, texture.name, -1, name);
}

void Device::ReplaceBuffer(Buffer& buffer, const void* data, uint32_t size) {
    // Lets the driver hand out fresh memory while earlier draws still read the old. Whatever lies
    // beyond the new data is undefined afterwards, and size must not exceed that of the buffer.
    glInvalidateBufferData(buffer.name);
    glNamedBufferSubData(buffer.name, 0, size, data);
}

void Device::WriteTexture(Texture& texture, uint32_t level, uint32_t layer, const void* texels) {
    const FormatInformation& information = GetInformation(texture.description.format);
    const uint32_t width = texture.GetLevelWidth(level), height = texture.GetLevelHeight(level);
    if (texture.description.kind == TextureKind::Flat)
        glTextureSubImage2D(texture.name, level, 0, 0, width, height, information.format,
                            information.type, texels);
    else
        glTextureSubImage3D(texture.name, level, 0, 0, layer, width, height, 1, information.format,
                            information.type, texels);
}

Error Device::ReadTexture(Texture& texture, const Rectangle& area, void* texels) {
    const TextureDescription& description = texture.description;
    // May be nonsense for a negative side, but such areas are refused before it is used. It is 0
    // for an empty area and for formats without a texel size, such as Depth32Stencil8, which are
    // refused too.
    const uint64_t size = uint64_t(area.width) * area.height * GetTexelSize(description.format);
    if (area.x < 0 || area.y < 0 || area.width < 0 || area.height < 0 ||
        int64_t(area.x) + area.width > description.width ||
        int64_t(area.y) + area.height > description.height || !size || size > INT32_MAX)
        return Error::InvalidCall;
    TakeError();
    const FormatInformation& information = GetInformation(description.format);
    // Reads level 0 of the first layer only, and waits until the device has finished drawing into
    // it.
    glGetTextureSubImage(texture.name, 0, area.x, area.y, 0, area.width, area.height, 1,
                         information.format, information.type, GLsizei(size), texels);
    return TakeError();
}

void Device::CopyTexture(Texture& source, Texture& destination) {
    // The pass whose shaders wrote into the source as an image may still be under way.
    glMemoryBarrier(GL_ALL_BARRIER_BITS);
    const uint32_t levels = std::min(source.description.levels, destination.description.levels);
    for (uint32_t level = 0; level < levels; ++level) {
        const auto countSlices = [level](const TextureDescription& description) {
            const uint32_t slices = CountSlices(description);
            // A volume 16 deep has 2 slices at level 3 and still 1 at level 5, while arrays and
            // cubes keep theirs at every level.
            return description.kind == TextureKind::Volume ? std::max(slices >> level, 1u) : slices;
        };
        glCopyImageSubData(
            source.name, source.target, level, 0, 0, 0, destination.name, destination.target, level,
            0, 0, 0, std::min(source.GetLevelWidth(level), destination.GetLevelWidth(level)),
            std::min(source.GetLevelHeight(level), destination.GetLevelHeight(level)),
            std::min(countSlices(source.description), countSlices(destination.description)));
    }
}

void Device::CopyTextureRegion(Texture& source, uint32_t sourceLayer, const Rectangle& area,
                               Texture& destination, uint32_t destinationLayer) {
    // A box that reaches over an edge would copy nothing at all.
    const int64_t left = std::max(area.x, 0), top = std::max(area.y, 0);
    // Signed 64 bits let an area outside the source come out negative instead of wrapping: from 70
    // in a source 64 wide it is -6, and nothing is copied. An area from -8 and 100 wide leaves
    // min(92, 64, destination width). What is cut on the left leaves no gap, as the copy always
    // lands at the destination's corner.
    const int64_t width =
        std::min({int64_t(area.x) + area.width - left, source.description.width - left,
                  int64_t(destination.description.width)});
    const int64_t height =
        std::min({int64_t(area.y) + area.height - top, source.description.height - top,
                  int64_t(destination.description.height)});
    if (width > 0 && height > 0)
        glCopyImageSubData(source.name, source.target, 0, GLint(left), GLint(top), sourceLayer,
                           destination.name, destination.target, 0, 0, 0, destinationLayer,
                           GLsizei(width), GLsizei(height), 1);
}

void Device::ResolveTexture(Texture& source, uint32_t sourceLayer, Texture& destination,
                            uint32_t destinationLayer) {
    Attach(blitFramebuffers[0], GL_COLOR_ATTACHMENT0, {&source, 0, sourceLayer});
    Attach(blitFramebuffers[1], GL_COLOR_ATTACHMENT0, {&destination, 0, destinationLayer});
    if (raster.scissorEnabled)  // cuts copies too
        glDisable(GL_SCISSOR_TEST);
    // OpenGL demands equal sizes when samples are averaged; a single-sampled source of another
    // size would be scaled.
    glBlitNamedFramebuffer(blitFramebuffers[0], blitFramebuffers[1], 0, 0, source.GetLevelWidth(0),
                           source.GetLevelHeight(0), 0, 0, destination.GetLevelWidth(0),
                           destination.GetLevelHeight(0), GL_COLOR_BUFFER_BIT, GL_NEAREST);
    // The state in raster was never changed, so the scissor test must be as it says again, or
    // later comparisons with it would mislead.
    if (raster.scissorEnabled)
        glEnable(GL_SCISSOR_TEST);
    for (const uint32_t framebuffer : blitFramebuffers)  // keeps no freed texture alive
        glNamedFramebufferTexture(framebuffer, GL_COLOR_ATTACHMENT0, 0, 0);
}

void Device::ClearImage(Texture& texture, const std::array<uint32_t, 4>& value) {
    // Clears all layers of level 0, and fits only formats of whole numbers such as R32UInt, which
    // takes just the first value.
    glClearTexImage(texture.name, 0, GL_RGBA_INTEGER, GL_UNSIGNED_INT, value.data());
}

}  // namespace Platform::Graphics
