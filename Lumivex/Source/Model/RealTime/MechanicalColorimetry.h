#pragma once

#include <array>
#include <cstdint>
#include <optional>

#include "Core/ReferenceCounted.h"
#include "Core/Types/Composite/Matrix3f.h"
#include "Core/Types/Ref.h"
#include "Model/RealTime/ColorMixTable.h"
#include "Model/RealTime/EmitterColorimetry.h"
#include "Model/RealTime/GamutHull.h"

namespace Model::RealTime {

// The colour model of a calibration: which light comes out for the controls of each colour mode.
// Colours are linear AP1; all channels at full give about 1. What can be worked out beforehand is,
// since every cell asks in every frame. It never changes, so any thread may read it.
class MechanicalColorimetry : public Core::ReferenceCounted {
public:
    using Vector3f = Core::Types::Composite::Vector3f;

    // Building one takes 10 to 150 ms of processor time, so calibrations with the same colours
    // share it. One that nobody uses any more is kept until another has to be built.
    static Core::Types::Ref<const MechanicalColorimetry> Acquire(
        const EmitterColorimetry& calibration);

    // Additive channels give the sum of their colours at their levels...
    const Vector3f& GetChannelColor(int channel) const { return channelColors[channel]; }
    uint16_t GetColoredChannels() const { return coloredChannels; }  // a bit for all but white
    // ...unless they are red, green and blue and have to make another white than their own. The
    // white point is in kelvin; 0 is that of the calibration.
    bool MixesThroughCalibration(float whitePoint) const {
        return isRgb && (whitePoint != 0 || !isBalanced);
    }
    Vector3f GetCalibratedMix(const Vector3f& rgb, float whitePoint) const;
    Vector3f GetFilamentColor(float level) const;

    // These are as bright as the channels can make them.
    Vector3f GetWhite(float kelvin) const;
    Vector3f GetMix(const Vector3f& rgb, float whitePoint) const;  // times the largest level
    Vector3f GetNearestColor(const Core::Types::XyColor& chromaticity) const;

private:
    explicit MechanicalColorimetry(const EmitterColorimetry& calibration);

    void BalanceRgb();
    Core::Types::Composite::Matrix3f GetRgbToXyz(float kelvin) const;
    Vector3f GetBrightest(const Vector3f& xyz, float kelvin, const ColorMixTable& levels,
                          float scale) const;

    const EmitterColorimetry calibration;
    const uint16_t coloredChannels;
    const bool isRgb;         // with or without white
    bool isBalanced = false;  // red, green and blue at full are near the calibration's white
    float normalization = 0;  // makes the largest component of all channels together 1
    std::array<Vector3f, EmitterColorimetry::ChannelCount> channelColors;
    const Core::Types::Composite::Matrix3f rgbToXyz;
    const GamutHull hull;
    const ColorMixTable table;
    std::optional<ColorMixTable> rgbForWrgb;  // without the white, which has a level of its own
};

}  // namespace Model::RealTime
