/*
 * Drives OpenGL, in a context chosen through EGL, with calls that each set one piece of state.
 * Connect opens a context; Create makes it current, checks what the driver offers and sets up the
 * objects that drawing shares. Many setters compare with a copy of what is bound and call the
 * driver only for a change, so binding anything behind that copy breaks later calls. Textures and
 * samplers are only noted until a draw, when BindUnits matches them to the program. The Forget
 * methods remove an object from the copy, since OpenGL may reuse its name.
 */
#include "Platform/Graphics/Device.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <iterator>
#include <string_view>

#include "Platform/Graphics/NativeContext.h"
#include "Platform/Graphics/SwapChain.h"

namespace Platform::Graphics {

namespace {

// The size in bytes of the zeros buffer, which stands in for absent constants, storage and
// vertices. It must not fall below usedConstantsSize, or a block of that size would reach past its
// end.
constexpr uint32_t largestConstants = 65536;

// By our shaders, as Lumivex.Resources/Shaders/README.md lists them, where OpenGL promises less.
constexpr GLint usedVertexStorageBlocks = 4;
constexpr GLint usedConstantsSize = 32768;  // the lights of a group

// Map indexes these tables with the number of an enumerator, so their order has to follow the
// enumerations. Reordering either side alone silently selects the wrong constant.
constexpr GLenum comparisons[] = {GL_NEVER, GL_ALWAYS, GL_NOTEQUAL, GL_EQUAL,
                                  GL_LESS,  GL_LEQUAL, GL_GREATER,  GL_GEQUAL};
// The first two entries are the same, so the values 0 and 1 give one equation. Whether blending is
// on at all is decided in SetBlendStates.
constexpr GLenum blendOperations[] = {
    GL_FUNC_ADD, GL_FUNC_ADD, GL_FUNC_SUBTRACT, GL_FUNC_REVERSE_SUBTRACT, GL_MIN, GL_MAX};
constexpr GLenum blendFactors[] = {GL_ZERO,
                                   GL_ONE,
                                   GL_SRC_COLOR,
                                   GL_ONE_MINUS_SRC_COLOR,
                                   GL_SRC_ALPHA,
                                   GL_ONE_MINUS_SRC_ALPHA,
                                   GL_DST_ALPHA,
                                   GL_ONE_MINUS_DST_ALPHA,
                                   GL_DST_COLOR,
                                   GL_ONE_MINUS_DST_COLOR,
                                   GL_SRC_ALPHA_SATURATE};
constexpr GLenum stencilOperations[] = {GL_KEEP, GL_ZERO,   GL_REPLACE,   GL_INCR,
                                        GL_DECR, GL_INVERT, GL_INCR_WRAP, GL_DECR_WRAP};
constexpr GLenum primitives[] = {GL_TRIANGLES, GL_TRIANGLE_STRIP, GL_LINES};

// Values past the end take the first entry: 3 in primitives, which has three, gives GL_TRIANGLES.
// A negative value becomes a huge size_t and ends there too.
template <size_t n>
GLenum Map(const GLenum (&table)[n], auto value) {
    return table[size_t(value) < n ? size_t(value) : 0];
}

void Enable(GLenum capability, bool enabled) {
    enabled ? glEnable(capability) : glDisable(capability);
}

// Messages with the application as their source are dropped, which covers the groups that
// BeginGroup and EndGroup mark. Hints on performance and those of type "other" are dropped as
// well.
void GLAPIENTRY HandleDebugMessage(GLenum source, GLenum type, GLuint, GLenum, GLsizei,
                                   const GLchar* text, const void*) {
    if (source != GL_DEBUG_SOURCE_APPLICATION && type != GL_DEBUG_TYPE_OTHER &&
        type != GL_DEBUG_TYPE_PERFORMANCE && Device::debugMessage)
        Device::debugMessage(text);
}

}  // namespace

// Only keeps the context. The work that can fail is in Initialize, which can report it.
Device::Device(std::shared_ptr<Context> context) : context(std::move(context)) {}

// Gives null when the context cannot be opened. It is not made current here; that is left to
// Create, on the thread that will draw.
std::shared_ptr<Device::Context> Device::Connect() {
    auto context = std::make_shared<Context>();
    return context->Open() ? context : nullptr;
}

std::unique_ptr<Device> Device::Create(std::shared_ptr<Context> context) {
    // Each thread has to choose the kind of its contexts.
    if (!context || !eglBindAPI(EGL_OPENGL_API) || !context->MakeCurrent())
        return nullptr;
    // From here the device owns itself through the pointer, so when Initialize fails the
    // destructor runs on whatever was made so far.
    std::unique_ptr<Device> device(new Device(std::move(context)));
    return device->Initialize() ? std::move(device) : nullptr;
}

bool Device::Initialize() {
    const auto get = [](GLenum name) {
        GLint value = 0;
        glGetIntegerv(name, &value);
        return value;
    };
    // These are checked before any object is created, so a refusal leaves nothing for the
    // destructor to delete.
    if (!epoxy_has_gl_extension("GL_ARB_shader_draw_parameters") ||
        !epoxy_has_gl_extension("GL_ARB_polygon_offset_clamp") ||
        get(GL_MAX_UNIFORM_BLOCK_SIZE) < usedConstantsSize ||
        get(GL_MAX_VERTEX_SHADER_STORAGE_BLOCKS) < usedVertexStorageBlocks)
        return false;
    maxTextureSize = get(GL_MAX_TEXTURE_SIZE);
    // Merely recorded, unlike the extensions above: a driver without it is still accepted.
    layerFromVertexShader = epoxy_has_gl_extension("GL_ARB_shader_viewport_layer_array");

    // The handler has to be set before Create, since the driver's messages are connected only
    // here. Synchronous output makes the callback run inside the call that caused the message, so
    // a stack trace leads to it.
    if (debugMessage) {
        glEnable(GL_DEBUG_OUTPUT);
        glEnable(GL_DEBUG_OUTPUT_SYNCHRONOUS);
        glDebugMessageCallback(HandleDebugMessage, nullptr);
    }
    // Puts the origin at the upper left and lets depth run from 0 to 1, where OpenGL by default
    // has the lower left and -1 to 1.
    glClipControl(GL_UPPER_LEFT, GL_ZERO_TO_ONE);
    // Has an effect only on targets with an sRGB format, which then encode the linear colors that
    // shaders write.
    glEnable(GL_FRAMEBUFFER_SRGB);
    glEnable(GL_TEXTURE_CUBE_MAP_SEAMLESS);
    glEnable(GL_MULTISAMPLE);
    // OpenGL takes flat values from the last vertex of a primitive unless told otherwise.
    glProvokingVertex(GL_FIRST_VERTEX_CONVENTION);
    // Rows are packed without padding. At the default alignment of 4, a row of three one-byte
    // texels would be taken as four bytes.
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    // SetRasterState and SetDepthStencilState skip a state equal to the stored one, so what is set
    // here has to agree with the initial values of raster and depthStencil. The polygon offset
    // stays enabled for good, as a bias of zero changes nothing.
    glFrontFace(GL_CW);
    glEnable(GL_POLYGON_OFFSET_FILL);
    glDepthMask(GL_FALSE);

    // One framebuffer serves all passes: SetTargets exchanges its attachments and never binds
    // another.
    glCreateFramebuffers(1, &framebuffer);
    glCreateFramebuffers(2, blitFramebuffers);
    // For passes that only write images
    glNamedFramebufferParameteri(framebuffer, GL_FRAMEBUFFER_DEFAULT_WIDTH,
                                 get(GL_MAX_FRAMEBUFFER_WIDTH));
    glNamedFramebufferParameteri(framebuffer, GL_FRAMEBUFFER_DEFAULT_HEIGHT,
                                 get(GL_MAX_FRAMEBUFFER_HEIGHT));
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    // The single vertex array stays bound too; the setters below edit it by name.
    glCreateVertexArrays(1, &vertexArray);
    glBindVertexArray(vertexArray);
    // This stream advances once for each instance, the others once for each vertex.
    glVertexArrayBindingDivisor(vertexArray, instanceStream, 1);

    // The zeros buffer has to exist before the loops below, because SetConstants and SetStorage
    // read its name when they are given null.
    const std::vector<uint8_t> nothing(largestConstants);
    zeros = CreateBuffer(largestConstants, nothing.data());
    black = CreateTexture({.format = Format::R8, .width = 1, .height = 1});
    if (!zeros || !black)
        return false;
    WriteTexture(*black, 0, 0, nothing.data());
    // Fills each slot, so a shader that reads a block nobody has set finds a buffer of zeros
    // there.
    for (uint32_t slot = 0; slot < constantSlots; ++slot)
        SetConstants(slot, nullptr);
    for (uint32_t slot = 0; slot < storageSlots; ++slot)
        SetStorage(slot, nullptr);
    return true;
}

// The vertex array tells whether Initialize got as far as creating objects. Programs for mipmaps
// that were never made have the name 0, which glDeleteProgram ignores.
Device::~Device() {
    if (vertexArray) {
        glDeleteVertexArrays(1, &vertexArray);
        glDeleteFramebuffers(1, &framebuffer);
        glDeleteFramebuffers(2, blitFramebuffers);
        for (const uint32_t mipmaps : mipmapPrograms)
            glDeleteProgram(mipmaps);
    }
    // The zeros buffer goes after everything else, since Forget puts it in the place of other
    // buffers.
    black.reset();
    zeros.reset();
}

const char* Device::GetName() const {
    return reinterpret_cast<const char*>(glGetString(GL_RENDERER));
}

const char* Device::GetDriverVersion() const {
    return reinterpret_cast<const char*>(glGetString(GL_VERSION));
}

// Compares only the beginning, because these Mesa drivers may add details after their name.
bool Device::DrawsOnProcessor() const {
    const std::string_view name = GetName();
    return name.starts_with("llvmpipe") || name.starts_with("softpipe");
}

// Drawing in software is no lack when the user asked for it. The variable counts as soon as it
// exists, whatever its value.
bool Device::LacksGraphicsProcessor() const {
    return DrawsOnProcessor() && !std::getenv("LIBGL_ALWAYS_SOFTWARE");
}

// A format without an OpenGL counterpart supports nothing, and 0 samples are refused. One sample
// is accepted without asking the driver.
bool Device::SupportsSamples(Format format, uint32_t samples) const {
    const GLenum internalFormat = GetInformation(format).internalFormat;
    if (!internalFormat || samples <= 1)
        return internalFormat && samples == 1;
    // Entries the driver does not fill stay 0. They cannot match, since samples is at least 2
    // here.
    GLint counts[32] = {};
    glGetInternalformativ(GL_TEXTURE_2D_MULTISAMPLE, internalFormat, GL_SAMPLES, std::size(counts),
                          counts);
    return std::ranges::find(counts, GLint(samples)) != std::end(counts);
}

// Empties the driver's queue of errors and returns the gravest. A lost device ends the search at
// once, and running out of memory outranks an invalid call in whichever order they come.
Error Device::TakeError() {
    Error result = Error::None;
    if (glGetGraphicsResetStatus() != GL_NO_ERROR)
        return Error::DeviceLost;
    while (const GLenum error = glGetError()) {
        if (error == GL_CONTEXT_LOST)
            return Error::DeviceLost;
        if (error == GL_OUT_OF_MEMORY)
            result = Error::OutOfMemory;
        else if (result == Error::None)
            result = Error::InvalidCall;
    }
    return result;
}

// Puts one level of a texture on an attachment point, or clears the point when there is no
// texture. Either a single layer is attached or all of them, in which case the shader picks the
// layer.
void Device::Attach(uint32_t framebuffer, uint32_t attachment, const Target& target) {
    if (!target.texture) {
        glNamedFramebufferTexture(framebuffer, attachment, 0, 0);
        return;
    }
    Texture& texture = *target.texture;
    const TextureKind kind = texture.description.kind;
    if (kind == TextureKind::Flat) {
        glNamedFramebufferTexture(framebuffer, attachment, texture.name, target.level);
    } else if (!target.allLayers) {
        glNamedFramebufferTextureLayer(framebuffer, attachment, texture.name, target.level,
                                       target.layer);
    } else if (kind == TextureKind::CubeArray) {
        // For a cube array, "all layers" means the six faces of one cube, so that cube is attached
        // through a view of its own. Layer 13 belongs to cube 13 / 6 = 2, whose view starts at
        // layer 2 * 6 = 12. Views are kept in the texture and made once.
        texture.cubes.resize(texture.description.layers);
        uint32_t& cube = texture.cubes[target.layer / 6];
        if (!cube) {
            // glTextureView wants a name that has no kind yet, so glCreateTextures would not do
            // here.
            glGenTextures(1, &cube);
            glTextureView(cube, GL_TEXTURE_CUBE_MAP, texture.name,
                          GetInformation(texture.description.format).internalFormat, 0,
                          texture.description.levels, target.layer / 6 * 6, 6);
        }
        glNamedFramebufferTexture(framebuffer, attachment, cube, target.level);
    } else {
        glNamedFramebufferTexture(framebuffer, attachment, texture.name, target.level);
    }
}

// Replaces all attachments: colors beyond the end of the span are detached, so nothing remains
// from the pass before. The names are kept in targets, with depth in the last place.
void Device::SetTargets(std::span<const Target> colors, const Target& depth) {
    GLenum buffers[colorTargets];
    for (uint32_t i = 0; i < colorTargets; ++i) {
        const Target target = i < colors.size() ? colors[i] : Target();
        targets[i] = target.texture ? target.texture->name : 0;
        Attach(framebuffer, GL_COLOR_ATTACHMENT0 + i, target);
        buffers[i] = target.texture ? GL_COLOR_ATTACHMENT0 + i : GL_NONE;
        colorFormats[i] = target.texture ? target.texture->description.format : Format::Unknown;
    }
    targets[colorTargets] = depth.texture ? depth.texture->name : 0;
    // Only this format has stencil bits. For any other, the stencil point is cleared, so that no
    // earlier texture stays attached there.
    const bool stencil =
        depth.texture && depth.texture->description.format == Format::Depth32Stencil8;
    Attach(framebuffer, GL_STENCIL_ATTACHMENT, stencil ? depth : Target());
    Attach(framebuffer, GL_DEPTH_ATTACHMENT, depth);
    glNamedFramebufferDrawBuffers(framebuffer, colorTargets, buffers);
    // Reading a texture while drawing into it is undefined, so a new target is taken out of its
    // slots. It does not return by itself: after the pass SetTexture has to be called again.
    for (uint32_t& bound : textures) {
        if (bound && std::ranges::find(targets, bound) != std::end(targets))
            bound = 0;
    }
    unitsChanged = true;
}

// Integer targets need the integer clear, as the result of the other is undefined for them. The
// color is cut to whole numbers, so 3.7 becomes 3.
void Device::ClearColor(uint32_t index, const std::array<float, 4>& color) {
    if (colorFormats[index] == Format::R32UInt || colorFormats[index] == Format::R8UInt) {
        const GLuint whole[4] = {GLuint(color[0]), GLuint(color[1]), GLuint(color[2]),
                                 GLuint(color[3])};
        glClearNamedFramebufferuiv(framebuffer, GL_COLOR, index, whole);
    } else {
        glClearNamedFramebufferfv(framebuffer, GL_COLOR, index, color.data());
    }
}

// Clears obey the write masks, so both are opened first. Afterwards they return to the stored
// state, which SetDepthStencilState relies on when it skips an equal one.
void Device::ClearDepthStencil(bool clearDepth, float depth, bool clearStencil, uint8_t stencil) {
    glDepthMask(GL_TRUE);
    glStencilMask(0xFF);
    const GLint stencilValue = stencil;
    if (clearDepth && clearStencil)
        glClearNamedFramebufferfi(framebuffer, GL_DEPTH_STENCIL, 0, depth, stencilValue);
    else if (clearDepth)
        glClearNamedFramebufferfv(framebuffer, GL_DEPTH, 0, &depth);
    else if (clearStencil)
        glClearNamedFramebufferiv(framebuffer, GL_STENCIL, 0, &stencilValue);
    glDepthMask(depthStencil.depthWrite);
    glStencilMask(depthStencil.stencilWriteMask);
}

void Device::SetViewport(float x, float y, float width, float height) {
    glViewportIndexedf(0, x, y, width, height);
}

// Does nothing for the state already set. With the scissor off, the rectangle is not passed on,
// which is fine since enabling it later is a change and sets it then.
void Device::SetRasterState(const RasterState& state) {
    if (state == raster)
        return;
    Enable(GL_SCISSOR_TEST, state.scissorEnabled);
    // OpenGL rejects a negative size and would keep the old rectangle. A size of 0 lets nothing
    // through, as an empty area should.
    if (state.scissorEnabled)
        glScissor(state.scissor.x, state.scissor.y, std::max(state.scissor.width, 0),
                  std::max(state.scissor.height, 0));
    Enable(GL_CULL_FACE, state.cull != Cull::None);
    glCullFace(state.cull == Cull::Front ? GL_FRONT : GL_BACK);
    glFrontFace(state.frontCounterClockwise ? GL_CCW : GL_CW);
    glPolygonOffsetClamp(state.slopeScaledDepthBias, GLfloat(state.depthBias),
                         state.depthBiasClamp);
    // The four planes switch together, and only on a change. That is why raster may be replaced
    // only after this loop.
    for (GLenum plane = 0; plane < 4 && state.clipDistances != raster.clipDistances; ++plane)
        Enable(GL_CLIP_DISTANCE0 + plane, state.clipDistances);
    raster = state;
}

// Each target is compared by itself, so a change to one leaves the others alone.
void Device::SetBlendStates(const std::array<BlendState, colorTargets>& states) {
    for (uint32_t i = 0; i < colorTargets; ++i) {
        const BlendState& state = states[i];
        if (state == blend[i])
            continue;
        // The color operation alone decides. While it is Off, the remaining values are stored but
        // not sent; turning it on is a change and sends them all.
        const bool enabled = state.color != BlendOperation::Off;
        enabled ? glEnablei(GL_BLEND, i) : glDisablei(GL_BLEND, i);
        if (enabled) {
            glBlendEquationSeparatei(i, Map(blendOperations, state.color),
                                     Map(blendOperations, state.alpha));
            glBlendFuncSeparatei(
                i, Map(blendFactors, state.sourceColor), Map(blendFactors, state.destinationColor),
                Map(blendFactors, state.sourceAlpha), Map(blendFactors, state.destinationAlpha));
        }
        blend[i] = state;
    }
}

void Device::SetDepthStencilState(const DepthStencilState& state) {
    if (state == depthStencil)
        return;
    Enable(GL_DEPTH_TEST, state.depthTest);
    glDepthMask(state.depthWrite);
    glDepthFunc(Map(comparisons, state.depthCompare));
    Enable(GL_STENCIL_TEST, state.stencilTest);
    glStencilMask(state.stencilWriteMask);
    // Both faces have their own comparison and operations but share the reference value and the
    // masks.
    for (const auto& [face, side] : {std::pair(GL_FRONT, state.front), {GL_BACK, state.back}}) {
        glStencilFuncSeparate(face, Map(comparisons, side.compare), state.stencilReference,
                              state.stencilReadMask);
        glStencilOpSeparate(face, Map(stencilOperations, side.fail),
                            Map(stencilOperations, side.depthFail),
                            Map(stencilOperations, side.pass));
    }
    depthStencil = state;
}

// Returns a program with the name 0 when linking fails, after printing the driver's reason.
// Without a pixel shader only the vertex stage is linked, and the second name in that message is
// empty.
LinkedProgram Device::Link(const Shader& vertex, const Shader* pixel) {
    LinkedProgram result{glCreateProgram()};
    glAttachShader(result.name, vertex.name);
    if (pixel)
        glAttachShader(result.name, pixel->name);
    glLinkProgram(result.name);
    GLint isLinked = 0;
    glGetProgramiv(result.name, GL_LINK_STATUS, &isLinked);
    if (!isLinked) {
        char names[2][64] = {}, reason[4096] = "";
        glGetObjectLabel(GL_SHADER, vertex.name, sizeof names[0], nullptr, names[0]);
        if (pixel)
            glGetObjectLabel(GL_SHADER, pixel->name, sizeof names[1], nullptr, names[1]);
        glGetProgramInfoLog(result.name, sizeof reason, nullptr, reason);
        std::fprintf(stderr, "lumivex: The graphics driver cannot link %s and %s:\n%s\n", names[0],
                     names[1], reason);
        if (debugMessage)
            debugMessage(reason);
        glDeleteProgram(result.name);
        return {};
    }
    for (const Shader* shader : {&vertex, pixel}) {
        if (!shader)
            continue;
        // Combined samplers are found by name: texture 3 with sampler 1 is "t3_s1", and texture 3
        // without a sampler is "t3". Each is pointed to the unit with the texture's number, which
        // BindUnits counts on.
        for (const SamplerBinding& binding : shader->samplers) {
            char name[16];
            std::snprintf(name, sizeof name,
                          binding.sampler == SamplerBinding::noSampler ? "t%u" : "t%u_s%u",
                          binding.texture, binding.sampler);
            // The driver drops uniforms that have no effect, so a missing one is no error. A
            // binding used by both stages is recorded once.
            const GLint location = glGetUniformLocation(result.name, name);
            if (location < 0 || std::ranges::count(result.samplers, binding))
                continue;
            glProgramUniform1i(result.name, location, GLint(binding.texture));
            result.samplers.push_back(binding);
        }
    }
    return result;
}

// Links each pair once and keeps the program in the vertex shader, under the pixel shader's name
// or 0 for none. Returns false when the pair does not link, and draws are then skipped.
bool Device::SetShaders(Shader& vertex, Shader* pixel) {
    if (shaders[0] == &vertex && shaders[1] == pixel)
        return program;
    const auto [found, isNew] = vertex.programs.try_emplace(pixel ? pixel->name : 0);
    // A failed link is kept and counted as well, so a broken pair is reported once and not at each
    // draw.
    if (isNew) {
        found->second = Link(vertex, pixel);
        ++linkedProgramCount;
    }
    shaders[0] = &vertex;
    shaders[1] = pixel;
    program = found->second.name ? &found->second : nullptr;
    glUseProgram(found->second.name);
    // Another program may read other slots, so the units have to be matched again.
    unitsChanged = true;
    return program;
}

// Null binds the zeros buffer instead of nothing, so the slot remains readable.
void Device::SetConstants(uint32_t slot, Buffer* buffer) {
    const uint32_t name = buffer ? buffer->name : zeros->name;
    if (constants[slot] != name)
        glBindBufferBase(GL_UNIFORM_BUFFER, slot, constants[slot] = name);
}

void Device::SetStorage(uint32_t slot, Buffer* buffer) {
    const uint32_t name = buffer ? buffer->name : zeros->name;
    if (storage[slot] != name)
        glBindBufferBase(GL_SHADER_STORAGE_BUFFER, slot, storage[slot] = name);
}

// Only notes the texture; BindUnits binds it at the next draw.
void Device::SetTexture(uint32_t slot, Texture* texture) {
    uint32_t& bound = textures[slot];
    uint32_t name = texture ? texture->name : 0;
    // A current target is refused and the slot left empty, which reads as black. A name equal to
    // the bound one needs no search, since SetTargets has already removed targets from the slots.
    if (name && name != bound && std::ranges::find(targets, name) != std::end(targets))
        name = 0;
    unitsChanged |= bound != name;
    bound = name;
}

void Device::SetSampler(uint32_t slot, Sampler* sampler) {
    const uint32_t name = sampler ? sampler->name : 0;
    unitsChanged |= samplers[slot] != name;
    samplers[slot] = name;
}

// Binds level 0 for reading and writing. Setting the texture that is already there returns early
// and so issues no barrier.
void Device::SetImage(uint32_t slot, Texture* texture) {
    const uint32_t name = texture ? texture->name : 0;
    if (images[slot] == name)
        return;
    // What the shaders wrote must be there for whoever reads it next.
    glMemoryBarrier(GL_ALL_BARRIER_BITS);
    // The call takes a format even when it unbinds, hence GL_R8UI for null.
    glBindImageTexture(
        slot, images[slot] = name, 0, GL_FALSE, 0, GL_READ_WRITE,
        texture ? GetInformation(texture->description.format).internalFormat : GL_R8UI);
}

// Needs a program, which the draw methods check first. The unit has the texture's number, while
// the sampler comes from its own slot: for "t3_s1", unit 3 gets textures[3] and samplers[1].
void Device::BindUnits() {
    unitsChanged = false;
    for (const SamplerBinding& binding : program->samplers) {
        Unit& unit = units[binding.texture];
        const uint32_t wanted = textures[binding.texture];
        const uint32_t texture = wanted ? wanted : black->name;
        const uint32_t sampler =
            binding.sampler == SamplerBinding::noSampler ? 0 : samplers[binding.sampler];
        if (unit.texture != texture) {
            if (!wanted)  // leaves nothing of another kind there
                glBindTextureUnit(binding.texture, 0);
            glBindTextureUnit(binding.texture, unit.texture = texture);
        }
        if (unit.sampler != sampler)
            glBindSampler(binding.texture, unit.sampler = sampler);
    }
}

// Attributes that are not float are read as unsigned 16-bit integers and reach the shader as
// integers, not scaled to 0..1. Locations must be below 16, the range that the loop at the end
// covers.
void Device::SetVertexElements(std::span<const VertexElement> elements) {
    if (std::ranges::equal(elements, vertexElements))
        return;
    vertexElements.assign(elements.begin(), elements.end());
    uint32_t enabled = 0;
    for (const VertexElement& element : elements) {
        enabled |= 1u << element.location;
        if (element.isFloat)
            glVertexArrayAttribFormat(vertexArray, element.location, element.components, GL_FLOAT,
                                      GL_FALSE, element.offset);
        else
            glVertexArrayAttribIFormat(vertexArray, element.location, element.components,
                                       GL_UNSIGNED_SHORT, element.offset);
        glVertexArrayAttribBinding(vertexArray, element.location, element.stream);
    }
    // Switches only what differs. From 0b0101 to 0b0111 the exclusive or is 0b0010, so location 1
    // alone is enabled.
    for (uint32_t location = 0; location < 16; ++location) {
        if ((enabled ^ enabledAttributes) >> location & 1)
            (enabled >> location & 1 ? glEnableVertexArrayAttrib : glDisableVertexArrayAttrib)(
                vertexArray, location);
    }
    enabledAttributes = enabled;
}

// Null selects the zeros buffer with a stride of 0: each vertex reads the same zero bytes, however
// many are drawn.
void Device::SetVertexBuffer(uint32_t stream, Buffer* buffer, uint32_t offset, uint32_t stride) {
    const VertexStream wanted =
        buffer ? VertexStream{buffer->name, offset, stride} : VertexStream{zeros->name, 0, 0};
    if (vertexStreams[stream] == wanted)
        return;
    vertexStreams[stream] = wanted;
    glVertexArrayVertexBuffer(vertexArray, stream, wanted.buffer, wanted.offset, wanted.stride);
}

// Null leaves no index buffer, and DrawIndexed then draws nothing.
void Device::SetIndexBuffer(Buffer* buffer) {
    const uint32_t name = buffer ? buffer->name : 0;
    if (indexBuffer != name)
        glVertexArrayElementBuffer(vertexArray, indexBuffer = name);
}

void Device::Draw(Primitive primitive, uint32_t vertices, uint32_t firstVertex, uint32_t instances,
                  uint32_t firstInstance) {
    if (!program)
        return;
    if (unitsChanged)
        BindUnits();
    glDrawArraysInstancedBaseInstance(Map(primitives, primitive), firstVertex, vertices, instances,
                                      firstInstance);
}

// The first index is counted in indices but the driver wants bytes: 6 becomes 12 with 16-bit
// indices and 24 with wide ones. The base vertex is added to each index after it is read.
void Device::DrawIndexed(Primitive primitive, bool wideIndices, uint32_t indices,
                         uint32_t firstIndex, int32_t baseVertex, uint32_t instances,
                         uint32_t firstInstance) {
    if (!program || !indexBuffer)
        return;
    if (unitsChanged)
        BindUnits();
    glDrawElementsInstancedBaseVertexBaseInstance(
        Map(primitives, primitive), indices, wideIndices ? GL_UNSIGNED_INT : GL_UNSIGNED_SHORT,
        reinterpret_cast<const void*>(uintptr_t(firstIndex) * (wideIndices ? 4 : 2)), instances,
        baseVertex, firstInstance);
}

// The time is taken by the graphics processor once the commands before it are done, not when this
// returns.
void Device::WriteTimestamp(Timestamp& timestamp) {
    glQueryCounter(timestamp.name, GL_TIMESTAMP);
}

// Waits until the result is there, so reading it soon after WriteTimestamp can stall the caller.
uint64_t Device::ReadTimestamp(Timestamp& timestamp) {
    GLuint64 nanoseconds = 0;
    glGetQueryObjectui64v(timestamp.name, GL_QUERY_RESULT, &nanoseconds);
    return nanoseconds;
}

// The length is passed along because a string_view need not end in a null character. Each group
// has to be closed by EndGroup.
void Device::BeginGroup(std::string_view name) {
    glPushDebugGroup(GL_DEBUG_SOURCE_APPLICATION, 0, GLsizei(name.size()), name.data());
}

void Device::EndGroup() {
    glPopDebugGroup();
}

void Device::Flush() {
    glFlush();
}

// Without this, a new buffer that got the same name would look as if it were bound already, and
// the setters would skip it.
void Device::Forget(const Buffer& buffer) {
    if (!zeros)  // it goes last, and nothing can take its place
        return;
    for (uint32_t slot = 0; slot < constantSlots; ++slot) {
        if (constants[slot] == buffer.name)
            SetConstants(slot, nullptr);
    }
    for (uint32_t slot = 0; slot < storageSlots; ++slot) {
        if (storage[slot] == buffer.name)
            SetStorage(slot, nullptr);
    }
    // No wanted stream has the name 0, so the next SetVertexBuffer on it always reaches the
    // driver.
    for (VertexStream& stream : vertexStreams) {
        if (stream.buffer == buffer.name)
            stream.buffer = 0;
    }
    if (indexBuffer == buffer.name)
        indexBuffer = 0;
}

// Clearing the units as well as the slots makes the next draw bind again, even if a new texture
// has received the same name.
void Device::Forget(const Texture& texture) {
    std::ranges::replace(targets, texture.name, 0u);
    std::ranges::replace(images, texture.name, 0u);
    std::ranges::replace(textures, texture.name, 0u);
    for (Unit& unit : units) {
        if (unit.texture == texture.name)
            unit.texture = 0;
    }
    unitsChanged = true;
}

// The stage is the index into shaders, vertex first. Both entries go, since the program belongs to
// the pair and points into the vertex shader's map; the next SetShaders then looks it up afresh.
void Device::Forget(const Shader& shader) {
    if (shaders[uint32_t(shader.stage)] == &shader) {
        shaders[0] = shaders[1] = nullptr;
        program = nullptr;
    }
}

}  // namespace Platform::Graphics
