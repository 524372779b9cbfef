/*
 * Derives a white temperature from the measured white channel, and tells whether two calibrations
 * lead to the same colour model.
 */
#include "Model/RealTime/EmitterColorimetry.h"

#include "Core/Types/Color.h"

namespace Model::RealTime {

float EmitterColorimetry::GetWhiteTemperature() const {
    return Core::Types::Color::TemperatureFromXyz(ChannelColors[White].ToXyz()).value_or(6503);
}

bool EmitterColorimetry::HasSameColors(const EmitterColorimetry& other) const {
    // Colours of absent channels are ignored; the comparison of masks below covers channels only
    // one side has.
    for (int channel = 0; channel < ChannelCount; ++channel) {
        if (HasChannel(channel) && ChannelColors[channel] != other.ChannelColors[channel])
            return false;
    }
    return Channels == other.Channels && ColorTemperature == other.ColorTemperature &&
           GamutPrimaries == other.GamutPrimaries;
}

}  // namespace Model::RealTime
