/*
 * Times the renderer against plain OpenGL: 10,000 small boxes, drawn by as many calls to the
 * encoder, against one instanced draw, and the mipmaps of one slice in a large array against those
 * of a lone slice. MakeBox and PlaceBoxes supply the same data to both sides of the first
 * comparison, and InstancedDraw keeps to a context of its own, so that its state and the
 * renderer's do not mix. The replaced operator new counts allocations, and a draw that allocates
 * while it is recorded fails the benchmark.
 */
#include <epoxy/egl.h>
#include <epoxy/gl.h>
#include <malloc.h>

#include <cstdlib>
#include <new>

#include "BenchmarkShaders.h"
#include "Core/Resource.h"
#include "Ratio.h"
#include "UI/Gx/Device/D3D11Renderer.h"
#include "UI/Gx/Device/RenderCommandEncoder.h"

using namespace UI::Gx;
using Core::Types::Composite::Matrix4f;
using Platform::Graphics::Primitive;

namespace {

// Raised by the operator new below for the whole program; CompareDraws uses only differences.
size_t allocations = 0;

constexpr int boxCount = 10000;
constexpr uint32_t size = 512;

// A cube from -1 to 1, two triangles a side
std::vector<float> MakeBox() {
    constexpr float corners[6][2] = {{-1, -1}, {1, -1}, {1, 1}, {-1, -1}, {1, 1}, {-1, 1}};
    std::vector<float> box;
    for (int axis = 0; axis < 3; ++axis) {
        for (const float side : {-1.0f, 1.0f}) {
            for (const auto& corner : corners) {
                float position[3];
                // The two other coordinates follow in cyclic order: for axis 1 the corner goes to
                // positions 2 and 0. Three axes, two sides and six corners make 36 vertices, the
                // count that both ways of drawing pass.
                position[axis] = side;
                position[(axis + 1) % 3] = corner[0];
                position[(axis + 2) % 3] = corner[1];
                box.insert(box.end(), position, position + 3);
            }
        }
    }
    return box;
}

std::vector<Matrix4f> PlaceBoxes() {
    std::vector<Matrix4f> transforms(boxCount);
    for (int i = 0; i < boxCount; ++i) {
        Matrix4f& transform = transforms[i];
        transform.m[0][0] = transform.m[1][1] = transform.m[2][2] = 0.004f;
        // Boxes stand 0.02 apart and are 0.008 wide, so they do not touch. Box 250 is in column 50
        // of row 2, at x = 0.01, y = -0.95. The division by 100 below is one of integers and gives
        // the row.
        transform.m[3][0] = float(i % 100) / 50 - 0.99f;
        transform.m[3][1] = float(i / 100) / 50 - 0.99f;
        transform.m[3][2] = 0.5f;
    }
    return transforms;
}

// The same picture by one call, as one would write it by hand, in a context of its own.
class InstancedDraw {
public:
    // Takes the display of the current context, so one must be current already; CompareDraws
    // receives its renderer before it comes here.
    InstancedDraw(const std::vector<float>& box, const std::vector<Matrix4f>& transforms)
        : transforms(transforms), display(eglGetCurrentDisplay()) {
        const EGLint attributes[] = {EGL_CONTEXT_MAJOR_VERSION, 4, EGL_CONTEXT_MINOR_VERSION, 5,
                                     EGL_NONE};
        // Shares no objects with any other context, so everything it draws with is made below.
        own = eglCreateContext(display, EGL_NO_CONFIG_KHR, EGL_NO_CONTEXT, attributes);
        // The framebuffer, vertex array and program stay bound in this context when Run leaves it,
        // so a later draw has only to clear, upload and draw.
        Run([&] {
            GLuint texture, framebuffer, vertexArray, vertices;
            glCreateTextures(GL_TEXTURE_2D, 1, &texture);
            glTextureStorage2D(texture, 1, GL_RGBA8, size, size);
            glCreateFramebuffers(1, &framebuffer);
            glNamedFramebufferTexture(framebuffer, GL_COLOR_ATTACHMENT0, texture, 0);
            glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
            glViewport(0, 0, size, size);
            glCreateVertexArrays(1, &vertexArray);
            glBindVertexArray(vertexArray);
            glCreateBuffers(1, &vertices);
            glNamedBufferStorage(vertices, GLsizeiptr(box.size() * 4), box.data(), 0);
            glCreateBuffers(1, &instances);
            // 64 bytes hold the 16 floats of a matrix. The flag is what permits
            // glNamedBufferSubData to replace the content in each draw; the vertices above never
            // change and go without it.
            glNamedBufferStorage(instances, boxCount * 64, nullptr, GL_DYNAMIC_STORAGE_BIT);
            glVertexArrayVertexBuffer(vertexArray, 0, vertices, 0, 12);
            glVertexArrayVertexBuffer(vertexArray, 1, instances, 0, 64);
            // Moves on to the next matrix once per instance instead of once per vertex.
            glVertexArrayBindingDivisor(vertexArray, 1, 1);
            // Attribute 0 is the position, from binding 0. Attributes 1 to 4 are the columns of
            // the matrix, from binding 1: attribute 3 starts at byte 32. OpenGL has no attribute
            // as large as a mat4, so it takes four locations in a row.
            for (GLuint i = 0; i < 5; ++i) {
                glEnableVertexArrayAttrib(vertexArray, i);
                glVertexArrayAttribFormat(vertexArray, i, i ? 4 : 3, GL_FLOAT, GL_FALSE,
                                          i ? (i - 1) * 16 : 0);
                glVertexArrayAttribBinding(vertexArray, i, i != 0);
            }
            const GLuint program = glCreateProgram();
            for (const auto& [stage, source] :
                 {std::pair(GL_VERTEX_SHADER,
                            "#version 450\nlayout(location = 0) in vec3 position;"
                            "layout(location = 1) in mat4 transform; uniform mat4 view, projection;"
                            "void main() { gl_Position = projection * view * transform * "
                            "vec4(position, 1); }"),
                  {GL_FRAGMENT_SHADER,
                   "#version 450\nlayout(location = 0) out vec4 color;"
                   "void main() { color = vec4(1, 0.5, 0.25, 1); }"}}) {
                const GLuint shader = glCreateShader(stage);
                glShaderSource(shader, 1, &source, nullptr);
                glCompileShader(shader);
                glAttachShader(program, shader);
            }
            glLinkProgram(program);
            glUseProgram(program);
            const Matrix4f identity;
            // Passed without transposing, so each row of m becomes a column in the shader. The
            // translation that PlaceBoxes writes to m[3] thus ends up in the fourth column, where
            // the shader expects it.
            for (const char* name : {"view", "projection"})
                glUniformMatrix4fv(glGetUniformLocation(program, name), 1, GL_FALSE, identity.m[0]);
        });
    }
    void operator()() {
        Run([this] {
            glClear(GL_COLOR_BUFFER_BIT);
            glNamedBufferSubData(instances, 0, boxCount * 64, transforms.data());
            glDrawArraysInstanced(GL_TRIANGLES, 0, 36, boxCount);
            // Waits for the picture, so that its drawing is timed and not just the issuing of the
            // commands.
            glFinish();
        });
    }

private:
    template <typename Body>
    void Run(Body body) {
        // The context found here is made current again after the body, so the renderer can go on
        // as if nothing had happened.
        const EGLContext other = eglGetCurrentContext();
        eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, own);
        body();
        eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, other);
    }

    // Only a reference: the vector must outlive this object. In CompareDraws it is declared
    // earlier and so destroyed later.
    const std::vector<Matrix4f>& transforms;
    EGLDisplay display;
    EGLContext own;
    GLuint instances = 0;
};

bool CompareDraws(Renderer& renderer) {
    const std::vector<float> box = MakeBox();
    const std::vector<Matrix4f> transforms = PlaceBoxes();
    const auto vertexProgram = renderer.CreateProgram(Shaders::BoxVS.Choose());
    const auto fragmentProgram = renderer.CreateProgram(Shaders::BoxFS.Choose());
    const BufferHandle vertices =
        renderer.CreateBuffer(uint32_t(box.size() * 4), box.data(), "Boxes");
    VertexElementDescriptor descriptor;
    // One stream of three floats, 12 bytes a vertex, as MakeBox lays them out.
    descriptor.streams[0] = {{{VertexElementDescriptor::Component::Float, 3}}, 12};
    const Core::Types::Ref<VertexLayout> layout = new VertexLayout(descriptor);
    RenderOutputDescriptor output;
    output.colors[0].texture = renderer.CreateTexture({.flags = TextureDescription::RenderTarget,
                                                       .format = Format::Rgba8,
                                                       .width = size,
                                                       .height = size});

    size_t allocated = 0;
    // With instances set, the encoder may sort the draws and join them; without it they stay
    // separate and in their order. The transform is set anew before each draw, as a scene of
    // different objects would need.
    const auto draw = [&](bool instances) {
        CommandBuffer& commands = renderer.AcquireCommandBuffer();
        const size_t before = allocations;
        {
            RenderCommandEncoder encoder(commands, output);
            encoder.SetSortDraws(instances);
            encoder.SetAllowInstancing(instances);
            encoder.bound.vertexProgram = vertexProgram.get();
            encoder.bound.fragmentProgram = fragmentProgram.get();
            encoder.bound.vertexLayout = layout;
            encoder.bound.vertexBuffers[0] = vertices;
            for (const Matrix4f& transform : transforms) {
                encoder.bound.objectTransform = transform;
                encoder.Draw(Primitive::Triangles, 36);
            }
        }
        // Taken after the encoder is destroyed, so what its destructor allocates counts, and
        // before Submit, which does not. Each run overwrites the figure, so the one printed at the
        // end comes from the last run in the given order.
        allocated = allocations - before;
        commands.Submit();
        glFinish();
    };
    InstancedDraw reference(box, transforms);
    bool good = PrintRatio<ProcessorClock>(
        "10,000 draws joined by us / one instanced draw", 3, [&] { draw(true); }, reference);
    // Unlike &&, this operator evaluates its right side even when good is already false, so both
    // ratios are measured.
    good &= PrintRatio<ProcessorClock>(
        "10,000 draws in their order / one instanced draw", 3, [&] { draw(false); }, reference);
    std::printf("%-50s %5zu\n", "Allocations while they are recorded", allocated);
    // A single allocation is enough to fail, however good the ratios are.
    return good && !allocated;
}

bool CompareMipmaps(Renderer& renderer) {
    // Makes the texture once and returns the work to be timed, which keeps its own copy of the
    // handle. The slice is the middle one: 64 of 128, or 0 of 1.
    const auto generate = [&](uint32_t slices) {
        const TextureHandle texture = renderer.CreateTexture({.kind = TextureKind::Array,
                                                              .flags = TextureDescription::Mipmaps,
                                                              .format = Format::Rgba8,
                                                              .width = size,
                                                              .height = size,
                                                              .mipLevels = 0,
                                                              .arraySize = slices});
        return [&renderer, texture, slices] {
            CommandBuffer& commands = renderer.AcquireCommandBuffer();
            RenderCommandEncoder(commands, {}).GenerateMipmaps(texture, slices / 2);
            commands.Submit();
            glFinish();
        };
    };
    return PrintRatio("Mipmaps of one slice of 128 / of a single slice", 2, generate(128),
                      generate(1));
}

}  // namespace

// Replaces the global operator for the whole program. The array form ends up here too, as its
// default calls this one, but direct calls of malloc are not counted.
[[gnu::noinline]] void* operator new(size_t bytes) {
    ++allocations;
    if (void* block = std::malloc(bytes))
        return block;
    throw std::bad_alloc();
}
[[gnu::noinline]] void operator delete(void* block) noexcept {
    std::free(block);
}
// The compiler may call this form when it knows the size. Like the one above it must free with
// std::free, since the blocks come from std::malloc.
[[gnu::noinline]] void operator delete(void* block, size_t) noexcept {
    std::free(block);
}

int main() {
    // The software renderer frees much memory after each picture. Giving that back to the system
    // and asking for it again would cost more than drawing.
    mallopt(M_TRIM_THRESHOLD, 1 << 30);
    // Blocks below 32 MiB now come from the heap, where the first setting keeps up to 1 GiB of
    // freed memory at its top.
    mallopt(M_MMAP_THRESHOLD, 32 << 20);

    Core::Resource::Initialize();
    const auto renderer = D3D11Renderer::Create(Core::Windows::Direct3D11::Adapter::Create());
    if (!renderer)
        return 1;
    const bool draws = CompareDraws(*renderer);
    const bool mipmaps = CompareMipmaps(*renderer);
    return draws && mipmaps ? 0 : 1;
}
