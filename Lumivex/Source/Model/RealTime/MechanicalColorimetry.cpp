/*
 * Turns the levels of a fixture's emitters into linear AP1 light. The constructor does the costly
 * part once: a colour for each channel, a hull of the chromaticities in reach and tables of the
 * highest luminance at each. After that the const methods only read, so instances can be shared
 * through the cache in Acquire. Most colours take one path: a wanted chromaticity is mapped into
 * the hull, gets its luminance from a table and is converted to AP1.
 */
#include "Model/RealTime/MechanicalColorimetry.h"

#include <algorithm>
#include <cmath>
#include <mutex>
#include <vector>

#include "Core/Types/Color.h"
#include "Model/RealTime/Components.h"

namespace Model::RealTime {

using Core::Types::AcesColor;
using Core::Types::Color;
using Core::Types::Ref;
using Core::Types::XyColor;
using Core::Types::XyyColor;
using Core::Types::Composite::Matrix3f;
using Core::Types::Composite::Vector3f;

namespace {

constexpr float tolerance = 1 / 256.f;
constexpr uint16_t allChannels = (1 << EmitterColorimetry::ChannelCount) - 1;
constexpr uint16_t rgbChannels = EmitterColorimetry::rgbChannels;
constexpr uint16_t whiteChannel = EmitterColorimetry::whiteChannel;

Vector3f GetWhiteXyz(float kelvin) {
    return XyyColor::FromTemperature(kelvin).ToXyz();
}

Vector3f ToLight(const XyyColor& color) {
    return AcesColor::XyzToSaturatedAp1(color.ToXyz());
}

}  // namespace

Ref<const MechanicalColorimetry> MechanicalColorimetry::Acquire(
    const EmitterColorimetry& calibration) {
    // Held while a model is built too, so that two threads asking for the same new colours do not
    // both build it; other callers wait meanwhile.
    static std::mutex lock;
    static std::vector<Ref<const MechanicalColorimetry>> cache;

    const std::lock_guard guard(lock);
    for (const auto& model : cache) {
        if (model->calibration.HasSameColors(calibration))
            return model;
    }
    // A count of 1 means that the cache holds the last reference. Nobody can take a new one from
    // the cache meanwhile, as that needs the lock.
    std::erase_if(cache, [](const auto& model) { return model->GetReferenceCount() == 1; });
    return cache.emplace_back(new MechanicalColorimetry(calibration));
}

// GetRgbToXyz reads the member `calibration` from within the initializer list, so that member has
// to stay declared before `rgbToXyz`.
MechanicalColorimetry::MechanicalColorimetry(const EmitterColorimetry& calibration)
    : calibration(calibration),
      coloredChannels(calibration.Channels & allChannels & ~whiteChannel),
      isRgb(coloredChannels == rgbChannels),
      rgbToXyz(GetRgbToXyz(calibration.ColorTemperature)),
      hull(calibration),
      table(calibration, allChannels, tolerance) {
    // The white has its own level here, so a mix of red, green and blue must not count on its
    // light.
    if (isRgb && calibration.HasChannel(EmitterColorimetry::White))
        rgbForWrgb.emplace(calibration, rgbChannels, tolerance);

    Vector3f full;
    for (int channel = 0; channel < EmitterColorimetry::ChannelCount; ++channel) {
        if (!calibration.HasChannel(channel))
            continue;
        const XyyColor& color = calibration.ChannelColors[channel];
        channelColors[channel] = channel == EmitterColorimetry::White
                                     ? AcesColor::XyzToAp1(color.ToXyz())
                                     : ToLight(color);
        full += channelColors[channel];
    }
    // A sum of (2, 4, 3) gives 0.25. Without any light it stays 0, which avoids the division and
    // leaves all channels black.
    if (GetLargestComponent(full) > 0)
        normalization = 1 / GetLargestComponent(full);
    if (isRgb)
        BalanceRgb();
    for (Vector3f& color : channelColors)
        color *= normalization;
}

// Where red, green and blue at full come near the calibration's white, they are made to meet it.
void MechanicalColorimetry::BalanceRgb() {
    constexpr int channels[] = {EmitterColorimetry::Red, EmitterColorimetry::Green,
                                EmitterColorimetry::Blue};
    Vector3f sum;
    for (const int channel : channels)
        sum += AcesColor::XyzToClampedAp1(calibration.ChannelColors[channel].ToXyz());
    const Vector3f ownWhite = AcesColor::Ap1ToXyz(sum);
    const std::optional<float> kelvin = Color::TemperatureFromXyz(ownWhite);
    // With a calibration of 6500 K, an own white of 6900 K is balanced and one of 7100 K is not. A
    // sum without a colour temperature is not balanced either, and its channels keep their
    // colours.
    isBalanced = kelvin && std::abs(*kelvin - calibration.ColorTemperature) <= 500;
    if (!isBalanced)
        return;
    // The target is scaled by the luminance of the own white, so that it follows the brightness of
    // the sum.
    const Matrix3f adaptation = Color::ChromaticAdaptation(
        ownWhite, GetWhiteXyz(calibration.ColorTemperature) * ownWhite.y);
    for (const int channel : channels) {
        Vector3f& color = channelColors[channel];
        color = AcesColor::XyzToAp1(AcesColor::Ap1ToXyz(color) * adaptation);
    }
}

// The primaries are those of the calibration whatever the white; `kelvin` only decides which white
// equal red, green and blue make.
Matrix3f MechanicalColorimetry::GetRgbToXyz(float kelvin) const {
    const auto& [red, green, blue] = calibration.GamutPrimaries;
    return Color::MatrixFromPrimaries({red.x, red.y}, {green.x, green.y}, {blue.x, blue.y},
                                      GetWhiteXyz(kelvin))
        .toXyz;
}

// The hue of `xyz`, as saturated and as bright as the channels get.
Vector3f MechanicalColorimetry::GetBrightest(const Vector3f& xyz, float kelvin,
                                             const ColorMixTable& levels, float scale) const {
    // Only the chromaticity of `xyz` is used, and its luminance is dropped: brightness comes from
    // the table and `scale`. Black has no chromaticity to map, so it returns early.
    const XyyColor wanted = XyyColor::FromXyz(xyz);
    if (wanted.Y == 0 || scale <= 0)
        return {};
    const XyColor reached = hull.GamutMap(wanted, kelvin);
    return ToLight({reached, levels.MaxLuminance(reached) * scale});
}

// The largest component sets the brightness, 0.5 for (0.5, 0.25, 0). The full luminance and the
// normalization bring the table's relative value to the scale of the channel colours.
Vector3f MechanicalColorimetry::GetCalibratedMix(const Vector3f& rgb, float whitePoint) const {
    const ColorMixTable& levels = rgbForWrgb ? *rgbForWrgb : table;
    const float scale = GetLargestComponent(rgb) * levels.GetFullLuminance() * normalization;
    if (whitePoint == 0)
        return GetBrightest(rgb * rgbToXyz, calibration.ColorTemperature, levels, scale);
    return GetBrightest(rgb * GetRgbToXyz(whitePoint), whitePoint, levels, scale);
}

Vector3f MechanicalColorimetry::GetMix(const Vector3f& rgb, float whitePoint) const {
    const Vector3f xyz = rgb * rgbToXyz;
    const float scale = GetLargestComponent(rgb);
    if (whitePoint == 0)
        return GetBrightest(xyz, calibration.ColorTemperature, table, scale);
    // Unlike GetCalibratedMix, this keeps the matrix of the calibration and then shifts the result
    // from its white, which is (1, 1, 1) through that matrix, to the wanted one.
    const Matrix3f adaptation =
        Color::ChromaticAdaptation(Vector3f{1, 1, 1} * rgbToXyz, GetWhiteXyz(whitePoint));
    return GetBrightest(xyz * adaptation, whitePoint, table, scale);
}

// Curves fitted to a tungsten lamp on a dimmer, which is dark up to an eighth.
Vector3f MechanicalColorimetry::GetFilamentColor(float level) const {
    constexpr Vector3f deepDim{1.9316727f, 0.6959885f, 0.0929438f};
    // A negative level would make the power of 1.5 NaN. Double leaves room for the tiny 32nd power
    // and the huge factor beside it.
    const double c = std::max(level, 0.f);
    const double heat = std::pow(11.111111 * c, 1.5) * 2.9123202e33 * std::pow(c, 32) + 1;
    // At level 1 both curves end slightly above 1 and are clamped, so the lamp shows exactly its
    // white channel. At 0.5 whiteness is about 0.83 and brightness about 0.39; the rest of the
    // tint comes from `deepDim`.
    const auto whiteness = float(std::clamp(1.159 - 1.93 * std::pow(heat, -0.031), 0., 1.));
    const auto brightness = float(std::clamp(((3.19 - 1.81 * c) * c - 0.37) * c, 0., 1.));
    return (channelColors[EmitterColorimetry::White] * whiteness +
            deepDim * (normalization * (1 - whiteness))) *
           brightness;
}

Vector3f MechanicalColorimetry::GetWhite(float kelvin) const {
    const XyColor white = XyyColor::FromTemperature(kelvin);
    // A hull without area offers no mixing to look up, so the luminance is taken as 1.
    return ToLight({white, hull.HasArea() ? table.MaxLuminance(white) : 1});
}

Vector3f MechanicalColorimetry::GetNearestColor(const XyColor& chromaticity) const {
    XyyColor color = hull.GamutMap({chromaticity, 1}, 6500);
    if (hull.HasArea())
        color.Y = table.MaxLuminance(color);
    return ToLight(color);
}

}  // namespace Model::RealTime
