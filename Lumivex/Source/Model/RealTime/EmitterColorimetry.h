#pragma once

#include <array>
#include <cstdint>

#include "Core/Types/XyyColor.h"

namespace Model::RealTime {

// The calibration of a light source: which colour channels it has, and how they were measured.
struct EmitterColorimetry {
    // Indexes into ChannelColors, and the numbers of the bits in Channels.
    enum Channel { White, Red, Green, Blue, FirstExtra, ChannelCount = FirstExtra + 5 };
    static constexpr uint16_t whiteChannel = 1 << White;
    static constexpr uint16_t rgbChannels = 1 << Red | 1 << Green | 1 << Blue;

    // What a control at 0 and at 1 stands for.
    struct Range {
        float From = 0, To = 0.85f;
    };

    bool Incandescent = false;  // a filament is slow, and turns red when it is dimmed
    float Power = 0;            // watts a cell
    uint16_t Channels = 0;
    bool WhiteAdded = false;  // no mode has a channel for it
    std::array<Core::Types::XyyColor, ChannelCount> ChannelColors{
        {{}, {{0.64f, 0.33f}, 0.2126f}, {{0.30f, 0.60f}, 0.7152f}, {{0.15f, 0.06f}, 0.0722f}}};
    // The white and the red, green and blue of the space in which a console mixes.
    float ColorTemperature = 6500;
    std::array<Core::Types::XyColor, 3> GamutPrimaries{
        {{0.64f, 0.33f}, {0.30f, 0.60f}, {0.15f, 0.06f}}};
    Range XRange, YRange;

    bool HasChannel(int channel) const { return Channels >> channel & 1; }
    float GetWhiteTemperature() const;  // in kelvin; that of D65 for a white that has none
    // In all that a colour model is built from.
    bool HasSameColors(const EmitterColorimetry& other) const;
};

}  // namespace Model::RealTime
