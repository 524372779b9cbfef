#pragma once

#include <cstddef>
#include <cstdint>
#include <initializer_list>

#include "Core/Assert.h"

namespace UI::Gx {

enum class ProgramKind : uint32_t { Vertex = 1, Fragment = 2 };

// Asks the renderer for a program. Renderers take descriptions from the constants below; only tests
// write them by hand.
struct ProgramDescription {
    static constexpr size_t maxDefines = 10;

    ProgramKind kind;
    const char* name;
    // Draws of a vertex program that has this second name may become instances of one draw.
    const char* instancedName = "";
    const char* defines[maxDefines] = {};
    int32_t defineCount = -1;  // -1: there is no choice, which differs from an empty one
};

// A program of Programs.txt, with its groups of defines. The build writes a constant of this type
// for each (UI/Gx/Shaders.h), so nothing can be asked for that was not compiled:
//
//   cache.GetProgram(Shaders::ShadowMapVS.Choose({isCube, hasJoints}))
class ShaderProgram {
public:
    static constexpr size_t maxAlternatives = 8;

    constexpr ShaderProgram(ProgramKind kind, const char* name, const char* instancedName,
                            std::initializer_list<std::initializer_list<const char*>> groups)
        : kind(kind), name(name), instancedName(instancedName) {
        for (const auto& group : groups) {
            for (const char* define : group)
                alternatives[groupCount][counts[groupCount]++] = define;
            ++groupCount;
        }
    }

    // One number a group, counted from 0 in the order of Programs.txt.
    constexpr ProgramDescription Choose(std::initializer_list<size_t> choices = {}) const {
        CORE_ASSERT("Lumivex/Source/UI/Gx/Device/ShaderProgram", choices.size() == groupCount);
        ProgramDescription description{kind, name, instancedName};
        if (groupCount)
            description.defineCount = int32_t(groupCount);
        size_t group = 0;
        for (const size_t choice : choices) {
            CORE_ASSERT("Lumivex/Source/UI/Gx/Device/ShaderProgram", choice < counts[group]);
            description.defines[group] = alternatives[group][choice];
            ++group;
        }
        return description;
    }

private:
    ProgramKind kind;
    const char* name;
    const char* instancedName;
    const char* alternatives[ProgramDescription::maxDefines][maxAlternatives] = {};
    size_t counts[ProgramDescription::maxDefines] = {};
    size_t groupCount = 0;
};

// Names the variant in the resource pack. The order of the defines matters, empty ones do not.
uint32_t HashShaderDefines(const char* const* defines, size_t count);

}  // namespace UI::Gx
