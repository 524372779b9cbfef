#pragma once

#include <cstdint>

namespace UI::Gx {

// How much work a frame may take.
struct RenderOptions {
    static constexpr int32_t offlinePreset = 5;
    // The level of live frames: their haze is not cut into jobs.
    static constexpr int32_t undividedQualityLevel = 2;

    bool IsOffline() const { return qualityPreset == offlinePreset; }
    // A still is submitted in steps, so that none keeps the device busy for long.
    bool IsStaged() const { return IsOffline() && offlineQualityLevel != undividedQualityLevel; }

    int32_t qualityPreset = 2;  // from 0, speed, to 4, detail; or that of stills
    bool adaptiveQuality = true;
    int32_t heightLimit = 0;         // in pixels, without adaptive quality; 0 for none
    bool mergeCellsOffline = false;  // the haze of a still has one cone for a light of many cells
    int32_t offlineVolumetricSamples = 128;
    int32_t offlineQualityLevel = 0;  // 0 cuts the haze of stills into smaller jobs than 1
};

}  // namespace UI::Gx
