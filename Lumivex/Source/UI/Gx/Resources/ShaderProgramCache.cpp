/*
 * Finds or makes shader programs by the text of their name and defines. GetProgram uses Identity
 * both as the hash and as the equality of its map.
 */
#include "UI/Gx/Resources/ShaderProgramCache.h"

#include <algorithm>
#include <span>
#include <string_view>

#include "UI/Gx/Device/Renderer.h"

namespace UI::Gx {

namespace {

std::span<const char* const> GetDefines(const ProgramDescription& description) {
    return {description.defines, size_t(std::max(description.defineCount, 0))};
}

// Taking string_view makes the C strings compare by content, not by address.
bool IsSameText(std::string_view a, std::string_view b) {
    return a == b;
}

}  // namespace

size_t ShaderProgramCache::Identity::operator()(const ProgramDescription& description) const {
    const auto defines = GetDefines(description);
    return std::hash<std::string_view>()(description.name) ^
           HashShaderDefines(defines.data(), defines.size());
}

bool ShaderProgramCache::Identity::operator()(const ProgramDescription& a,
                                              const ProgramDescription& b) const {
    // Defines are compared in order, so {A, B} and {B, A} are two programs.
    return IsSameText(a.name, b.name) &&
           std::ranges::equal(GetDefines(a), GetDefines(b), IsSameText);
}

const Program* ShaderProgramCache::GetProgram(const ProgramDescription& description) {
    const auto [entry, isNew] = programs.try_emplace(description);
    // A failed creation leaves null in the entry, which later calls find and return.
    if (isNew)
        entry->second = renderer.CreateProgram(description);
    return entry->second.get();
}

}  // namespace UI::Gx
