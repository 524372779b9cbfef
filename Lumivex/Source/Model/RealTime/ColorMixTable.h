#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "Model/RealTime/EmitterColorimetry.h"

namespace Model::RealTime {

// For every colour, the levels at which the channels of an emitter mix it brightest. A grid lies on
// each of the three faces of the AP0 cube where a component is 1; its points are searched for once,
// on the worker pool. With four or more channels the search may miss the very brightest mix.
class ColorMixTable {
public:
    using Levels = std::array<float, EmitterColorimetry::ChannelCount>;

    // From those of the calibration's channels that are in the mask. The tolerance is a distance
    // between colours of length 1.
    ColorMixTable(const EmitterColorimetry& calibration, uint16_t mask, float tolerance);

    // False when the colour is out of reach; the levels then come as near as they can.
    bool Lookup(const Core::Types::XyyColor& color, Levels& levels) const;
    // As a share of that of all the channels at full.
    float MaxLuminance(const Core::Types::XyColor& chromaticity) const;
    float GetFullLuminance() const { return fullLuminance; }

private:
    static constexpr uint32_t size = 24;  // points along an edge

    struct Point {
        Levels levels{};
        bool solved = false;
    };

    std::vector<Point> points;  // by face, row and column
    Levels luminances{};        // 0 for channels that are not used
    float fullLuminance = 0;
};

}  // namespace Model::RealTime
