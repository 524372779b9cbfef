/*
 * Converts the colours of a lamp's extra channels from and to the sRGB words of files, and gives
 * them to a calibration or finds one by its feature. A list may be longer than the calibration has
 * room for: CountUsed sets the limit for both uses, while writing keeps the whole list.
 */
#include "Model/Base/Lighting/AuxiliaryColors.h"

#include <algorithm>

#include "Core/IO/ReadBuffer.h"
#include "Core/IO/WriteBuffer.h"

namespace Model::Base {

using Core::Types::Color;
using Core::Types::XyyColor;
using Core::Types::Collections::ValBuffer;
using RealTime::EmitterColorimetry;

namespace {

uint32_t CountUsed(const AuxiliaryColors& colors) {
    return std::min<uint32_t>(colors.GetCount(),
                              EmitterColorimetry::ChannelCount - EmitterColorimetry::FirstExtra);
}

}  // namespace

AuxiliaryColors ConvertSrgbColors(const ValBuffer<uint32_t>& words) {
    AuxiliaryColors colors;
    for (const uint32_t word : words)
        colors.Append(XyyColor::FromSrgb(Color::FromArgb(word)));
    return colors;
}

AuxiliaryColors ReadSrgbColors(Core::IO::StreamingContext& context,
                               Core::IO::StreamReader& reader) {
    ValBuffer<uint32_t> words;
    Core::IO::ReadBuffer(context, reader, words);
    return ConvertSrgbColors(words);
}

void WriteSrgbColors(Core::IO::StreamWriter& writer, const AuxiliaryColors& colors) {
    // A word has 8 bits for each component, so colours read back may differ slightly.
    ValBuffer<uint32_t> words;
    for (const XyyColor& color : colors)
        words.Append(color.ToSrgb().ToArgb());
    Core::IO::WriteBuffer(writer, words);
}

void SetExtraChannels(EmitterColorimetry& calibration, const AuxiliaryColors& colors) {
    for (uint32_t i = 0; i < CountUsed(colors); ++i)
        calibration.ChannelColors[EmitterColorimetry::FirstExtra + i] = colors[i];
}

const XyyColor* FindExtraColor(const AuxiliaryColors& colors, Feature feature) {
    // Extra1 gives index 0. A feature before it would wrap to a huge index, and the first
    // comparison rules it out.
    const uint32_t index = uint32_t(feature) - uint32_t(Feature::Extra1);
    return feature >= Feature::Extra1 && index < CountUsed(colors) ? &colors[index] : nullptr;
}

}  // namespace Model::Base
