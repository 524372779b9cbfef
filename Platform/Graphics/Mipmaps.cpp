#include <cmath>
#include <iterator>
#include <limits>
#include <utility>

#include "Platform/Graphics/Device.h"
#include "Platform/Graphics/NativeContext.h"

// Smaller copies of textures, drawn with programs of OpenGL, and what is tried out with the same.
namespace Platform::Graphics {

void Device::GenerateMipmaps(Texture& texture) {
    if (texture.description.kind == TextureKind::Flat)
        DrawMipmaps(texture, 0);
    else
        glGenerateTextureMipmap(texture.name);
}

void Device::GenerateMipmaps(Texture& texture, uint32_t layer) {
    DrawMipmaps(texture, layer);
}

bool Device::MakeMipmapPrograms() {
    constexpr const char* vertex = R"(#version 450
        void main() {
            gl_Position = vec4(gl_VertexID == 1 ? 3 : -1, gl_VertexID == 2 ? 3 : -1, 0, 1);
        })";
    constexpr const char* pixel[] = {R"(#version 450
        layout(binding = 0) uniform sampler2D larger;
        layout(location = 0) uniform vec3 size;
        layout(location = 0) out vec4 color;
        void main() { color = texture(larger, gl_FragCoord.xy / size.xy); })",
                                     R"(#version 450
        layout(binding = 0) uniform sampler2DArray larger;
        layout(location = 0) uniform vec3 size;
        layout(location = 0) out vec4 color;
        void main() { color = texture(larger, vec3(gl_FragCoord.xy / size.xy, size.z)); })"};
    for (size_t i = 0; i < std::size(pixel); ++i) {
        const GLuint program = mipmapPrograms[i] = glCreateProgram();
        for (const auto& [stage, source] :
             {std::pair(GL_VERTEX_SHADER, vertex), {GL_FRAGMENT_SHADER, pixel[i]}}) {
            const GLuint shader = glCreateShader(stage);
            glShaderSource(shader, 1, &source, nullptr);
            glCompileShader(shader);
            glAttachShader(program, shader);
            glDeleteShader(shader);
        }
        glLinkProgram(program);
        GLint success = 0;
        glGetProgramiv(program, GL_LINK_STATUS, &success);
        if (!success)
            return false;
    }
    mipmapSampler = CreateSampler({});
    return true;
}

// As a driver would, but with programs that it keeps in its cache from one start to the next, and
// without touching the other layers of an array.
void Device::DrawMipmaps(Texture& texture, uint32_t layer) {
    if (!mipmapSampler && !MakeMipmapPrograms())
        return;
    const GLuint mipmaps = mipmapPrograms[texture.description.kind == TextureKind::Array];
    DrawAside(mipmaps, texture.name, mipmapSampler->name, [&] {
        for (uint32_t level = 1; level < texture.description.levels; ++level) {
            const auto width = GLfloat(texture.GetLevelWidth(level));
            const auto height = GLfloat(texture.GetLevelHeight(level));
            // The level that is drawn must not be one that can be read.
            glTextureParameteri(texture.name, GL_TEXTURE_BASE_LEVEL, GLint(level - 1));
            glTextureParameteri(texture.name, GL_TEXTURE_MAX_LEVEL, GLint(level - 1));
            Attach(blitFramebuffers[0], GL_COLOR_ATTACHMENT0, {&texture, level, layer});
            glViewportIndexedf(0, 0, 0, width, height);
            glProgramUniform3f(mipmaps, 0, width, height, GLfloat(layer));
            glDrawArrays(GL_TRIANGLES, 0, 3);
        }
    });
    glTextureParameteri(texture.name, GL_TEXTURE_BASE_LEVEL, 0);
    glTextureParameteri(texture.name, GL_TEXTURE_MAX_LEVEL, GLint(texture.description.levels - 1));
}

// With a program of OpenGL, into the first of the framebuffers for copies.
template <typename Function>
void Device::DrawAside(uint32_t ownProgram, uint32_t texture, uint32_t sampler, Function draw) {
    GLfloat viewport[4];
    glGetFloati_v(GL_VIEWPORT, 0, viewport);
    SetRasterState({});
    SetBlendStates({});
    SetDepthStencilState({});
    SetVertexElements({});
    shaders[0] = shaders[1] = nullptr;
    program = nullptr;
    glUseProgram(ownProgram);
    glBindTextureUnit(0, units[0].texture = texture);
    glBindSampler(0, units[0].sampler = sampler);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, blitFramebuffers[0]);
    draw();
    glNamedFramebufferTexture(blitFramebuffers[0], GL_COLOR_ATTACHMENT0, 0, 0);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, framebuffer);
    glViewportIndexedfv(0, viewport);
}

// Where coordinates do not change, the software driver of Mesa 25 divides by zero. A face with the
// same coordinates at all corners would show that, and bloom would spread it over the picture.
bool Device::CanFilterSteadyCoordinates(uint32_t sampler) {
    const auto target = CreateTexture({.format = Format::R32Float, .width = 1, .height = 1});
    if (!target || (!mipmapSampler && !MakeMipmapPrograms()))
        return false;
    DrawAside(mipmapPrograms[0], black->name, sampler, [&] {
        constexpr float endless = std::numeric_limits<float>::infinity();
        Attach(blitFramebuffers[0], GL_COLOR_ATTACHMENT0, {target.get()});
        glViewportIndexedf(0, 0, 0, 1, 1);
        glProgramUniform3f(mipmapPrograms[0], 0, endless, endless, 0);  // all is at 0 of it
        glDrawArrays(GL_TRIANGLES, 0, 3);
    });
    float texel = 0;
    return ReadTexture(*target, {0, 0, 1, 1}, &texel) == Error::None && std::isfinite(texel);
}

}  // namespace Platform::Graphics
