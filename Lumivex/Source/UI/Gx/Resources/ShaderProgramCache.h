#pragma once

#include <cstddef>
#include <memory>
#include <unordered_map>

#include "UI/Gx/Device/RenderObjects.h"
#include "UI/Gx/Device/ShaderProgram.h"

namespace UI::Gx {

class Renderer;

// Makes each program when it is first asked for, and keeps it. Asking again allocates nothing, so
// passes ask every frame and keep no programs. Main thread only.
class ShaderProgramCache {
public:
    explicit ShaderProgramCache(Renderer& renderer) : renderer(renderer) {}

    // Null for a program that cannot be made, which is not tried again. The texts of the
    // description must outlive the cache, as those of UI/Gx/Shaders.h do.
    const Program* GetProgram(const ProgramDescription& description);

private:
    // Programs are told apart by their name and their defines.
    struct Identity {
        size_t operator()(const ProgramDescription& description) const;
        bool operator()(const ProgramDescription& a, const ProgramDescription& b) const;
    };

    Renderer& renderer;
    std::unordered_map<ProgramDescription, std::unique_ptr<Program>, Identity, Identity> programs;
};

}  // namespace UI::Gx
