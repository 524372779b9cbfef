/*
 * Turns the channels of a device into values from 0 to 1 and draws each as a slider. Find picks
 * the channels for a row, and the slider keeps them for its whole life. Its bar is read from the
 * universe at each drawing, while the knob moves to the level only when FollowLevel is called. The
 * slider does not write levels itself: its handler does so through SetValue.
 */
#include "UI/Windows/Universes/LevelSlider.h"

#include "Core/Types/StringFormatter.h"
#include "Model/Base/Dmx/DmxUniverseFeedbackBuffer.h"
#include "UI/Windows/Universes/UniverseStyle.h"

namespace UI::Windows {

using namespace Support;
using Core::Types::String;
using Model::Base::DmxUniverse;
using PatchChannel = Model::Base::UniversePatchable::PatchChannel;
namespace Style = UniverseStyle;

std::optional<LevelChannels> LevelChannels::Find(const PatchableGroup& group, int32_t row) {
    // Serves for the row and for its partner, which may be out of range on either side.
    const auto exists = [&](int32_t index) {
        return index >= 0 && index < group.GetFootprint() &&
               group.Channel + index < DmxUniverse::channelCount;
    };
    if (!exists(row) || group.Channels[row].Kind == PatchChannel::Fine)
        return {};
    const PatchChannel& channel = group.Channels[row];
    LevelChannels found{uint16_t(group.Channel + row)};
    // For a group at channel 10, a coarse byte in row 2 with its partner in row 3 gives the
    // channels 12 and 13.
    if (channel.Kind == PatchChannel::Coarse && channel.Partner != row && exists(channel.Partner))
        found.fine = uint16_t(group.Channel + channel.Partner);
    return found;
}

uint32_t LevelChannels::GetLevel(const DmxUniverse& universe) const {
    const DmxUniverse::Levels& levels = universe.GetEffectiveLevels();
    // The coarse byte counts 256 times: 1 and 128 make 384 of 65535.
    return fine ? levels[coarse] * 256 + levels[*fine] : levels[coarse];
}

float LevelChannels::GetValue(const DmxUniverse& universe) const {
    return float(GetLevel(universe)) / GetMaximum();
}

// Expects 0 to 1, as a higher value would wrap in the casts to a byte. Adding 0.5 rounds to the
// nearest level: 0.5 becomes 128 on one channel, and on two 32768, which is sent as 128 and 0.
void LevelChannels::SetValue(DmxUniverse& universe, float value) const {
    const auto level = uint32_t(value * GetMaximum() + 0.5f);
    // Both bytes are gathered before they are applied, in one step.
    Model::Base::DmxUniverseFeedbackBuffer buffer;
    buffer.SetLevel(universe, coarse, uint8_t(fine ? level >> 8 : level));
    if (fine)
        buffer.SetLevel(universe, *fine, uint8_t(level));
    buffer.ApplyToUniverses();
}

LevelSlider::LevelSlider(GxUiWindow& parent, GxUiSliderHandler& handler,
                         const UniverseDisplay::Content& content, const PatchableGroup& group,
                         int32_t row, LevelChannels channels)
    : GxUiSlider(parent, handler),
      Channels(channels),
      Function(group.Channels[row].Function),
      content(content),
      group(group),
      label(String::FormatWithInt(U"{0} {1}", row + 1)
                .AddArgument(group.Channels[row].Name)
                .ToString()) {
    style = Styles::Custom;
    FollowLevel();
}

void LevelSlider::DrawBackground(const GxUiDrawContext& context, DrawState& state,
                                 const Rect& bounds, bool isHighlighted) {
    Style::Painter painter(space, context, state);
    if (enabled && isHighlighted)
        painter.Fill(bounds, Style::hoverColor);
    painter.NextLayer();
}

void LevelSlider::DrawTrack(const GxUiDrawContext& context, DrawState& state, const Rect& track) {
    Style::Painter painter(space, context, state);
    const int32_t inset = space.ToPixels(3);
    // A level of zero has no bar. At 0.25 a track 200 wide is filled for 50 pixels.
    if (const float level = Channels.GetValue(*content.universe); level > 0) {
        const int32_t right = track.Left + int32_t((track.Right - track.Left) * level + 0.5f);
        painter.Fill({track.Left, track.Top + inset, right, track.Bottom - inset, true},
                     group.SelectedCount > 0 ? Style::selectedLevelColor : Style::levelColor);
    }
    painter.NextLayer();
    // The label starts beyond the width of the knob, so a knob at zero does not cover it.
    const int32_t left = space.ToPixels(space.style.knobWidth) + inset;
    painter.DrawText(label,
                     MakeRect({left, 0}, {track.GetWidth() - left - inset, track.GetHeight()}),
                     TextAlignment::Left);
    painter.NextLayer();
}

void LevelSlider::DrawKnob(const GxUiDrawContext& context, DrawState& state, const Rect& knob) {
    Style::Painter painter(space, context, state);
    painter.Fill(knob, Style::knobColor);
    painter.NextLayer();
}

}  // namespace UI::Windows
