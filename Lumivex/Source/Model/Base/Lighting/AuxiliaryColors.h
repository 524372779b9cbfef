#pragma once

#include <cstdint>
#include <optional>

#include "Core/Types/Collections/ValBuffer.h"
#include "Core/Types/Color.h"
#include "Core/Types/XyyColor.h"
#include "Model/Base/Fixtures/Feature.h"
#include "Model/RealTime/EmitterColorimetry.h"

namespace Core::IO {
class StreamReader;
class StreamWriter;
class StreamingContext;
}  // namespace Core::IO

namespace Model::Base {

// The colours of a lamp's channels beyond white, red, green and blue: amber, lime and the like.
using AuxiliaryColors = Core::Types::Collections::ValBuffer<Core::Types::XyyColor>;

// Before, files held them as words of sRGB, and lamps had no primaries of their own.
constexpr uint32_t firstVersionWithMeasuredColors = 230000009;

AuxiliaryColors ConvertSrgbColors(const Core::Types::Collections::ValBuffer<uint32_t>& words);
AuxiliaryColors ReadSrgbColors(Core::IO::StreamingContext& context, Core::IO::StreamReader& reader);
void WriteSrgbColors(Core::IO::StreamWriter& writer, const AuxiliaryColors& colors);

void SetExtraChannels(RealTime::EmitterColorimetry& calibration, const AuxiliaryColors& colors);
// That of the feature's channel; null for another feature, and for a channel that has none.
const Core::Types::XyyColor* FindExtraColor(const AuxiliaryColors& colors, Feature feature);

}  // namespace Model::Base
