#pragma once

#include <array>
#include <cstdint>
#include <span>

#include "Core/Types/Composite/Matrix4f.h"

namespace Model::Base {
class Smoke;
}

namespace UI::Gx {

struct RenderOptions;

// The haze of a frame, as the block of Haze/Smoke.glsl.
struct VolumetricParameters {
    static constexpr int32_t maxSmokeCount = 4;

    struct Smoke {
        Core::Types::Composite::Matrix4f toUnitCube;  // from the world to -1..1
        float density, evenness, fadingShare;
    };

    float FogTime = 0;
    int32_t SmokeCount = 0;
    // Along the stretch of a ray that one light reaches.
    int32_t OmniSampleCount = 1, BeamSampleCount = 1, BeamBoostSampleCount = 1;
    float SampleShift = 0;  // of all of them, as a share of the way to the next
    std::array<Smoke, maxSmokeCount> Smokes{};
};
static_assert(sizeof(VolumetricParameters) == 32 + 80 * VolumetricParameters::maxSmokeCount);

// Follows the smoke boxes of a project for one view. Hidden boxes make haze too.
class AtmosphericLight {
public:
    // `level` is that of the adaptive quality, from 0 to 1.
    void Update(std::span<Model::Base::Smoke* const> boxes, float fogTime, float sampleShift,
                const RenderOptions& options, float level);

    bool HasSmoke() const { return parameters.SmokeCount > 0; }
    bool HasTooManySmokeBoxes() const { return hasTooMany; }  // the later ones are left out
    const VolumetricParameters& GetParameters() const { return parameters; }

private:
    void ChooseSampleCounts(const RenderOptions& options, float level);

    VolumetricParameters parameters;
    bool hasTooMany = false;
};

}  // namespace UI::Gx
