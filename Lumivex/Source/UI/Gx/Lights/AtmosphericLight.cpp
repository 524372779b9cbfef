/*
 * Rebuilds the parameter block of the haze at each update, so no box or count outlives the last
 * one. Sample counts come first, from the options and the adaptive level. Then the smoke boxes
 * fill the block in their given order.
 */
#include "UI/Gx/Lights/AtmosphericLight.h"

#include <algorithm>
#include <cmath>

#include "Model/Base/Scenery/Smoke.h"
#include "UI/Gx/Scene/RenderOptions.h"

namespace UI::Gx {

using Core::Types::Composite::Matrix4f;

void AtmosphericLight::Update(std::span<Model::Base::Smoke* const> boxes, float fogTime,
                              float sampleShift, const RenderOptions& options, float level) {
    parameters = {.FogTime = fogTime, .SampleShift = sampleShift};
    hasTooMany = false;
    ChooseSampleCounts(options, level);
    for (const Model::Base::Smoke* box : boxes) {
        const auto halfSize = Matrix4f::FromScale(box->Width / 2, box->Height / 2, box->Depth / 2);
        Matrix4f toUnitCube = halfSize * box->GetSceneTransformation() * box->MotionTransformation;
        // The comparison is negated so that a density that is not a number is skipped too, as is a
        // box without volume, whose matrix has no inverse.
        if (!(box->Density >= 1e-6f) || !toUnitCube.Invert())
            continue;
        // Skipped boxes take no place, so only a fifth usable one sets the flag.
        hasTooMany = parameters.SmokeCount == VolumetricParameters::maxSmokeCount;
        if (hasTooMany)
            return;
        parameters.Smokes[parameters.SmokeCount++] = {
            toUnitCube, box->Density, 1 - std::clamp(box->Variation.Get(), 0.0f, 1.0f),
            0.6f * std::clamp(box->EdgeSoftness.Get(), 0.0f, 1.0f) + 0.2f};
    }
}

void AtmosphericLight::ChooseSampleCounts(const RenderOptions& options, float level) {
    if (options.IsOffline()) {
        parameters.OmniSampleCount = parameters.BeamSampleCount = parameters.BeamBoostSampleCount =
            std::max(options.offlineVolumetricSamples, 1);
        return;
    }
    constexpr std::pair<float, float> byPreset[] = {
        {11, 13}, {13, 16}, {15, 20}, {25, 33}, {29, 43}};
    const auto [plain, boosted] = byPreset[std::clamp(options.qualityPreset, 0, 4)];
    // At level 0.05 a count of 11 becomes lerp(5, 11, 0.5) = 8; from 0.1 on it is full.
    const auto reduce = [&](float count) {
        return level < 0.01f ? 3 : int32_t(std::lerp(5.0f, count, std::min(10 * level, 1.0f)));
    };
    parameters.BeamSampleCount = reduce(plain);
    parameters.BeamBoostSampleCount = reduce(boosted);
    // Level 1 gives lerp(7, 32, 0.8) = 27, and up to 0.2 the count stays at 7.
    parameters.OmniSampleCount =
        int32_t(std::lerp(7.0f, 32.0f, std::clamp(level - 0.2f, 0.0f, 1.0f)));
}

}  // namespace UI::Gx
